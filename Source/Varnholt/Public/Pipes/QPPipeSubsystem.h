#pragma once

#include "Containers/Queue.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPPipeSubsystem.generated.h"

class AQPPipeNetwork;
class IQPFluidIntegrantInterface;
class UQPItemDescriptor;

/**
 * Knows which pipes, tanks and ports hang together, as networks, and lets their fluids flow.
 *
 * A piece that joins two networks makes them one at once. Where something was cut the network is marked, and the next tick walks it and
 * parts what no longer hangs together. Then all networks step, each on a worker, before the factory works. Server.
 */
UCLASS()
class VARNHOLT_API AQPPipeSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPPipeSubsystem();

	static AQPPipeSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPPipeSubsystem* GetPipeSubsystem(UObject* worldContext);

	void Tick(float deltaTime) override;
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	AQPPipeNetwork* FindPipeNetwork(int32 networkID) const;

	// For the pieces, as they come and go.

	void RegisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void UnregisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);

	// For the networks. Every machine.

	void RegisterPipeNetwork(AQPPipeNetwork* network);
	void UnregisterPipeNetwork(AQPPipeNetwork* network);

	// What flows.

	/** Only while the network has no fluid. */
	UFUNCTION(BlueprintCallable)
	void TrySetNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor);
	/** The same from factory workers, in the next tick. Of several the smallest name wins, whoever came first. */
	void RequestNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor);
	/** Empties the piece. The network keeps its fluid. */
	UFUNCTION(BlueprintCallable)
	void FlushIntegrant(AActor* integrant);
	/** Empties everything that is joined to the piece; another fluid may then come. */
	UFUNCTION(BlueprintCallable)
	void FlushPipeNetworkFromIntegrant(AActor* integrant);
	void FlushPipeNetwork(int32 networkID);

	// For those who look for mistakes (QPPipeSubsystemDebug.cpp).

	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** Draws how the piece has stood over the last seconds. */
	void Debug_AddProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void Debug_RemoveProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void Debug_ClearProbedFluidIntegrants() { mProbedFluidIntegrants.Empty(); }
	/** Only those on the list are coloured; all while it is empty. */
	void Debug_AddToDisplayDebugList(int32 networkID);
	void Debug_ClearDisplayDebugList() { mDisplayDebugNetworkList.Empty(); }

private:
	struct FFluidRequest
	{
		int32 NetworkID;
		TSubclassOf<UQPItemDescriptor> Fluid;
	};

	/** One value of a piece over time, newest first. */
	struct FPipeSeries
	{
		void Add(float value);
		void Draw(UCanvas* canvas, const TCHAR* title, const FVector2D& position) const;

		TArray<float> Samples;
		float Min = 0;
		float Max = 1;
		TArray<TPair<float, FLinearColor>> Lines;
	};
	struct FPipeProbe
	{
		static constexpr int32 NumSeries = 6;

		TWeakObjectPtr<UObject> Integrant;
		FPipeSeries Series[NumSeries];
	};

	void Debug_ProbeIntegrants();
	void Debug_DisplayProbes(UCanvas* canvas) const;
	void Debug_DisplayNetworks(UCanvas* canvas) const;

	AQPPipeNetwork* CreatePipeNetwork();
	void RemovePipeNetwork(int32 networkID);
	using FJoinedIntegrants = TArray<IQPFluidIntegrantInterface*>;
	/** Parts what no longer hangs together, and ends the network if nothing is left of it. */
	void RebuildPipeNetwork(int32 networkID);
	/** Also what is joined to it and was saved in other networks, whose numbers are added. */
	TArray<FJoinedIntegrants> FindJoinedParts(const AQPPipeNetwork& network, TSet<int32>& out_others);
	/** In which they were until now. One with something in its pipes comes first: what is only asked for gives way. */
	const AQPPipeNetwork* FindNetworkWithFluid(const FJoinedIntegrants& part) const;
	/** Those that another network has taken over. */
	void ForgetWhoLeft(int32 networkID);
	void MergePipeNetworks(int32 first, int32 second);
	void AddFluidIntegrantToNetwork(IQPFluidIntegrantInterface* fluidIntegrant, int32 networkID);
	void SettleFluidRequests();
	/** Those that were saved in a network which is not there any more. */
	void AdoptOrphans();
	void SimulatePipeNetworks(float deltaSeconds);
	/** Null, and a warning, for an actor that holds no fluid. */
	IQPFluidIntegrantInterface* FindIntegrant(AActor* actor, const TCHAR* attempt) const;

	UPROPERTY()
	TMap<int32, TObjectPtr<AQPPipeNetwork>> mNetworks;
	int32 mIDCounter = 0;
	/** Boxes remember the last walk that reached them. */
	uint32 mWalk = 0;
	TQueue<FFluidRequest, EQueueMode::Mpsc> mFluidRequests;
	/** Their networks may begin to play after them. */
	TArray<TWeakObjectPtr<UObject>> mLoadedIntegrants;
	TArray<AQPPipeNetwork*> mSimulatedNetworks;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPPipeNetwork>> mDisplayDebugNetworkList;
	TArray<FPipeProbe> mProbedFluidIntegrants;
	/** The frame from which on nobody looks at how fluids flow. */
	uint64 mUnwatchedFrame = 0;
};
