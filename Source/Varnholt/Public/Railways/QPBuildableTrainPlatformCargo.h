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
 * Loads or unloads the wagon beside it. Platforms for items have belts, platforms for fluids have pipes. An animation moves a container,
 * then all items are transferred in one step. The train leaves when its docking rules are met at all platforms.
 *
 * While a wagon is served, belts and pipes stop, because only the game thread uses the inventory then.
 */
UCLASS()
class VARNHOLT_API AQPBuildableTrainPlatformCargo : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
public:
	AQPBuildableTrainPlatformCargo();

	// Lifecycle (QPBuildableTrainPlatformCargo.cpp)

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	EFreightCargoType GetFreightCargoType() const { return mFreightCargoType; }
	/** True if the platform loads wagons, false if it unloads them. */
	UFUNCTION(BlueprintPure)
	virtual bool GetIsInLoadMode() const { return mIsInLoadMode; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	virtual void SetIsInLoadMode(bool isInLoadMode) { mIsInLoadMode = isInLoadMode; }
	/** Connects the platform to its track's third rail. Without a track, tries again in the next frame. */
	UFUNCTION(BlueprintCallable)
	void UpdatePowerConnectionFromTrack();

	// Docking (QPBuildableTrainPlatformCargoDocking.cpp)

	void NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station) override;
	void CancelDockingSequence() override;
	UFUNCTION(BlueprintPure)
	virtual bool IsLoadUnloading() const { return mIsLoadUnloading; }
	/** IsFullLoad: the whole container moves to an empty wagon. IsFullUnload: it moves to the platform, which has room for everything. */
	bool IsFullLoad() const { return mIsFullLoad; }
	bool IsFullUnload() const { return mIsFullUnload; }
	AQPRailroadVehicle* GetDockedActor() const { return mDockedRailroadVehicle; }
	/** Distance between the train and its stopping place, along the platform, in cm. Server only. */
	float GetDockedVehicleOffset() const;
	/** Returns true while the platform loads or unloads a train. Its belts and pipes are stopped during this time. */
	bool ShouldLockIncomingOutgoing() const;

	// Transfer (QPBuildableTrainPlatformCargoTransfer.cpp)

	/** Average transfer rate to or from trains, in items or cubic meters per second. */
	UFUNCTION(BlueprintPure)
	float GetCurrentItemTransferRate() const;
	/** Flow rates of the platform's pipe connections, in cubic meters per second. */
	UFUNCTION(BlueprintPure)
	float GetInflowRate() const { return mReplicatedInflowRate; }
	UFUNCTION(BlueprintPure)
	float GetOutflowRate() const { return mReplicatedOutflowRate; }
	/** Broadcast after each transfer. Passes the rate as an integer, in items per second or, for fluids, in milliliters per second. */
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
	/** Number of columns and rows in which the platform's window shows the slots. */
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeX = 4;
	UPROPERTY(EditDefaultsOnly)
	int8 mStorageSizeY = 4;
	/** Duration of the animation, and the time after which the container moves between platform and wagon. In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeToCompleteLoad = 20;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToSwapLoadVisibility = 10;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToCompleteUnload = 20;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToSwapUnloadVisibility = 10;
	/** Interval in seconds at which a waiting platform checks whether the next transfer would fill or empty the wagon. */
	UPROPERTY(EditDefaultsOnly)
	float mWaitForConditionUpdatePeriod = 2.5f;

private:
	// Docking sequence, server only

	bool Dock(AQPRailroadVehicle* vehicle);
	void Undock();
	AQPFreightWagon* GetDockedWagon() const;
	/** Copies the docking rules from the station where the train is docked. */
	void EvaluateRuleSet();
	/** Returns false if nothing can be transferred, for example because the docked vehicle is a locomotive. */
	bool CanServeVehicle() const;
	bool CanCompleteDocking() const;
	/** Returns true if a train has to be full or empty, and the goods for that arrived only after the platform stopped waiting for them. */
	bool HasMissedGoods() const;
	void BeginTransfer();
	void WaitForTransferCondition();
	void ExecuteTransfer();
	void CompleteTransfer();
	void UpdateDockingSequenceAfter(float seconds);
	/** Like FTimerManager::SetTimer, but also calls the function if the time is 0. Content may set the times of a platform to 0. */
	void CallAfter(float seconds, FTimerHandle& timer, void (AQPBuildableTrainPlatformCargo::*function)());
	UFUNCTION()
	void OnCargoPowerStateChanged(bool hasPower);
	/** Pauses the animation of the container until power returns. */
	void PauseTravel();
	bool IsContainerTravelling() const;
	bool HasPowerForTransfer() const;

	// Items and fluids

	bool FilterResourceForms(TSubclassOf<UObject> itemClass, int32 slot) const;
	const TArray<TSubclassOf<UQPItemDescriptor>>& GetActiveFilter() const;
	bool PassesFilter(const FInventoryStack& stack) const;
	/** Returns the slots whose items pass the filter. */
	TArray<int32> FindStacksToMove(const UQPInventoryComponent* from) const;
	/** Both functions decide what can be transferred, and return false if nothing can be transferred. */
	bool UpdateLoadSettings();
	bool UpdateUnloadSettings();
	/** Updates mIsWagonFull, mIsWagonEmpty and the other members that describe the state of the wagon. */
	void EvaluateFreightInventoryStatus();
	void TransferInventory(UQPInventoryComponent* from, UQPInventoryComponent* to);
	int32 TransferItems(UQPInventoryComponent* from, UQPInventoryComponent* to);
	int32 TransferFluid(UQPInventoryComponent* from, UQPInventoryComponent* to);
	void UpdateItemTransferRate(int32 amount);
	UFUNCTION()
	void OnRep_SmoothedRate();

	// Visuals of the container (QPBuildableTrainPlatformCargoVisuals.cpp), on server and clients

	void SetPlatformCargoContainerVisible(bool isVisible);
	void ShowPlatformCargoContainer() { SetPlatformCargoContainerVisible(true); }
	void HidePlatformCargoContainer() { SetPlatformCargoContainerVisible(false); }
	void ShowContainerToLoad();
	/** Applies the colors of the wagon to the container. */
	void MatchVisualsOfCargoContainerToTrain();
	/** Called halfway through the container's animation. Hides the container at its old place and shows it at the new one. */
	void SwapCargoContainerVisibility();
	/** Called at the end of the container's animation. If the animation is short, the container has to change its place now. */
	void EndContainerVisuals();
	/** Shows the container of the wagon, or hides it if the wagon is empty. */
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

	// Current transfer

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
	/** True from the end of the container's animation until the contents are transferred. */
	UPROPERTY(SaveGame)
	bool mShouldExecuteLoadOrUnload = false;

	// Rules of the current docking

	UPROPERTY(Transient)
	FTrainDockingRuleSet mDockingRuleSet;
	float mCurrentDockForDuration = 0;
	/** True if the filter is set but contains no item. Nothing can be transferred then. */
	bool mIsBlockedByNoneFilter = false;
	/** True if the platform no longer waits for a full or empty wagon, because the docking time is almost over. */
	bool mSkipWaitForTransferCondition = false;

	// State of the wagon, updated by worker threads in each factory tick

	bool mHasAnyRelevantStacksToMove = false;
	bool mIsWagonFull = false;
	bool mIsWagonEmpty = false;
	/** True if the next transfer would fill the wagon when loading, or empty it when unloading. */
	bool mIsTransferConditionMet = false;

	FTimerHandle mDockingSequenceTimerHandle;
	FTimerHandle mSwapCargoVisibilityTimerHandle;
	/** Seconds that were left on the two timers when the power failed. -1 if a timer was not running. */
	float mStoredDockingTimeRemaining = -1;
	float mStoredSwapTimeRemaining = -1;

	// Calculation of the transfer rates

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

	// Clients only

	/** True if the client has shown the end of the docking at status Complete. Status None then does not show it again. */
	bool mRanCompleteBeforeNone = false;
	TWeakObjectPtr<AQPFreightWagon> mLastDockedFreight;
};
