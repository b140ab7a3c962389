#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "QPCircuitSubsystem.generated.h"

class AQPBuildableCircuitBridge;
class AQPPlayerController;
class AQPPriorityPowerSwitchInfo;
class UQPCircuit;
class UQPCircuitConnectionComponent;
class UQPCircuitGroup;
class UQPPowerCircuit;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPowerPrioritySwitchAdded, AQPPriorityPowerSwitchInfo*, switchInfo);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnStructuralChange);

/** True while a cheat removes the need for power. Copied from the game state for worker threads. */
VARNHOLT_API extern bool GCheatNoPower;

/** A fuse that a player has reset. OnPowerCircuitStable is called if the fuse does not blow again for some time. */
USTRUCT()
struct VARNHOLT_API FPowerCircuitFuseStabilityData
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AQPPlayerController> FuseResetInstigator;
	int32 CircuitID = INDEX_NONE;
	FTimerHandle TimerHandle;
};

/**
 * Combines connections into circuits, and circuits that are joined by switches into groups. Game thread only.
 *
 * New links take effect immediately. Removed links take effect in the next tick, which splits circuits if necessary. Each tick then
 * distributes the power within every group, before the factory step.
 *
 * Clients only have the circuits, by ID, for the user interface.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPCircuitSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCircuitSubsystem();

	static AQPCircuitSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPCircuitSubsystem* GetCircuitSubsystem(UObject* worldContext);

	void BeginPlay() override;
	void Tick(float deltaTime) override;
	void PreReplication(IRepChangedPropertyTracker& changedPropertyTracker) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	void Debug_DumpCircuitsToLog() const;
	/** Marks all circuits for a full rebuild in the next tick. */
	void Debug_RebuildAll();
	/** For testing: damages the circuit `target` by adding a connection that belongs to `source`. Returns false if this is impossible. */
	bool Debug_InsertDupe(int32 source, int32 target);

	UFUNCTION(BlueprintPure)
	UQPCircuit* FindCircuit(int32 circuitID) const;
	/** Circuits by ID. */
	const TMap<int32, TObjectPtr<UQPCircuit>>& GetCircuits() const { return mCircuits; }
	UQPCircuitGroup* GetCircuitGroup(int32 groupID) const { return mCircuitGroups[groupID]; }

	// Connections (server; calls on clients are ignored)

	/** Called after two connections were linked. Both have to be of the same circuit type. */
	void ConnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	/** Called after the link between two connections was removed. */
	void DisconnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	void RemoveComponent(UQPCircuitConnectionComponent* component);

	// Bridges and switches (server)

	void AddCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge);
	void RemoveCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge);
	/** Called after a bridge was switched, or its connections have changed. The next tick rebuilds the groups. */
	void SetCircuitBridgesModified();

	// Power (QPCircuitPowerEvents.cpp).

	void PowerCircuit_OnFuseSet(const TArray<TObjectPtr<UQPPowerCircuit>>& circuits);
	void PowerCircuit_OnFuseReset(const TArray<TObjectPtr<UQPPowerCircuit>>& circuits, AQPPlayerController* instigator);
	/** Called when a group's batteries have lost much energy. `depletion` is the lost part of their capacity, from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void PowerCircuit_OnCriticalBatteryDepletion(float depletion);
	UFUNCTION(BlueprintImplementableEvent)
	void PowerCircuit_OnPrioritySwitchesTurnedOff(int32 priority);
	void PowerCircuit_RegisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info);
	void PowerCircuit_UnregisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info);
	UFUNCTION(BlueprintPure)
	TArray<AQPPriorityPowerSwitchInfo*> PowerCircuit_GetPriorityPowerSwitchInfos() const;
	/** Turns all switches of the given priority on or off. Server only. */
	UFUNCTION(BlueprintCallable)
	void PowerCircuit_SetPrioritySwitchGroupOn(int32 priority, bool isOn);
	/** Sorts by name, ignoring case. */
	UFUNCTION(BlueprintCallable)
	void PowerCircuit_SortPriorityPowerSwitchInfos(TArray<AQPPriorityPowerSwitchInfo*>& inout_infos) const;

	/** Players are warned when batteries lose more than this fraction of their capacity without being charged in between. */
	UPROPERTY(EditDefaultsOnly)
	float mCriticalBatteryDepletionPercent = 0.25f;
	/** Minimum time between two warnings, in minutes. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumBatteryWarningInterval = 10;

	UPROPERTY(BlueprintAssignable)
	FOnPowerPrioritySwitchAdded mOnPowerPrioritySwitchAddedDelegate;
	/** Broadcast on the server at the end of a tick in which circuits or circuit groups were rebuilt. */
	UPROPERTY(BlueprintAssignable)
	FOnStructuralChange mOnCircuitsRebuiltDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnStructuralChange mOnCircuitGroupsRebuiltDelegate;

private:
	// Steps of a tick, in this order

	/** Checks circuits in which a link was removed. Splits a circuit whose connections are no longer all linked with each other. */
	void RebuildCircuits();
	/**
	 * Updates circuits whose connections have changed. Removes circuits that consist only of poles, because they have no power to
	 * distribute.
	 */
	void SettleChangedCircuits();
	void TellBridgesOfCircuits() const;
	/** Turns off priority switches until there is enough power, then ticks the groups. */
	void TickCircuitGroups(float deltaTime);
	void TellOfChanges();

	int32 CreateCircuit(UClass* type);
	/** Registers a new circuit under a free ID. */
	int32 AddCircuit(UQPCircuit* circuit);
	void RemoveCircuit(int32 circuitID);
	void AddComponentToCircuit(UQPCircuitConnectionComponent* component, int32 circuitID, bool rebuildIfLinked);
	void RemoveComponentFromCircuit(UQPCircuitConnectionComponent* component);
	void MergeCircuits(int32 first, int32 second);
	int32 SplitCircuit(const UQPCircuit* circuit);
	/** Removes a connection that has lost its last link. Returns false if the circuit has to be rebuilt. */
	bool RemoveLeaf(UQPCircuitConnectionComponent* leaf, UQPCircuit* circuit);
	void RebuildCircuit(int32 circuitID);
	/** Appends `start` and all connections linked to it, even indirectly. Skips those that this search has already reached (see mWalk). */
	void Walk(UQPCircuitConnectionComponent* start, TArray<UQPCircuitConnectionComponent*>& out_reached);
	void MoveToCircuit(UQPCircuitConnectionComponent* component, UQPCircuit* circuit);

	void RebuildCircuitGroups();
	void OnPowerCircuitStable(AQPPlayerController* instigator) const;
	void RemovePowerCircuitStabilityData(int32 circuitID);
	UFUNCTION()
	void OnRep_ReplicatedCircuits();

	UPROPERTY()
	TMap<int32, TObjectPtr<UQPCircuit>> mCircuits;
	/** The circuits in mCircuits as an array, for replication. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedCircuits)
	TArray<TObjectPtr<UQPCircuit>> mReplicatedCircuits;
	bool mReplicatedCircuitsOutdated = true;
	int32 mIDCounter = 0;
	bool mCircuitsChanged = false;
	/** Number of the latest call of Walk. Connections store the number of the last call that reached them. */
	uint32 mWalk = 0;
	TArray<UQPCircuitConnectionComponent*> mWalkStack;

	TSet<TWeakObjectPtr<AQPBuildableCircuitBridge>> mCircuitBridges;
	UPROPERTY()
	TArray<TObjectPtr<UQPCircuitGroup>> mCircuitGroups;
	bool mCircuitBridgesModified = false;
	bool mCircuitGroupsRebuilt = false;

	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPPriorityPowerSwitchInfo>> mPriorityPowerSwitchInfos;
	UPROPERTY()
	TMap<int32, FPowerCircuitFuseStabilityData> mPowerCircuitStabilityData;
	/** Seconds after the reset of a fuse. If the fuse has not blown again by then, OnPowerCircuitStable is called. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerCircuitStabilityTimeRequirement = 3;
};
