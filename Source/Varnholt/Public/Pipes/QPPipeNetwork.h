#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Items/QPItemDescriptor.h"
#include "Pipes/QPFluidBox.h"
#include "UObject/ScriptInterface.h"
#include "QPPipeNetwork.generated.h"

class UCanvas;

/** Value that is visualized on the pipes. */
enum class EDebugPipeVisualization : uint8
{
	Text = 1,
	Pressure,
	PressureGroups,
	DeltaPressure,
	Flow,
	MoveToOverfillRatio
};

/**
 * Connection between two fluid boxes. Positive flow goes from the previous to the current box. Keep it small, because each step reads all
 * junctions.
 */
struct FPipeJunction
{
	/** The two connected boxes. One of them is null at an open end, where nothing flows. */
	FFluidBox* PreviousBox = nullptr;
	FFluidBox* CurrentBox = nullptr;
	/** Height of the junction above the bottom of PreviousBox and of CurrentBox. */
	float PreviousPortHeight = 0;
	float CurrentPortHeight = 0;
	/** Current flow. Stored between the steps, because fluid has momentum. */
	float Flow = 0;
	float StepVolume = 0;
	/** Direction of a positive flow in each box: 1 away from the first connection of the box, -1 toward it. */
	int8 PreviousDirection = 1;
	int8 CurrentDirection = 1;
	/** True if the junction is at the input of a pump or valve. Only then can the next four flags be true. */
	bool bPumpOrValveInput = false;
	bool bIgnorePreviousPressure = false;
	bool bIgnoreCurrentPressure = false;
	bool bBlockPreviousToCurrent = false;
	bool bBlockCurrentToPrevious = false;
};

/**
 * All connected pipes, tanks and ports (the fluid integrants), and the one fluid in them.
 *
 * The content of each pipe, tank or port is a fluid box. A junction connects two boxes. Each step calculates the pressure in all boxes, and
 * moves fluid through all junctions: liquids reach the same level, and gases spread.
 *
 * The steps run on worker threads, one network on each. Everything else runs on the game thread, controlled by the pipe subsystem. Only the
 * server simulates. Clients receive the ID and the fluid of each network.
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
	/** Sets the ID of this network, also on all of its pipes, tanks and ports. */
	void SetPipeNetworkID(int32 networkID);
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const { return mFluidDescriptor; }
	/** Fluid that the network will have after the next call of PrepareSimulation. */
	TSubclassOf<UQPItemDescriptor> GetComingFluidDescriptor() const
	{
		return mPendingFluidDescriptor ? mPendingFluidDescriptor : mFluidDescriptor;
	}
	int32 NumFluidIntegrants() const { return mFluidIntegrants.Num(); }
	const TArray<IQPFluidIntegrantInterface*>& GetFluidIntegrants() const { return mFluidIntegrants; }
	/** Returns a pipe, tank or port at an end of the pipeline. If there is no end, returns any of them. Null if the network is empty. */
	IQPFluidIntegrantInterface* GetFirstFluidIntegrant() const;
	static bool IsEndOfLine(const IQPFluidIntegrantInterface& integrant);

	void AddFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void RemoveFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void MergeNetworks(AQPPipeNetwork* network);
	/** Replaces the list of pipes, tanks and ports, and sets the network ID on all of them. */
	void SetFluidIntegrants(TArray<IQPFluidIntegrantInterface*> fluidIntegrants);

	/** Requests a fluid for a network that has none. Takes effect before the next step, and lasts until a flush. */
	void TrySetFluidDescriptor(TSubclassOf<UQPItemDescriptor> descriptor);
	void TryPropagateFluidDescriptorFrom(const AQPPipeNetwork* network);
	void FlushNetwork();

	void MarkForFullRebuild() { mNeedsFullRebuild = true; }
	bool NeedFullRebuild() const { return mNeedsFullRebuild; }
	void OnFullRebuildCompleted();

	bool ShouldRunSimulation() const { return mFluidDescriptor != nullptr; }
	/** Has to be called before UpdateSimulation. Applies a new fluid, and updates the junctions. Game thread only. */
	void PrepareSimulation();
	/** Runs one step, on any thread. If isWatched is true, also stores values for debugging. */
	void UpdateSimulation(float deltaSeconds, bool isWatched);

	// Debug output (QPPipeNetworkDebug.cpp)

	void Debug_DisplayDetails(UCanvas* canvas, float indent) const;
	void Debug_PipeVisualization(EDebugPipeVisualization mode) const;
	// Simulation parameters of this network only. Changes take effect in the next simulation step.
	float Debug_GetGravity() const { return mGravity; }
	void Debug_SetGravity(float gravity) { mGravity = gravity; }
	float Debug_GetFluidFriction() const { return mDamping; }
	void Debug_SetFluidFriction(float friction) { mDamping = friction; }
	float Debug_GetFluidDensity() const { return mFlowFactor; }
	void Debug_SetFluidDensity(float density) { mFlowFactor = density; }
	float Debug_GetFluidViscosity() const { return mFlowInertia; }
	void Debug_SetFluidViscosity(float viscosity) { mFlowInertia = viscosity; }

	/** Sets the network ID on all connections of a pipe, tank or port. */
	static void SetNetworkOf(const IQPFluidIntegrantInterface* integrant, int32 networkID);

private:
	/** A group of connected full fluid boxes, which share their pressure. Merging makes one group the parent of the other. */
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
	/** Calculates the shared pressure of connected full boxes. */
	void UpdatePressureOfFullBoxes();
	FPipePressureGroup& FindRoot(int32 group);
	void ForgetUpdateList();
	void UpdatePressureGroups(const FPipeJunction& junction);
	void UpdatePropagatedPressure(const FFluidBox& from, const FFluidBox& to);
	void UpdateGroupPressure(FFluidBox& box);
	/** Values for the flow through one junction in one step. */
	struct FFlowStep
	{
		float PreviousPressure = 0;
		float CurrentPressure = 0;
		/** Pressure difference that drives the fluid. 0 if a valve blocks the flow. */
		float Pressure = 0;
		float PressureTerm = 0;
		float MomentumTerm = 0;
		/** Flow through the junction, calculated from the pressure and the previous flow. */
		float Flow = 0;
		float FlowLimit = 0;
		/** Volume that can leave the box from which the fluid flows. */
		float Movable = 0;
	};
	/** Factors by which pressure and momentum change the flow in one step. */
	struct FFlowResponse
	{
		float PerPressure = 0;
		float PerMomentum = 0;
		/** Factor for the total change of the flow: the duration of the step, divided by mFlowInertia. */
		float Gain = 0;
		/** Fraction of the flow that remains after damping. */
		float Kept = 1;
	};
	FFlowResponse GetFlowResponse(float gravity, float deltaSeconds) const;
	/** Calculates the desired flow from the pressures. */
	static void DriveFlow(const FPipeJunction& junction, FFlowStep& step, const FFlowResponse& response);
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

	// Simulation parameters. Neither saved nor replicated.

	/** In m/s². */
	float mGravity = 9.8f;
	/** Fraction of the flow that is lost per second. */
	float mDamping = 0.1f;
	/** Factor for the effect of pressure and momentum on the flow. */
	float mFlowFactor = 0.57f;
	/** Inertia of the flow: with a higher value, the flow changes more slowly. */
	float mFlowInertia = 1;

	TArray<IQPFluidIntegrantInterface*> mFluidIntegrants;
	/** Copy of mFluidIntegrants, filled only while the network is saved or loaded. */
	UPROPERTY(SaveGame)
	TArray<TScriptInterface<IQPFluidIntegrantInterface>> mFluidIntegrantScriptInterfaces;
	TArray<FPipeJunction> mUpdateList;
	/** Fluid boxes of all fluid integrants. */
	TArray<FFluidBox*> mBoxes;
	/** Connections for debug output. Each of them belongs to the junction with the same index in mUpdateList. */
	TArray<const UQPPipeConnectionComponent*> mDebugConnections;
	TArray<FPipePressureGroup> mPressureGroups;
	bool mIsWatched = false;
	bool mNeedsUpdateListRebuild = false;
	bool mNeedsFullRebuild = false;
};
