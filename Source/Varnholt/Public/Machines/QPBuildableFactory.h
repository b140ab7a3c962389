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

/** The shards of one type that a machine shall get, and the value that they shall give it. */
struct FPowerShardRequest
{
	TSubclassOf<UQPPowerShardDescriptor> ShardClass;
	float Value = 0;
};

/**
 * A building that works in the factory pass.
 *
 * In each step it looks whether it has power and can produce, and starts, goes on or stops; what it then does is up to its class: the
 * hooks begin with `Factory_` and run on a worker. Whatever belongs to the game thread is told there, once a frame at most.
 *
 * Players set its speed ("potential") and its yield ("production boost"), as far as the shards that they put into it allow. A new
 * setting takes effect between two cycles.
 *
 * Clients are sent what only its window shows for as long as their player has that window open.
 */
UCLASS()
class VARNHOLT_API AQPBuildableFactory : public AQPBuildable,
										 public IQPSignificanceInterface,
										 public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	/** Buildings without power or shards leave these out. */
	static const FName PowerInfoName;
	static const FName InventoryPotentialName;

	AQPBuildableFactory(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Upgrade_Implementation(AActor* newActor) override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Machines of one kind stand in rows. */
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;
	float GetEmissivePower() const override { return !RunsOnPower() || mHasPower ? 1.f : 0.f; }
	void OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection) override;

	// The cycle (QPBuildableFactoryProduction.cpp). Factory workers, on the server.

	void Factory_Tick(float dt) override;
	/** Takes items from the input connections. Not called while those of CollectFromBelts have no neighbour. */
	UFUNCTION(BlueprintNativeEvent)
	void Factory_CollectInput();
	virtual void Factory_CollectInput_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_PullPipeInput(float dt);
	virtual void Factory_PullPipeInput_Implementation(float dt) {}
	UFUNCTION(BlueprintNativeEvent)
	void Factory_PushPipeOutput(float dt);
	virtual void Factory_PushPipeOutput_Implementation(float dt) {}
	/** Whether it has all it needs, power aside. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanProduce() const;
	virtual bool CanProduce_Implementation() const { return !mIsProductionPaused; }
	virtual bool Factory_HasPower() const;
	virtual bool Factory_IsProducing() const { return mIsProducing; }

	// Content hears these a moment later, on the game thread.

	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveStartProducing();
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveTickProducing(float deltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void Factory_ReceiveStopProducing();

	// How it stands. Any thread.

	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	bool IsProducing() const { return Factory_IsProducing(); }
	UFUNCTION(BlueprintPure)
	bool IsProductionPaused() const { return mIsProductionPaused; }
	/** Players switch it off and on. Server. */
	UFUNCTION(BlueprintCallable)
	virtual void SetIsProductionPaused(bool isPaused);
	UFUNCTION(BlueprintPure)
	virtual bool IsConfigured() const { return true; }
	UFUNCTION(BlueprintPure)
	virtual EProductionStatus GetProductionIndicatorStatus() const;
	EProductionStatus GetCachedProductionState() const { return mCachedProductionState; }
	/** Of the running cycle, 0 to 1. */
	UFUNCTION(BlueprintPure)
	virtual float GetProductionProgress() const { return 0; }
	/** In seconds, as it runs now. */
	UFUNCTION(BlueprintPure)
	virtual float GetProductionCycleTime() const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetDefaultProductionCycleTime() const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetProductionCycleTimeForRecipe(TSubclassOf<UQPRecipe> recipe) const { return 0; }
	UFUNCTION(BlueprintPure)
	virtual float CalcProductionCycleTimeForPotential(float potential) const { return 0; }
	/** The share of the last minutes in which it worked. */
	UFUNCTION(BlueprintPure)
	virtual float GetProductivity() const { return mCurrentProductivity / 255.f; }
	UFUNCTION(BlueprintPure)
	float GetProductivityMeasurementDuration() const { return mDefaultProductivityMeasurementDuration; }
	UFUNCTION(BlueprintCallable)
	TArray<UQPFactoryConnectionComponent*> GetConnectionComponents() const;

	// Fluids.

	UFUNCTION(BlueprintPure)
	float GetFluidInventoryStackSizeScalar() const { return float(mFluidStackSizeMultiplier); }
	/** What one slot holds. */
	int32 GetScaledFluidStackSize() const { return mCachedFluidStackSize * mFluidStackSizeMultiplier; }
	/** How many stacks of a fluid one slot holds. */
	int32 GetFluidInventoryStackSizeMultiplier() const { return mFluidStackSizeMultiplier; }

	// Power, speed and yield (QPBuildableFactoryPotential.cpp).

	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetPotentialInventory() const { return mInventoryPotential; }
	UFUNCTION(BlueprintPure)
	bool RunsOnPower() const { return mPowerConsumption > 0; }
	UFUNCTION(BlueprintPure)
	virtual float GetIdlePowerConsumption() const { return RunsOnPower() ? 0.1f : 0.f; }
	/** While producing, at normal speed and yield. */
	virtual float GetProducingPowerConsumptionBase() const { return mPowerConsumption; }
	/** The same, as configured. */
	UFUNCTION(BlueprintPure)
	float GetDefaultProducingPowerConsumption() const { return mPowerConsumption; }
	/** While producing, as it is set. */
	UFUNCTION(BlueprintPure)
	float GetProducingPowerConsumption() const;
	/** What speed and yield make of a draw of 1. */
	float CalcPowerScale(float potential, float boost) const;
	/** The most that it wants as it is set, by which players plan their grid. One that waits takes that up with its next work. */
	virtual float GetHighestPowerConsumption() const;
	/** For a speed in whole percent, as windows show it. */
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
	/** What the player asks for, within the limits. Game thread, server. */
	UFUNCTION(BlueprintCallable)
	virtual void SetPendingPotential(float newPendingPotential);
	UFUNCTION(BlueprintPure)
	float GetMaxPotential() const { return mMaxPotential; }
	UFUNCTION(BlueprintPure)
	virtual float GetCurrentMinPotential() const { return mMinPotential; }
	/** With the shards that are in it. */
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

	// Shards.

	UFUNCTION(BlueprintCallable)
	void GetSlotsForPowerShardType(EPowerShardType type, TArray<int32>& out_slots) const;
	UFUNCTION(BlueprintPure)
	EPowerShardType GetPowerShardTypeForSlot(int32 slot) const;
	/**
	 * Brings the machine's shards to what is asked for, out of the player's pockets and back into them. Simulated, it only answers what
	 * could be reached. The values themselves are for the caller to set.
	 */
	virtual bool TryFillPotentialInventory(AQPCharacterPlayer* player, const TMap<EPowerShardType, FPowerShardRequest>& requested,
		TMap<EPowerShardType, float>& out_reached, bool simulate);
	/** Gives the player what is in it, or drops it where they stand. Fluids are lost. */
	static void MoveOrDropInventory(UQPInventoryComponent* inventory, AQPCharacterPlayer* player);

	// Who sees it (QPBuildableFactoryNet.cpp).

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
	float GetTickExponent() const override { return mTickExponent; }
	int32 NumTickLevels() const override { return 5; }
	void SetInitialState(bool isSignificant) override { mIsSignificant = isSignificant; }
	/** A player of this machine is near. */
	bool GetIsSignificant() const { return mIsSignificant || !mAddToSignificanceManager; }

	// What is seen and heard of its work (QPBuildableFactoryEffects.cpp). Game thread.

	void Tick(float dt) override;
	/** Content starts and stops effects that last. Each event comes once for each change, a moment later. */
	UFUNCTION(BlueprintCallable)
	void TryStartIdlingLoopEffects(bool didGainPower);
	UFUNCTION(BlueprintCallable)
	void TryStopIdlingLoopEffects(bool didLosePower);
	UFUNCTION(BlueprintCallable)
	void TryStartProductionLoopEffects(bool didStartProducing);
	UFUNCTION(BlueprintCallable)
	void TryStopProductionLoopEffects(bool didStopProducing);
	void UpdateAnimTickOption(EVisibilityBasedAnimTickOption option);
	/** With a boosted yield it glows and hums while a player is near. Starts or ends that as it stands. */
	void UpdateAlienOverclockingEffects();
	void StartAlienOverclockingEffects();
	void StopAlienOverclockingEffects();
	void Dismantle_Implementation() override;
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;

	// Game thread, every machine.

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
	/** Its belt inputs, in the order of the components. */
	TArray<UQPFactoryConnectionComponent*> FindBeltInputs() const;
	/** For classes that collect from their belt inputs and nowhere else: fills mFactoryInputConnections. When play begins. */
	void CollectFromBelts();
	/** For those that put all they collect into one inventory. */
	void Factory_CollectInto(UQPInventoryComponent* inventory);

	// For the kinds of machines. Each calls that of its parent.

	virtual void Factory_StartProducing();
	virtual void Factory_TickProducing(float dt);
	virtual void Factory_StopProducing();
	/** For the class to call at the end of each cycle. `overProductionRate` is how far it is into the next. */
	virtual void Factory_ProductionCycleCompleted(float overProductionRate);
	/** Its base consumption has changed. */
	void RecalculateProducingPowerConsumption();
	/** The same for what it takes at most, by which players plan their grid. */
	void TellHighestPower();
	void SetCurrentPotential(float newCurrentPotential);
	/** For machines that run as fast as another one, whatever their own shards allow. Any thread. */
	void CopyPendingPotential(const AQPBuildableFactory& from);
	virtual void SetCurrentProductionBoost(float newCurrentProductionBoost);
	virtual bool FilterPotentialInventoryClasses(TSubclassOf<UObject> object, int32 idx) const;
	virtual bool IsPowerShardTypeAllowed(EPowerShardType type) const;
	virtual void OnPotentialInventoryItemChanged(
		TSubclassOf<UQPItemDescriptor> itemClass, int32 numChanged, UQPInventoryComponent* sourceOrTargetInventory);

	/**
	 * One of the values that only its window shows has changed: those of GetConditionalReplicatedProps. Costs next to nothing while nobody
	 * looks. What everybody sees is for `MarkChanged`. Any thread.
	 */
	void MarkShownValueDirty(const TCHAR* property) const
	{
		if (mIsShown)
		{
			mPropertyReplicator.MarkPropertyDirty(property);
		}
	}
	/** Its listeners hear how work and power stand. */
	void TellOfChanges() override;
	/** The task runs on the game thread a moment later, unless the building is gone by then. Any thread. */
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
	/** A system for each of the mesh's sockets that names one by its number, and its place as the building sees it. Appends. */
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

	/** Seconds that it stays on or off at least, as long as there is power. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumProducingTime = 2;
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
	/** Without shards. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPotential = 1;
	UPROPERTY(EditDefaultsOnly)
	float mBaseProductionBoost = 1;
	/** Those of all machines, unless the class says that it has its own. */
	UPROPERTY(EditDefaultsOnly)
	int32 mPotentialShardSlots = 3;
	UPROPERTY(EditDefaultsOnly)
	bool mOverridePotentialShardSlots = false;
	UPROPERTY(EditDefaultsOnly)
	int32 mProductionShardSlotSize = 4;
	UPROPERTY(EditDefaultsOnly)
	bool mOverrideProductionShardSlotSize = false;
	UPROPERTY(EditDefaultsOnly)
	float mProductionShardBoostMultiplier = 1;
	UPROPERTY(EditDefaultsOnly)
	bool mHasInventoryPotential = true;
	/** First the slots of shards for speed, then one for the yield. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventoryPotential;

	UPROPERTY(EditDefaultsOnly)
	EStackSize mFluidStackSizeDefault = EStackSize::SS_FLUID;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 1;

	UPROPERTY(EditDefaultsOnly)
	bool mAddToSignificanceManager = true;
	/** Seconds between two updates that content has of its effects; 0 for none. */
	UPROPERTY(EditDefaultsOnly)
	float mEffectUpdateInterval = 0;
	/** Its animation goes on when it stops, and winds down by itself. */
	UPROPERTY(EditDefaultsOnly)
	bool mDoesHaveShutdownAnimation = false;
	/** Its skeletal meshes tick less often from afar. */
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
	/** Whether content has a body for it: else it is not worth a task. */
	bool HearsEvent(FName event) const;
	/** At once on the game thread, otherwise a moment later there. */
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

	// What every step reads and writes stands last, beside what subclasses add, on as few lines of memory as can be: the factory
	// pass fetches these beforehand.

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
	// As its listeners were last told.
	bool mReportedHasPower = false;
	bool mReportedIsProducing = false;
	EProductionStatus mCachedProductionState{};
	bool mIsSignificant = false;
	bool mDidProduceThisTick = false;
	bool mHearsTicks = false;
	/** HasAuthority, as it was when play began. */
	bool mIsSimulated = false;
	/** Somebody has its window open. */
	bool mIsShown = false;
	UPROPERTY(SaveGame)
	bool mProductivityMonitorEnabled = false;
	UPROPERTY()
	uint8 mCurrentProductivity = 0;

	/** A new machine may start at once, a loaded one waits as long as it would have. */
	UPROPERTY(SaveGame)
	float mTimeSinceStartStopProducing = TNumericLimits<float>::Max();
	/** Everybody sees and hears how fast it works. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentPotential)
	float mCurrentPotential = 1;
	UPROPERTY(SaveGame)
	float mPendingPotential = 1;
	UPROPERTY(SaveGame)
	float mCurrentProductionBoost = 1;
	UPROPERTY(SaveGame)
	float mPendingProductionBoost = 1;
	/** Productivity is measured over windows of that length: the last whole one fades out as the present one grows. */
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
	/** What the step asks for. Classes without such connections turn it off. */
	bool mShouldCollectInput = true;
	bool mShouldPullPipeInput = true;
	bool mShouldPushPipeOutput = true;
	/** While producing. A building with 0 does not run on power. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	TArray<UQPFactoryConnectionComponent*> mFactoryInputConnections;
};
