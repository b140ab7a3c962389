#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Items/QPPowerShardDescriptor.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "Templates/Function.h"
#include "QPBuildableFactory.generated.h"

class UAkComponent;
class UParticleSystem;
class UParticleSystemComponent;
class UQPInventoryComponent;
class UQPPowerInfoComponent;
class USkeletalMeshComponent;
enum class EVisibilityBasedAnimTickOption : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBuildingStateChanged, bool, newState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBuildingValueChanged, float, newValue);
DECLARE_MULTICAST_DELEGATE_OneParam(FCurrentPotentialChanged, float);

/**
 * Request to insert power shards until the machine can reach `Value`: a speed ("potential") or production boost, depending on the shards.
 */
struct FPowerShardRequest
{
	TSubclassOf<UQPPowerShardDescriptor> ShardClass;
	float Value = 0;
};

/**
 * A building that works in the factory tick. In each step, checks if it has power and can produce, then starts, continues or stops.
 * Subclasses define the work in `Factory_` hooks, which run on worker threads. Listeners are notified on the game thread, at most once per
 * frame.
 *
 * Players set the speed ("potential") and the yield ("production boost"), within the limits of the inserted power shards. New settings take
 * effect with the next cycle.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFactory : public AQPBuildable,
										 public IQPSignificanceInterface,
										 public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	/** Name of the subobject for power. Subclasses without power pass this name to DoNotCreateDefaultSubobject. */
	static const FName PowerInfoName;
	/** Name of the inventory for power shards. Subclasses without it pass this name to DoNotCreateDefaultSubobject. */
	static const FName InventoryPotentialName;

	AQPBuildableFactory(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void PostInitProperties() override;
	void BeginPlay() override;
	void Upgrade_Implementation(AActor* newActor) override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Returns true for previews of the same class, because machines of the same class are often built in rows. */
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;
	float GetEmissivePower() const override { return !RunsOnPower() || mHasPower ? 1.f : 0.f; }
	void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection) override;

	// Production cycle (QPBuildableFactoryProduction.cpp). Called on the worker threads of the factory tick. On clients, only Factory_Tick
	// is called.

	void Factory_Tick(float dt) override;
	/** Takes items from the input connections. If the subclass uses CollectFromBelts(), only called while a belt is connected. */
	UFUNCTION(BlueprintNativeEvent)
	void Factory_CollectInput();
	virtual void Factory_CollectInput_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_PullPipeInput(float dt);
	virtual void Factory_PullPipeInput_Implementation(float dt) {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_PushPipeOutput(float dt);
	virtual void Factory_PushPipeOutput_Implementation(float dt) {}
	/** True if the machine has everything it needs to produce, apart from power. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanProduce() const;
	virtual bool CanProduce_Implementation() const { return !mIsProductionPaused; }
	virtual bool Factory_HasPower() const;
	virtual bool Factory_IsProducing() const { return mIsProducing; }

	// Blueprint events. Worker threads of the factory tick schedule them, and the game thread calls them shortly afterwards.

	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveStartProducing();
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveTickProducing(float deltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveStopProducing();

	// Current state, for any thread

	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	bool IsProducing() const { return Factory_IsProducing(); }
	UFUNCTION(BlueprintPure)
	bool IsProductionPaused() const { return mIsProductionPaused; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	virtual void SetIsProductionPaused(bool isPaused);
	UFUNCTION(BlueprintPure)
	virtual bool IsConfigured() const { return true; }
	UFUNCTION(BlueprintPure)
	virtual EProductionStatus GetProductionIndicatorStatus() const;
	EProductionStatus GetCachedProductionState() const { return mCachedProductionState; }
	/** Progress of the current cycle, 0 to 1. */
	UFUNCTION(BlueprintPure)
	virtual float GetProductionProgress() const { return 0; }
	/** Duration of a cycle in seconds, at the current speed ("potential"). */
	UFUNCTION(BlueprintPure)
	virtual float GetProductionCycleTime() const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetDefaultProductionCycleTime() const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetProductionCycleTimeForRecipe(TSubclassOf<UQPRecipe> recipe) const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float CalcProductionCycleTimeForPotential(float potential) const { return 0; }
	/** Fraction of the time in the last minutes for which the machine was producing, 0 to 1. */
	UFUNCTION(BlueprintPure)
	virtual float GetProductivity() const { return mCurrentProductivity / 255.f; }
	UFUNCTION(BlueprintPure)
	float GetProductivityMeasurementDuration() const { return mDefaultProductivityMeasurementDuration; }
	UFUNCTION(BlueprintCallable)
	TArray<UQPFactoryConnectionComponent*> GetConnectionComponents() const;

	UFUNCTION(BlueprintPure)
	float GetFluidInventoryStackSizeScalar() const { return float(mFluidStackSizeMultiplier); }
	/** Amount of fluid that fits into one slot. */
	int32 GetScaledFluidStackSize() const { return mCachedFluidStackSize * mFluidStackSizeMultiplier; }
	/** Capacity of one slot for fluids, as a multiple of the fluid's normal stack size. */
	int32 GetFluidInventoryStackSizeMultiplier() const { return mFluidStackSizeMultiplier; }

	// Power consumption, speed ("potential") and production boost (QPBuildableFactoryPotential.cpp)

	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetPotentialInventory() const { return mInventoryPotential; }
	UFUNCTION(BlueprintPure)
	bool RunsOnPower() const { return mPowerConsumption > 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetIdlePowerConsumption() const { return RunsOnPower() ? 0.1f : 0.f; }
	/** Consumption while producing at normal speed (potential 1) and without a production boost. */
	virtual float GetProducingPowerConsumptionBase() const { return mPowerConsumption; }
	/** Consumption that is configured for the class. Subclasses cannot override this function, unlike GetProducingPowerConsumptionBase. */
	UFUNCTION(BlueprintPure)
	float GetDefaultProducingPowerConsumption() const { return mPowerConsumption; }
	/** Consumption while producing, with the current potential and production boost. */
	UFUNCTION(BlueprintPure)
	float GetProducingPowerConsumption() const;
	/** Factor by which potential and production boost change the consumption. */
	float CalcPowerScale(float potential, float boost) const;
	/** Highest consumption possible with the player's settings. Shown to players, who plan their power grid with it. */
	virtual float GetHighestPowerConsumption() const;
	/** Returns the consumption at the speed `potential`, which is rounded to whole percent as in the machine's window. */
	UFUNCTION(BlueprintPure)
	float CalcProducingPowerConsumptionForPotential(float potential) const;
	UFUNCTION(BlueprintPure)
	static float CalcOverclockPowerConsumption(float base, float value, float exponent);
	UFUNCTION(BlueprintPure)
	static float CalcProductionBoostPowerConsumption(float base, float value, float exponent)
	{
		return CalcOverclockPowerConsumption(base, value, exponent);
	}

	UFUNCTION(BlueprintPure)
	float GetCurrentPotential() const { return mCurrentPotential; }
	UFUNCTION(BlueprintPure)
	float GetPendingPotential() const { return mPendingPotential; }
	/** Sets the speed ("potential") that the player has chosen, clamped to the machine's limits. Game thread, server only. */
	UFUNCTION(BlueprintCallable)
	virtual void SetPendingPotential(float newPendingPotential);
	UFUNCTION(BlueprintPure)
	float GetMaxPotential() const { return mMaxPotential; }
	UFUNCTION(BlueprintPure)
	virtual float GetCurrentMinPotential() const { return mMinPotential; }
	/** Highest potential that the inserted shards allow. */
	UFUNCTION(BlueprintPure)
	virtual float GetCurrentMaxPotential() const;
	UFUNCTION(BlueprintPure)
	bool IsOverclocked() const { return mIsOverclocked; }
	UFUNCTION(BlueprintPure)
	bool GetCanChangePotential() const { return mCanChangePotential; }

	UFUNCTION(BlueprintPure)
	float GetCurrentProductionBoost() const { return mCurrentProductionBoost; }
	UFUNCTION(BlueprintPure)
	float GetPendingProductionBoost() const { return mPendingProductionBoost; }
	UFUNCTION(BlueprintCallable)
	virtual void SetPendingProductionBoost(float newPendingProductionBoost);
	UFUNCTION(BlueprintPure)
	float GetMinProductionBoost() const { return mBaseProductionBoost; }
	UFUNCTION(BlueprintPure)
	float GetMaxProductionBoost() const { return mBaseProductionBoost; }
	UFUNCTION(BlueprintPure)
	float GetCurrentMaxProductionBoost() const;
	UFUNCTION(BlueprintPure)
	bool IsAlienOverclocked() const { return mIsAlienOverclocked; }
	UFUNCTION(BlueprintPure)
	bool CanChangeProductionBoost() const { return mCanChangeProductionBoost; }

	UFUNCTION(BlueprintCallable)
	void GetSlotsForPowerShardType(EPowerShardType type, TArray<int32>& out_slots) const;
	UFUNCTION(BlueprintPure)
	EPowerShardType GetPowerShardTypeForSlot(int32 slot) const;
	/**
	 * Moves shards between player and machine, so that it can reach the requested values. If `simulate` is true, moves nothing.
	 * @param out_reached   receives the values that the machine can reach. The caller has to apply them.
	 */
	virtual bool TryFillPotentialInventory(AQPCharacterPlayer* player, const TMap<EPowerShardType, FPowerShardRequest>& requested,
		TMap<EPowerShardType, float>& out_reached, bool simulate);
	/** Moves all items to the player, or into a crate if there is no room. Fluids are lost. */
	static void MoveOrDropInventory(UQPInventoryComponent* inventory, AQPCharacterPlayer* player);

	// Replication and significance (QPBuildableFactoryNet.cpp)

	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	void UpdateSignificanceTickRate_Implementation(float newTickRate, bool shouldTick) override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	bool DoesReduceTick() const override { return true; }
	float GetTickExponent() const override { return mTickExponent; }
	int32 NumTickLevels() const override { return 5; }
	void SetInitialState(bool isSignificant) override { mIsSignificant = isSignificant; }
	/** True if a player on this computer is near, or if the building does not use the significance manager. */
	bool GetIsSignificant() const { return mIsSignificant || !mAddToSignificanceManager; }

	// Visual and sound effects (QPBuildableFactoryEffects.cpp). Game thread.

	void Tick(float dt) override;
	/** Start and stop the looping effects, and notify the Blueprint class if the state has changed. */
	UFUNCTION(BlueprintCallable)
	void TryStartIdlingLoopEffects(bool didGainPower);
	UFUNCTION(BlueprintCallable)
	void TryStopIdlingLoopEffects(bool didLosePower);
	UFUNCTION(BlueprintCallable)
	void TryStartProductionLoopEffects(bool didStartProducing);
	UFUNCTION(BlueprintCallable)
	void TryStopProductionLoopEffects(bool didStopProducing);
	void UpdateAnimTickOption(EVisibilityBasedAnimTickOption option);
	/** Starts or stops the glow and hum of a boosted machine. Active while it produces near a player. */
	void UpdateAlienOverclockingEffects();
	void StartAlienOverclockingEffects();
	void StopAlienOverclockingEffects();
	void Dismantle_Implementation() override;
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;

	// Broadcast on the game thread, on server and clients

	UPROPERTY(BlueprintAssignable)
	FBuildingStateChanged mOnHasPowerChanged;
	UPROPERTY(BlueprintAssignable)
	FBuildingStateChanged mOnHasProductionChanged;
	UPROPERTY(BlueprintAssignable)
	FBuildingStateChanged mOnHasStandbyChanged;
	FCurrentPotentialChanged mOnCurrentPotentialChangedNative;
	UPROPERTY(BlueprintAssignable)
	FBuildingValueChanged mOnPendingPotentialChanged;
	UPROPERTY(BlueprintAssignable)
	FBuildingValueChanged mOnPendingProductionBoostChanged;
	UPROPERTY(BlueprintAssignable)
	FBuildingValueChanged mOnCurrentProductivityChanged;

protected:
	/** Returns the connections through which belts deliver items, in the order of the actor's components. */
	TArray<UQPFactoryConnectionComponent*> FindBeltInputs() const;
	/**
	 * Fills mFactoryInputConnections with the belt inputs. Classes that collect items only from belts have to call this function when play
	 * begins.
	 */
	void CollectFromBelts();
	/** Collects items from all belt inputs into one inventory, as far as there is room. */
	void Factory_CollectInto(UQPInventoryComponent* inventory);

	// Hooks for subclasses. Overrides of start and stop have to call Super, which updates the state.

	virtual void Factory_StartProducing();
	virtual void Factory_TickProducing(float dt);
	virtual void Factory_StopProducing();
	/** Must be called by the subclass at the end of each cycle. `overProductionRate` is the finished fraction of the next cycle. */
	virtual void Factory_ProductionCycleCompleted(float overProductionRate);
	/** Passes the current and the highest consumption to the power info. Has to be called when one of them has changed. */
	void RecalculateProducingPowerConsumption();
	/** Passes only the highest consumption to the power info. */
	void TellHighestPower();
	void SetCurrentPotential(float newCurrentPotential);
	/** Copies another machine's speed setting (mPendingPotential). It may exceed the limit of this machine's power shards. Any thread. */
	void CopyPendingPotential(const AQPBuildableFactory& from);
	virtual void SetCurrentProductionBoost(float newCurrentProductionBoost);
	virtual bool FilterPotentialInventoryClasses(TSubclassOf<UObject> object, int32 idx) const;
	virtual bool IsPowerShardTypeAllowed(EPowerShardType type) const;
	virtual void OnPotentialInventoryItemChanged(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numChanged, UQPInventoryComponent* sourceOrTargetInventory);

	/**
	 * Must be called after a change to a property from GetConditionalReplicatedProps. Only players with the machine's window open receive
	 * these properties. Any thread.
	 */
	void MarkShownValueDirty(const TCHAR* property) const
	{
		if (mIsShown)
		{
			mPropertyReplicator.MarkPropertyDirty(property);
		}
	}
	/** Tells listeners about changes in production and power. */
	void TellOfChanges() override;
	/** Schedules a task on the game thread. Skipped if the building is gone by then. Any thread. */
	void ScheduleTaskOnMainThread(TUniqueFunction<void()> task) const;

	UFUNCTION(BlueprintImplementableEvent)
	void OnHasPowerChanged(bool newHasPower);
	UFUNCTION(BlueprintImplementableEvent)
	void OnIsProducingChanged(bool newIsProducing);
	UFUNCTION(BlueprintImplementableEvent)
	void OnCurrentPotentialChanged(float newCurrentPotential);
	UFUNCTION(BlueprintNativeEvent)
	void OnCurrentProductionBoostChanged(float newCurrentProductionBoost);
	virtual void OnCurrentProductionBoostChanged_Implementation(float newCurrentProductionBoost) { OnRep_IsAlienOverclocked(); }

	virtual void NativeUpdateEffects(float dt);
	virtual void OnHasPowerChanged_Native(bool newHasPower);
	virtual void OnIsProducingChanged_Native(bool newIsProducing);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveUpdateEffects(float DeltaSeconds);
	UFUNCTION(BlueprintImplementableEvent)
	void StartIdlingLoopEffects(bool didGainPower);
	UFUNCTION(BlueprintImplementableEvent)
	void StopIdlingLoopEffects(bool didLosePower);
	UFUNCTION(BlueprintImplementableEvent)
	void StartProductionLoopEffects(bool didStartProducing);
	UFUNCTION(BlueprintImplementableEvent)
	void StopProductionLoopEffects(bool didStopProducing);
	/**
	 * For each mesh socket with a number in its name, such as "AOP_3_Top", appends the particle system with this index in
	 * AlienOverClockingParticles. Also appends the socket's transform relative to the building.
	 */
	void GetAlienOverClockingEffectLocations(const UStaticMesh* mesh, const FTransform& transform,
		TArray<UParticleSystem*>& out_particles, TArray<FTransform>& out_locations) const;
	UFUNCTION(BlueprintNativeEvent)
	void TrySpawnAlienOverClockingEffects(
		const TArray<UParticleSystem*>& ParticlesToSpawn, const TArray<FTransform>& LocationsForParticlesToSpawn);
	virtual void TrySpawnAlienOverClockingEffects_Implementation(
		const TArray<UParticleSystem*>& ParticlesToSpawn, const TArray<FTransform>& LocationsForParticlesToSpawn);
	UFUNCTION(BlueprintNativeEvent)
	void TryCleanupAlienOverClockingEffects();
	virtual void TryCleanupAlienOverClockingEffects_Implementation();

	UFUNCTION()
	virtual void OnRep_IsProducing() {}
	UFUNCTION()
	virtual void OnRep_IsProductionPaused() { mOnHasStandbyChanged.Broadcast(mIsProductionPaused); }
	UFUNCTION()
	void OnRep_IsAlienOverclocked();
	UFUNCTION()
	virtual void OnRep_CurrentPotential();
	UFUNCTION()
	virtual void OnRep_PendingPotential() { mOnPendingPotentialChanged.Broadcast(mPendingPotential); }
	UFUNCTION()
	virtual void OnRep_CurrentProductionBoost() { OnCurrentProductionBoostChanged(mCurrentProductionBoost); }
	UFUNCTION()
	virtual void OnRep_PendingProductionBoost() { mOnPendingProductionBoostChanged.Broadcast(mPendingProductionBoost); }
	UFUNCTION()
	virtual void OnRep_CurrentProductivity() { mOnCurrentProductivityChanged.Broadcast(GetProductivity()); }

	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumptionExponent = 1.6f;
	UPROPERTY(EditDefaultsOnly)
	float mProductionBoostPowerConsumptionExponent = 2;

	/** Minimum time in seconds before a producing machine can stop. Without power, it stops immediately. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumProducingTime = 2;
	/** Minimum time for which the machine has to stand still before it can start, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumStoppedTime = 5;
	UPROPERTY(EditDefaultsOnly)
	bool mCanEverMonitorProductivity = false;

	UPROPERTY(EditDefaultsOnly)
	bool mCanChangePotential = false;
	UPROPERTY(EditDefaultsOnly)
	bool mCanChangeProductionBoost = false;
	UPROPERTY(EditDefaultsOnly)
	float mMinPotential = 0.01f;
	/** Highest speed ("potential") if no power shards are inserted. 1 is the normal speed. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPotential = 1;
	UPROPERTY(EditDefaultsOnly)
	float mBaseProductionBoost = 1;
	// Number of slots for shards that raise the potential. Only used if mOverridePotentialShardSlots is true.
	UPROPERTY(EditDefaultsOnly)
	int32 mPotentialShardSlots = 3;
	UPROPERTY(EditDefaultsOnly)
	bool mOverridePotentialShardSlots = false;
	/** Number of shards that fit into the production boost slot. Only used if mOverrideProductionShardSlotSize is true. */
	UPROPERTY(EditDefaultsOnly)
	int32 mProductionShardSlotSize = 4;
	UPROPERTY(EditDefaultsOnly)
	bool mOverrideProductionShardSlotSize = false;
	UPROPERTY(EditDefaultsOnly)
	float mProductionShardBoostMultiplier = 1;
	UPROPERTY(EditDefaultsOnly)
	bool mHasInventoryPotential = true;
	/** Slots for overclocking shards, followed by one slot for production boost shards. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventoryPotential;

	UPROPERTY(EditDefaultsOnly)
	EStackSize mFluidStackSizeDefault = EStackSize::SS_FLUID;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 1;

	UPROPERTY(EditDefaultsOnly)
	bool mAddToSignificanceManager = true;
	/** Seconds between calls of ReceiveUpdateEffects; 0 for no calls. */
	UPROPERTY(EditDefaultsOnly)
	float mEffectUpdateInterval = 0;
	/** True if the animation ends by itself and should not be paused when production stops. */
	UPROPERTY(EditDefaultsOnly)
	bool mDoesHaveShutdownAnimation = false;
	/** True if skeletal meshes tick less often while players are far away. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsTickRateManaged = true;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 18000;
	UPROPERTY(EditDefaultsOnly)
	float mTickExponent = 5;

	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;

private:
	void UpdateShouldCollectInput();
	void SetHasPower(bool hasPower);
	void SetIsProducing(bool isProducing);
	void SetIsOverclocked(bool isOverclocked);
	void SetIsAlienOverclocked(bool isAlienOverclocked);
	/** Returns true if the Blueprint class implements the event. If not, the event need not be called. */
	bool ImplementsEvent(FName event) const;
	/** Calls the handler on the game thread: immediately if this is the game thread, otherwise shortly afterwards. */
	void Notify(void (AQPBuildableFactory::*handler)());
	void ShowWorkAfterBuildEffect();
	void SwitchLoopEffects(bool& isActive, bool activate, TUniqueFunction<void()> tell);

	void SetProductivityMonitorEnabled(bool enabled);
	void TickProductivity(float dt);
	void SetCurrentProductivity(uint8 productivity);

	void SetUpPotentialInventory();
	float GetCurrentMaxPotentialForType(EPowerShardType type, float minValue, float baseValue, float multiplier) const;
	void FillPotentialSlots(UQPInventoryComponent* source, EPowerShardType type, TSubclassOf<UQPPowerShardDescriptor> shardClass,
		int32 numShards, TArray<FInventoryStack>& out_removed) const;

	bool mIdlingLoopEffectsActive = false;
	bool mProductionLoopEffectsActive = false;
	bool mAlienOverclockingEffectsActive = false;
	float mEffectUpdateTimer = 0;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UParticleSystemComponent>> mAlienOverClockingParticleEffects;
	UPROPERTY(Transient)
	TObjectPtr<UAkComponent> mAlienOverClockingLayerSFXComponent;
	int32 mCachedFluidStackSize = 0;
	UPROPERTY(Transient)
	TArray<TObjectPtr<USkeletalMeshComponent>> mCachedSkeletalMeshes;

private:
	friend struct FFetchedAhead;

	// Members that each factory tick uses. They stand together to occupy few cache lines, which are prefetched before the tick.

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsProductionPaused)
	bool mIsProductionPaused = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsProducing)
	bool mIsProducing = false;
	UPROPERTY(Replicated)
	bool mHasPower = false;
	UPROPERTY(Replicated)
	bool mIsOverclocked = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsAlienOverclocked)
	bool mIsAlienOverclocked = false;
	// The next three members store the values that were last reported to listeners.
	bool mReportedHasPower = false;
	bool mReportedIsProducing = false;
	EProductionStatus mCachedProductionState{};
	bool mIsSignificant = false;
	bool mDidProduceThisTick = false;
	bool mImplementsTickEvent = false;
	/** True on the server. Cached when play begins, because each step needs the value. */
	bool mIsSimulated = false;
	/** True while a player has the machine's window open. */
	bool mIsShown = false;
	UPROPERTY(SaveGame)
	bool mProductivityMonitorEnabled = false;
	UPROPERTY()
	uint8 mCurrentProductivity = 0;

	/** Seconds since the machine last started or stopped. The high initial value lets a new machine start immediately. */
	UPROPERTY(SaveGame)
	float mTimeSinceStartStopProducing = TNumericLimits<float>::Max();
	/** Factor for the speed of the machine. Sent to all clients, because the speed can be seen and heard. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentPotential)
	float mCurrentPotential = 1;
	UPROPERTY(SaveGame)
	float mPendingPotential = 1;
	UPROPERTY(SaveGame)
	float mCurrentProductionBoost = 1;
	UPROPERTY(SaveGame)
	float mPendingProductionBoost = 1;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mDefaultProductivityMeasurementDuration = 300;
	UPROPERTY(SaveGame)
	float mLastProductivityMeasurementProduceDuration = 300;
	UPROPERTY(SaveGame)
	float mLastProductivityMeasurementDuration = 300;
	UPROPERTY(SaveGame)
	float mCurrentProductivityMeasurementProduceDuration = 0;
	UPROPERTY(SaveGame)
	float mCurrentProductivityMeasurementDuration = 0;

protected:
	/** Each flag enables the function of the same name, such as Factory_CollectInput. Subclasses without such connections set false. */
	bool mShouldCollectInput = true;
	bool mShouldPullPipeInput = true;
	bool mShouldPushPipeOutput = true;
	/** Consumption while producing. A building with 0 does not need power. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	TArray<UQPFactoryConnectionComponent*> mFactoryInputConnections;
};
