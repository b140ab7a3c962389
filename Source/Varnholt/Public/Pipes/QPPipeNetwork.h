#pragma once

#include "GameFramework/Info.h"
#include "Items/QPItemDescriptor.h"
#include "Pipes/QPFluidBox.h"
#include "Saving/QPSaveInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPPipeNetwork.generated.h"

class UCanvas;

/** What the pipes are coloured by. */
enum class EDebugPipeVisualization : uint8
{
	Text = 1,
	Pressure,
	PressureGroups,
	DeltaPressure,
	Flow,
	MoveToOverfillRatio
};

/** Where two boxes meet. Flow from the previous to the current one is positive. Small, since each step reads all of them. */
struct FPipeJunction
{
	/** Null at an open end: nothing flows there. */
	FFluidBox* PreviousBox = nullptr;
	FFluidBox* CurrentBox = nullptr;
	/** Of the port, above the bottom of either box. */
	float PreviousPortHeight = 0;
	float CurrentPortHeight = 0;
	/** Kept from step to step, since fluid has momentum. */
	float Flow = 0;
	float StepVolume = 0;
	/** Whether flow from the previous to the current box runs along the direction of each: 1, or else -1. */
	int8 PreviousDirection = 1;
	int8 CurrentDirection = 1;
	/** One side is the input of a pump, which keeps its pressure to itself, or of a valve, which lets nothing back. */
	bool bPumpOrValveInput = false;
	bool bIgnorePreviousPressure = false;
	bool bIgnoreCurrentPressure = false;
	bool bBlockPreviousToCurrent = false;
	bool bBlockCurrentToPrevious = false;
};

/**
 * All pieces that are joined by pipes, and the one fluid in them.
 *
 * Each step works out the pressure in every box and moves fluid through every junction: liquids seek their level, gases spread. That runs
 * on workers, a network on each; everything else belongs to the game thread, and to the pipe subsystem. Server; clients know the fluid.
 */
UCLASS()
class VARNHOLT_API AQPPipeNetwork : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPPipeNetwork();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	int32 GetPipeNetworkID() const { return mPipeNetworkID; }
	/** Tells its pieces. */
	void SetPipeNetworkID(int32 networkID);
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const { return mFluidDescriptor; }
	/** What it has after the next PrepareSimulation. */
	TSubclassOf<UQPItemDescriptor> GetComingFluidDescriptor() const
	{
		return mPendingFluidDescriptor ? mPendingFluidDescriptor : mFluidDescriptor;
	}
	int32 NumFluidIntegrants() const { return mFluidIntegrants.Num(); }
	const TArray<IQPFluidIntegrantInterface*>& GetFluidIntegrants() const { return mFluidIntegrants; }
	/** One at the end of a line, if there is any. */
	IQPFluidIntegrantInterface* GetFirstFluidIntegrant() const;
	static bool IsEndOfLine(const IQPFluidIntegrantInterface& integrant);

	void AddFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void RemoveFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void MergeNetworks(AQPPipeNetwork* network);
	/** Puts the pieces into that order. Those that are new get the network's number. */
	void SetFluidIntegrants(TArray<IQPFluidIntegrantInterface*> fluidIntegrants);

	/** Once there is a fluid it stays until the network is flushed. It takes effect before the next step. */
	void TrySetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	void TryPropagateFluidDescriptorFrom(const AQPPipeNetwork* network);
	/** Before it takes in pieces of the other. What lies in pipes wins over what a machine has only asked for. */
	void InheritFluidFrom(const AQPPipeNetwork& other);
	void FlushNetwork();

	void MarkForFullRebuild() { mNeedsFullRebuild = true; }
	bool NeedFullRebuild() const { return mNeedsFullRebuild; }
	void OnFullRebuildCompleted();

	bool ShouldRunSimulation() const { return mFluidDescriptor != nullptr; }
	/** Before the steps: a new fluid, and new junctions. Game thread. */
	void PrepareSimulation();
	/** On any thread. While somebody looks for mistakes, the boxes keep more of what happened. */
	void UpdateSimulation(float deltaSeconds, bool isWatched);

	// For those who look for mistakes (QPPipeNetworkDebug.cpp).

	void Debug_DisplayDetails(UCanvas* canvas, float indent) const;
	void Debug_PipeVisualization(EDebugPipeVisualization mode) const;
	// From the next step on. Networks that are made later start as ever.
	float Debug_GetGravity() const { return mGravity; }
	void Debug_SetGravity(float gravity) { mGravity = gravity; }
	float Debug_GetFluidFriction() const { return mDamping; }
	void Debug_SetFluidFriction(float friction) { mDamping = friction; }
	float Debug_GetFluidDensity() const { return mFlowFactor; }
	void Debug_SetFluidDensity(float density) { mFlowFactor = density; }
	float Debug_GetFluidViscosity() const { return mFlowInertia; }
	void Debug_SetFluidViscosity(float viscosity) { mFlowInertia = viscosity; }

	/** Tells the piece's connections. */
	static void SetNetworkOf(const IQPFluidIntegrantInterface* integrant, int32 networkID);

private:
	/** Boxes that are full and joined press as one. Merged by pointing to another one. */
	struct FPipePressureGroup
	{
		int32 Parent = INDEX_NONE;
		float MaxPressureElevation = -1'000'000;
		float MaxElevation = -1'000'000;
	};

	void UpdateFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	void RebuildUpdateList();
	void TickPhysics(float deltaSeconds);
	void TickPhysics_Gas(float deltaSeconds);
	/** Those that touch press as one. */
	void UpdatePressureOfFullBoxes();
	FPipePressureGroup& FindRoot(int32 group);
	void ForgetUpdateList();
	void UpdatePressureGroups(const FPipeJunction& junction);
	void UpdatePropagatedPressure(const FFluidBox& from, const FFluidBox& to);
	void UpdateGroupPressure(FFluidBox& box);
	/** What moves fluid through a junction in one step. */
	struct FFlowStep
	{
		float PreviousPressure = 0;
		float CurrentPressure = 0;
		/** What drives the fluid: valves let nothing back. */
		float Pressure = 0;
		float PressureTerm = 0;
		float MomentumTerm = 0;
		/** What wants to flow, and how much may. */
		float Flow = 0;
		float FlowLimit = 0;
		/** The volume that could leave. */
		float Movable = 0;
	};
	/** How fluids answer to what drives them, for one step. */
	struct FFlowResponse
	{
		float PerPressure = 0;
		float PerMomentum = 0;
		/** What a second's push adds in the step, and the share of the flow that is kept. */
		float Gain = 0;
		float Kept = 1;
	};
	FFlowResponse GetFlowResponse(float gravity, float deltaSeconds) const;
	/** Fills in the wish to flow from the pressures. */
	static void DriveFlow(const FPipeJunction& junction, FFlowStep& step, const FFlowResponse& response);
	/** What both kinds of fluid share once the step is known. */
	void MoveContent(FPipeJunction& junction, const FFlowStep& step, float deltaSeconds);
	void Debug_LogFlow(const FPipeJunction& junction, const FFlowStep& step) const;
	FString Debug_GetName(const FPipeJunction& junction) const;
	void Debug_LogUpdateList() const;

	UPROPERTY(SaveGame, Replicated)
	int32 mPipeNetworkID = INDEX_NONE;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mFluidDescriptor;
	TSubclassOf<UQPItemDescriptor> mPendingFluidDescriptor;
	EResourceForm mFluidForm = EResourceForm::RF_INVALID;

	// What fluids are like. Neither saved nor replicated.

	/** Metres a second, each second. */
	float mGravity = 9.8f;
	/** The share of a flow that is lost each second. */
	float mDamping = 0.1f;
	/** What pressure and momentum are worth. */
	float mFlowFactor = 0.57f;
	float mFlowInertia = 1;

	TArray<IQPFluidIntegrantInterface*> mFluidIntegrants;
	/** The same, while the network is saved. */
	UPROPERTY(SaveGame)
	TArray<TScriptInterface<IQPFluidIntegrantInterface>> mFluidIntegrantScriptInterfaces;
	TArray<FPipeJunction> mUpdateList;
	/** Between the junctions. */
	TArray<FFluidBox*> mBoxes;
	/** The connection that each junction was made for. */
	TArray<const UQPPipeConnectionComponent*> mDebugConnections;
	TArray<FPipePressureGroup> mPressureGroups;
	bool mIsWatched = false;
	bool mNeedsUpdateListRebuild = false;
	bool mNeedsFullRebuild = false;
};
