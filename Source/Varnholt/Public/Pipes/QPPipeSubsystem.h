#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/Queue.h"
#include "Templates/SubclassOf.h"
#include "QPPipeSubsystem.generated.h"

class AQPPipeNetwork;
class IQPFluidIntegrantInterface;
class UQPItemDescriptor;
class UQPPipeConnectionComponent;

/**
 * Groups connected pipes, tanks and ports (the fluid integrants) into networks, and simulates their fluids.
 *
 * A new integrant that connects two networks merges them immediately. When integrants are disconnected, their network is marked. The next
 * tick visits all integrants of the marked networks, and splits a network if its integrants are no longer connected. Then all networks run
 * their steps in parallel on worker threads, before the factory tick. Server only.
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

	// Called by fluid integrants: pipes, tanks and other objects that contain fluid

	void RegisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void UnregisterFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);

	// Called by the networks, on server and clients

	void RegisterPipeNetwork(AQPPipeNetwork* network);
	void UnregisterPipeNetwork(AQPPipeNetwork* network);

	// Fluids

	/** Sets the fluid of a network that has no fluid yet. Otherwise does nothing. */
	UFUNCTION(BlueprintCallable)
	void TrySetNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor);
	/**
	 * Thread-safe version of TrySetNetworkFluidDescriptor for the next tick. Of several requested fluids, the alphabetically first one is
	 * used.
	 */
	void RequestNetworkFluidDescriptor(int32 networkID, TSubclassOf<UQPItemDescriptor> fluidDescriptor);
	/** Empties a single pipe or tank. The other parts of the network keep their fluid. */
	UFUNCTION(BlueprintCallable)
	void FlushIntegrant(AActor* integrant);
	/** Empties the whole network to which the pipe or tank belongs. The network can then carry another fluid. */
	UFUNCTION(BlueprintCallable)
	void FlushPipeNetworkFromIntegrant(AActor* integrant);
	void FlushPipeNetwork(int32 networkID);

	// Debug output (QPPipeSubsystemDebug.cpp)

	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** Starts drawing the latest values of this pipe, tank or machine. */
	void Debug_AddProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void Debug_RemoveProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant);
	void Debug_ClearProbedFluidIntegrants() { mProbedFluidIntegrants.Empty(); }
	/** Adds a network to the list of those that the visualization shows. If the list is empty, all networks are shown. */
	void Debug_AddToDisplayDebugList(int32 networkID);
	void Debug_ClearDisplayDebugList() { mDisplayDebugNetworkList.Empty(); }

private:
	struct FFluidRequest
	{
		int32 NetworkID;
		TSubclassOf<UQPItemDescriptor> Fluid;
	};

	/** Measured values of one quantity, for example the pressure in a pipe. The newest value comes first. */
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
	/** Splits the network where its pipes, tanks and other parts are no longer connected. Removes the network if it is empty. */
	void RebuildPipeNetwork(int32 networkID);
	/**
	 * Returns the groups of connected fluid integrants in `network`. out_borders receives the connections that lead to another network.
	 */
	TArray<FJoinedIntegrants> FindJoinedParts(
		const AQPPipeNetwork& network, TArray<const UQPPipeConnectionComponent*>& out_borders);
	void MergePipeNetworks(int32 first, int32 second);
	void AddFluidIntegrantToNetwork(IQPFluidIntegrantInterface* fluidIntegrant, int32 networkID);
	void SettleFluidRequests();
	/** Registers loaded fluid integrants again if their saved network no longer exists. */
	void AdoptOrphans();
	void SimulatePipeNetworks(float deltaSeconds);
	/** Returns the actor as a fluid integrant. If it is none, returns null and logs a warning with the text `attempt`. */
	IQPFluidIntegrantInterface* FindIntegrant(AActor* actor, const TCHAR* attempt) const;

	UPROPERTY()
	TMap<int32, TObjectPtr<AQPPipeNetwork>> mNetworks;
	int32 mIDCounter = 0;
	/** ID of the latest search for connected integrants. Each fluid box stores the ID of the last search that visited it. */
	uint32 mWalk = 0;
	TQueue<FFluidRequest, EQueueMode::Mpsc> mFluidRequests;
	/** Fluid integrants that were loaded from a save. The next tick registers them again if their network does not exist. */
	TArray<TWeakObjectPtr<UObject>> mLoadedIntegrants;
	TArray<AQPPipeNetwork*> mSimulatedNetworks;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPPipeNetwork>> mDisplayDebugNetworkList;
	TArray<FPipeProbe> mProbedFluidIntegrants;
	/** The networks record values for the debug display while GFrameCounter is less than this. The open display increases it. */
	uint64 mUnwatchedFrame = 0;
};
