#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPRailroadTimeTable.h"
#include "QPBuildableTrainPlatformCargo.generated.h"

class UQPInventoryComponent;
class UQPPipeConnectionComponent;
class USkeletalMeshComponent;
class UStaticMeshComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnItemTransferRateUpdated, int32, rate);

/**
 * Loads or unloads the wagon beside it: items, which belts bring and take, or a fluid, with pipes.
 *
 * A container seems to travel between the two, which takes its time; then all goods change sides at once. The station says by which rules,
 * and the train goes on when each platform says that they are met. While a wagon is served, belts and pipes stand still, so the game
 * thread has the goods for itself; at all other times the factory pass moves them.
 */
UCLASS()
class VARNHOLT_API AQPBuildableTrainPlatformCargo : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
public:
	AQPBuildableTrainPlatformCargo();

	// Life (QPBuildableTrainPlatformCargo.cpp).

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	EFreightCargoType GetFreightCargoType() const { return mFreightCargoType; }
	/** Fills wagons, instead of emptying them. */
	UFUNCTION(BlueprintPure)
	virtual bool GetIsInLoadMode() const { return mIsInLoadMode; }
	/** Server. */
	UFUNCTION(BlueprintCallable)
	virtual void SetIsInLoadMode(bool isInLoadMode) { mIsInLoadMode = isInLoadMode; }
	/** Joins it to the third rail of its track, as soon as it has one. */
	UFUNCTION(BlueprintCallable)
	void UpdatePowerConnectionFromTrack();

	// The wagon beside it (QPBuildableTrainPlatformCargoDocking.cpp).

	void NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station) override;
	void CancelDockingSequence() override;
	UFUNCTION(BlueprintPure)
	virtual bool IsLoadUnloading() const { return mIsLoadUnloading; }
	/** The whole container changes sides. */
	bool IsFullLoad() const { return mIsFullLoad; }
	bool IsFullUnload() const { return mIsFullUnload; }
	AQPRailroadVehicle* GetDockedActor() const { return mDockedRailroadVehicle; }
	/** How far the train missed its place, as the platform sees it. Server. */
	float GetDockedVehicleOffset() const;
	/** Belts and pipes stand still. */
	bool ShouldLockIncomingOutgoing() const;

	// What it moves (QPBuildableTrainPlatformCargoTransfer.cpp).

	/** Items or cubic metres a second, from one train to the next. */
	UFUNCTION(BlueprintPure)
	float GetCurrentItemTransferRate() const;
	/** Through its pipes, in cubic metres a second. */
	UFUNCTION(BlueprintPure)
	float GetInflowRate() const { return mReplicatedInflowRate; }
	UFUNCTION(BlueprintPure)
	float GetOutflowRate() const { return mReplicatedOutflowRate; }
	/** After each transfer; fluids in thousandths. */
	UPROPERTY(BlueprintAssignable)
	FOnItemTransferRateUpdated mOnTransferRateUpdated;

	void Factory_Tick(float dt) override;
	void Factory_CollectInput_Implementation() override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	void Factory_PullPipeInput_Implementation(float dt) override;
	void Factory_PushPipeOutput_Implementation(float dt) override;
	bool CanProduce_Implementation() const override;

protected:
	void UpdateDockingSequence() override;
	void OnRep_UpdateDockingStatus() override;
	void OnRep_DockedRailroadVehicle() override { MatchVisualsOfCargoContainerToTrain(); }

	UFUNCTION(BlueprintImplementableEvent)
	void OnBeginLoadSequence();
	UFUNCTION(BlueprintImplementableEvent)
	void OnBeginUnloadSequence();
	UFUNCTION(BlueprintImplementableEvent)
	void OnTransferComplete();

	UPROPERTY(EditDefaultsOnly)
	EFreightCargoType mFreightCargoType = EFreightCargoType::FCT_NONE;
	/** Its slots, as the window shows them. */
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeX = 4;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeY = 4;
	/** Seconds that the container travels, and after which it changes sides. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeToCompleteLoad = 20;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToSwapLoadVisibility = 10;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToCompleteUnload = 20;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToSwapUnloadVisibility = 10;
	/** Seconds between two looks whether there is enough for a whole load. */
	UPROPERTY(EditDefaultsOnly)
	float mWaitForConditionUpdatePeriod = 2.5f;

private:
	// The sequence. Server.

	bool Dock(AQPRailroadVehicle* vehicle);
	void Undock();
	AQPFreightWagon* GetDockedWagon() const;
	/** Brings the rules of this docking up to date. */
	void EvaluateRuleSet();
	bool CanCompleteDocking() const;
	void BeginTransfer();
	void WaitForTransferCondition();
	void ExecuteTransfer();
	void CompleteTransfer();
	void UpdateDockingSequenceAfter(float seconds);
	UFUNCTION()
	void OnCargoPowerStateChanged(bool hasPower);
	/** What is left of its way waits for power. */
	void PauseTravel();
	bool IsContainerTravelling() const;
	bool HasPowerForTransfer() const;

	// Goods.

	bool FilterResourceForms(TSubclassOf<UObject> itemClass, int32 slot) const;
	const TArray<TSubclassOf<UQPItemDescriptor>>& GetActiveFilter() const;
	bool PassesFilter(const FInventoryStack& stack) const;
	/** Slots with goods that the rules let pass. */
	TArray<int32> FindStacksToMove(const UQPInventoryComponent* from) const;
	/** What is to be done with the wagon, decided once. False: nothing. */
	bool UpdateLoadSettings();
	bool UpdateUnloadSettings();
	/** Whether the wagon is full or empty, and whether a whole load is possible. */
	void EvaluateFreightInventoryStatus();
	void TransferInventory(UQPInventoryComponent* from, UQPInventoryComponent* to);
	int32 TransferItems(UQPInventoryComponent* from, UQPInventoryComponent* to);
	int32 TransferFluid(UQPInventoryComponent* from, UQPInventoryComponent* to);
	void UpdateItemTransferRate(int32 amount);
	UFUNCTION()
	void OnRep_SmoothedRate();

	// The container (QPBuildableTrainPlatformCargoVisuals.cpp). Every machine.

	void SetPlatformCargoContainerVisible(bool isVisible);
	void ShowPlatformCargoContainer() { SetPlatformCargoContainerVisible(true); }
	void HidePlatformCargoContainer() { SetPlatformCargoContainerVisible(false); }
	/** It wears the wagon's colours. */
	void MatchVisualsOfCargoContainerToTrain();
	/** The container is half way: the other side has it now. */
	void SwapCargoContainerVisibility();
	/** The wagon shows its container if there is anything in it. */
	void ShowCargoOfWagon(AQPFreightWagon* wagon) const;
	void ForceUpdateAnimInstance() const;
	void BeginLoadVisuals();
	void BeginUnloadVisuals();

	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mMagicBoxSkelMeshComponent;
	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> mCargoMeshComponent;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	TArray<UQPPipeConnectionComponent*> mPipeInputConnections;
	TArray<UQPPipeConnectionComponent*> mPipeOutputConnections;

	// What is done with the wagon.

	UPROPERTY(SaveGame, Replicated)
	bool mIsInLoadMode = true;
	UPROPERTY(SaveGame, Replicated)
	bool mIsLoadUnloading = false;
	UPROPERTY(Replicated)
	bool mCanUnloadAny = false;
	UPROPERTY(Replicated)
	bool mIsFullUnload = false;
	UPROPERTY(Replicated)
	bool mCanLoadAny = false;
	UPROPERTY(Replicated)
	bool mIsFullLoad = false;
	UPROPERTY(SaveGame)
	bool mHasDockedActor = false;
	/** The container has arrived, the goods have not. */
	UPROPERTY(SaveGame)
	bool mShouldExecuteLoadOrUnload = false;

	// The rules of this docking.

	UPROPERTY(Transient)
	FTrainDockingRuleSet mDockingRuleSet;
	float mCurrentDockForDuration = 0;
	/** The filter names nothing that exists. */
	bool mIsBlockedByNoneFilter = false;
	/** Waiting for a whole load has taken as long as the rules allow. */
	bool mSkipWaitForTransferCondition = false;

	// How things stand; factory workers look in each step.

	bool mHasAnyRelevantStacksToMove = false;
	bool mIsWagonFull = false;
	bool mIsWagonEmpty = false;
	/** One transfer would fill, or empty, the wagon. */
	bool mIsTransferConditionMet = false;

	FTimerHandle mDockingSequenceTimerHandle;
	FTimerHandle mSwapCargoVisibilityTimerHandle;
	/** What was left of them when the power went out; -1 for none. */
	float mStoredDockingTimeRemaining = -1;
	float mStoredSwapTimeRemaining = -1;

	// Rates.

	UPROPERTY(SaveGame)
	float mTimeSinceLastLoadTransferUpdate = 0;
	UPROPERTY(SaveGame)
	float mTimeSinceLastUnloadTransferUpdate = 0;
	UPROPERTY(SaveGame)
	float mSmoothedLoadRate = 0;
	UPROPERTY(SaveGame)
	float mSmoothedUnloadRate = 0;
	UPROPERTY()
	float mReplicatedOutflowRate = 0;
	UPROPERTY()
	float mReplicatedInflowRate = 0;
	int32 mPipeOutflowThisTick = 0;
	int32 mPipeInflowThisTick = 0;

	// Clients.

	/** The end was shown already, before they hear that nobody is docked any more. */
	bool mRanCompleteBeforeNone = false;
	TWeakObjectPtr<AQPFreightWagon> mLastDockedFreight;
};
