#pragma once

#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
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

/** Everything has power, whether it is connected or not. Of the server's world, for factory workers. */
VARNHOLT_API extern bool GCheatNoPower;

/** Somebody has reset the fuse of a circuit, and it has to hold for a while before that counts. */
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
 * Knows which connections hang together, as circuits, and which circuits are joined by switches, as groups.
 *
 * Joining is cheap and takes effect at once. Where something was cut the circuit is marked, and the next tick walks it and parts what no
 * longer hangs together. Each tick then lets every group share out its power, before the factory works. All of that happens on the
 * server (QPCircuitGraph.cpp, QPCircuitGroups.cpp); clients have the circuits, by number, for their windows. Game thread.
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
	/** The next tick looks whether all circuits still hang together. */
	void Debug_RebuildAll();
	/** Breaks a circuit on purpose: it also lists the last connection of the other. False when there is no such thing. */
	bool Debug_InsertDupe(int32 source, int32 target);

	UFUNCTION(BlueprintPure)
	UQPCircuit* FindCircuit(int32 circuitID) const;
	/** By their numbers. */
	const TMap<int32, TObjectPtr<UQPCircuit>>& GetCircuits() const { return mCircuits; }
	UQPCircuitGroup* GetCircuitGroup(int32 groupID) const { return mCircuitGroups[groupID]; }

	// Connections. Server; elsewhere nothing happens.

	/** They have been linked, and must be of one kind. */
	void ConnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	/** The link between them is gone. */
	void DisconnectComponents(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	void RemoveComponent(UQPCircuitConnectionComponent* component);

	// Switches. Server.

	void AddCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge);
	void RemoveCircuitBridge(const TWeakObjectPtr<AQPBuildableCircuitBridge>& circuitBridge);
	/** One was turned, or is wired differently. */
	void SetCircuitBridgesModified();

	// Power (QPCircuitPowerEvents.cpp).

	void PowerCircuit_OnFuseSet(const TArray<TObjectPtr<UQPPowerCircuit>>& circuits);
	void PowerCircuit_OnFuseReset(const TArray<TObjectPtr<UQPPowerCircuit>>& circuits, AQPPlayerController* instigator);
	/** Batteries give out: that share of what they can hold has gone since they began to. */
	UFUNCTION(BlueprintImplementableEvent)
	void PowerCircuit_OnCriticalBatteryDepletion(float depletion);
	UFUNCTION(BlueprintImplementableEvent)
	void PowerCircuit_OnPrioritySwitchesTurnedOff(int32 priority);
	void PowerCircuit_RegisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info);
	void PowerCircuit_UnregisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info);
	UFUNCTION(BlueprintPure)
	TArray<AQPPriorityPowerSwitchInfo*> PowerCircuit_GetPriorityPowerSwitchInfos() const;
	/** Turns all switches of that priority. Server. */
	UFUNCTION(BlueprintCallable)
	void PowerCircuit_SetPrioritySwitchGroupOn(int32 priority, bool isOn);
	/** By name. */
	UFUNCTION(BlueprintCallable)
	void PowerCircuit_SortPriorityPowerSwitchInfos(TArray<AQPPriorityPowerSwitchInfo*>& inout_infos) const;

	/** From this share on, of what a group's batteries hold, players are warned. */
	UPROPERTY(EditDefaultsOnly)
	float mCriticalBatteryDepletionPercent = 0.25f;
	/** In minutes. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumBatteryWarningInterval = 10;

	UPROPERTY(BlueprintAssignable)
	FOnPowerPrioritySwitchAdded mOnPowerPrioritySwitchAddedDelegate;
	/** Server: in the tick in which circuits or groups have changed. */
	UPROPERTY(BlueprintAssignable)
	FOnStructuralChange mOnCircuitsRebuiltDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnStructuralChange mOnCircuitGroupsRebuiltDelegate;

private:
	// A tick, in this order.

	/** Those in which something was cut: they may have fallen apart. */
	void RebuildCircuits();
	/** Those in which something is new. Poles alone make no circuit. */
	void SettleChangedCircuits();
	void TellBridgesOfCircuits() const;
	/** Power flows, after switches were turned off until it is enough. */
	void TickCircuitGroups(float deltaTime);
	void TellOfChanges();

	int32 CreateCircuit(UClass* type);
	/** Gives a new circuit its number and its place. */
	int32 AddCircuit(UQPCircuit* circuit);
	void RemoveCircuit(int32 circuitID);
	void AddComponentToCircuit(UQPCircuitConnectionComponent* component, int32 circuitID, bool rebuildIfLinked);
	void RemoveComponentFromCircuit(UQPCircuitConnectionComponent* component);
	void MergeCircuits(int32 first, int32 second);
	int32 SplitCircuit(const UQPCircuit* circuit);
	/** One that nothing hangs on any more. False when the rest still has to be looked at. */
	bool RemoveLeaf(UQPCircuitConnectionComponent* leaf, UQPCircuit* circuit);
	void RebuildCircuit(int32 circuitID);
	/** Appends what hangs together with the connection and was not reached in this walk yet. */
	void Walk(UQPCircuitConnectionComponent* start, TArray<UQPCircuitConnectionComponent*>& out_reached);
	void MoveToCircuit(UQPCircuitConnectionComponent* component, UQPCircuit* circuit);

	void RebuildCircuitGroups();
	void OnPowerCircuitStable(AQPPlayerController* instigator) const;
	void RemovePowerCircuitStabilityData(int32 circuitID);
	UFUNCTION()
	void OnRep_ReplicatedCircuits();

	UPROPERTY()
	TMap<int32, TObjectPtr<UQPCircuit>> mCircuits;
	/** The same, as clients get them. */
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedCircuits)
	TArray<TObjectPtr<UQPCircuit>> mReplicatedCircuits;
	bool mReplicatedCircuitsOutdated = true;
	int32 mIDCounter = 0;
	bool mCircuitsChanged = false;
	/** Connections remember the last walk that reached them. */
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
	/** Seconds that a fuse has to hold after a reset. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerCircuitStabilityTimeRequirement = 3;
};
