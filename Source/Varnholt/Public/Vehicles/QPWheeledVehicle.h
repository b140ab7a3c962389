#pragma once

#include "GameplayTagContainer.h"
#include "Vehicles/QPVehicle.h"
#include "QPWheeledVehicle.generated.h"

class AQPDrivingTargetList;
class AQPSavedWheeledVehiclePath;
class AQPTargetPoint;
class UQPTargetPointLinkedList;
class AQPWheeledVehicleInfo;
class UBoxComponent;
class ULightComponent;
class UQPInventoryComponent;
class UQPWheeledVehicleMovementComponent;
class UQPWorkBench;

/** Whether a vehicle that a player drove into a station could load or unload there. */
UENUM(BlueprintType)
enum class EManualDockingState : uint8
{
	MDS_NoDocking = 0,
	MDS_CanLoad = 1,
	MDS_CanUnload = 2
};

UENUM(BlueprintType)
enum class ERecordingStatus : uint8
{
	RS_NoRecording = 0,
	RS_RecordingStarted = 1,
	/** The loop closes as soon as the vehicle comes back to its beginning. */
	RS_CompletionPossible = 2,
	RS_RecordingCompleted = 3,
	RS_RecordingAborted = 4
};

UENUM(BlueprintType)
enum class ETransferAnimationState : uint8
{
	TS_None = 0,
	TS_Loading = 1,
	TS_Unloading = 2
};

UENUM(BlueprintType)
enum class EVehicleStatus : uint8
{
	VS_Operational = 0,
	VS_OutOfFuel = 1,
	VS_Deadlocked = 2
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FVehicleEvent);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FVehicleSwitchEvent, bool, isOn);

/**
 * Trucks and whatever else runs on wheels, with a tank, a trunk and a route that it learns from its driver.
 *
 * Near players it has physics: the machine of whoever drives it says where it is, and the others follow. Far from them it follows its
 * route by the clock. What everybody knows about it, wherever they are, is its AQPWheeledVehicleInfo.
 */
UCLASS()
class VARNHOLT_API AQPWheeledVehicle : public AQPVehicle
{
	GENERATED_BODY()
public:
	// Life (QPWheeledVehicle.cpp).

	AQPWheeledVehicle();
	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void UpdatePlayerStatus() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	FVector GetVehicleRealActorLocation() const override;
	/** "SelfDriving": why it stands. */
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UFUNCTION(BlueprintPure)
	AQPWheeledVehicleInfo* GetInfo() const { return mInfo; }
	UFUNCTION(BlueprintPure)
	UQPWheeledVehicleMovementComponent* GetVehicleMovementComponent() const { return mVehicleMovement; }
	UBoxComponent* GetFoliageCollideBox() const { return mFoliageCollideBox; }
	/** With physics: this machine says where it is, and the others follow. */
	bool IsMovedHere() const;
	/** Centimetres a second, negative backwards. */
	UFUNCTION(BlueprintPure)
	float GetForwardSpeed() const;
	/** Whole kilometres an hour, as of this frame. */
	UFUNCTION(BlueprintPure)
	int32 GetSpeedInKMH() const { return mSpeedInKMH; }
	/** Kilometres an hour; -1 for none. For the content alone: nothing here slows the vehicle down. */
	UFUNCTION(BlueprintPure)
	int32 GetSpeedLimit() const { return mSpeedLimit; }
	UFUNCTION(BlueprintCallable)
	void SetSpeedLimit(int32 speedLimit) { mSpeedLimit = speedLimit; }
	UFUNCTION(BlueprintPure)
	FVector GetVelocityVector() const;
	UFUNCTION(BlueprintPure)
	static FText GetDefaultMapName(TSubclassOf<AQPWheeledVehicle> inClass);
	FLinearColor GetMapColor() const { return GetDefaultRepresentationColor(); }
	UTexture2D* GetMapTexture() const { return mActorRepresentationTexture; }
	UMaterialInterface* GetCompassMaterial() const { return mActorRepresentationCompassMaterial; }
	const FText& GetMapText() const { return mMapText; }

	bool DriverEnter(AQPCharacterPlayer* driver) override;
	bool DriverLeave(bool keepDriving = false) override;
	void Server_DriverLeave_Implementation() override;

	// Driving (QPWheeledVehicleInput.cpp).

	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	/** Both from 0 to 1. Without fuel there is no throttle. */
	void MoveForward(float throttle, float brake);
	/** From -1, left, to 1. */
	void MoveRight(float steering);
	/** Lets go of everything and holds the brakes. */
	void StopVehicle();
	/** Puts it back on its wheels. */
	UFUNCTION(BlueprintCallable)
	void TurnOverVehicle();
	UFUNCTION(BlueprintPure)
	bool IsHonking() const { return mVehicleHonkOn; }
	UFUNCTION(BlueprintPure)
	bool IsEngineOn() const { return mIsEngineOn; }

	// Tank (QPWheeledVehicleFuel.cpp). Energies are megajoules.

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	UFUNCTION(BlueprintPure)
	bool HasFuel() const;
	/** Full throttle takes so much in a second. */
	UFUNCTION(BlueprintPure)
	float GetFuelConsumption() const { return mFuelConsumption; }
	/** 0 to 1: how much of that it takes now. */
	UFUNCTION(BlueprintPure)
	float GetFuelBurnRatio() const;
	UFUNCTION(BlueprintPure)
	bool HasFullTank() const;
	/** For one more lap of its route. */
	UFUNCTION(BlueprintPure)
	bool HasFuelForRoundtrip() const;
	UFUNCTION(BlueprintPure)
	float GetTotalFuelEnergy() const;
	UFUNCTION(BlueprintPure)
	float GetMaxFuelEnergy() const;
	static float GetMaxFuelEnergy(TSubclassOf<UQPItemDescriptor> fuel);
	/** What is missing for one more lap. */
	UFUNCTION(BlueprintPure)
	float CalculateFuelNeed() const;
	/** Whether a full tank of it lasts for a lap. */
	UFUNCTION(BlueprintPure)
	bool IsSufficientFuelType(TSubclassOf<UQPItemDescriptor> fuel) const;
	UFUNCTION(BlueprintPure)
	bool IsValidFuel(TSubclassOf<UQPItemDescriptor> fuel) const;
	/** On its route it burns by the way, and not by the pedals. */
	bool HasAutomatedFuelConsumption() const { return mHasAutomatedFuelConsumption; }
	/** From that second of the lap on. */
	void StartAutomatedFuelConsumption(float timeOnPath);
	void ShiftAutomatedFuelConsumption(float seconds) { mAutomatedFuelConsumptionStart += seconds; }

	// Trunk and docks (QPWheeledVehicleCargo.cpp).

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetStorageInventory() const { return mStorageInventory; }
	void RegisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UnregisterInteractingPlayer_Implementation(AQPCharacterPlayer* player) override;
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	bool CanDock_Implementation(EDockStationType atStation) const override;
	UQPInventoryComponent* GetDockInventory_Implementation() const override { return mStorageInventory; }
	UQPInventoryComponent* GetDockFuelInventory_Implementation() const override { return mFuelInventory; }
	void WasDocked_Implementation(AQPBuildableDockingStation* atStation) override;
	void WasUndocked_Implementation() override;
	void OnBeginLoadVehicle_Implementation() override;
	void OnBeginUnloadVehicle_Implementation() override;
	void OnTransferComplete_Implementation() override;
	/** Where a player has parked it: that one fills its tank. Server. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDockingStation* GetRefuelingStation() const { return mRefuelingStation; }
	/** The station in whose docking area the vehicle stands; null for none. */
	void SetRefuelingStation(AQPBuildableDockingStation* station);
	UFUNCTION(BlueprintPure)
	EManualDockingState GetManualDockingState() const { return mManualDockingState; }
	/** Docks there, and is loaded or unloaded as well. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_DockToRefuelingStation();
	/** Seconds since it docked, or since the station has power again. */
	double GetTimeAtDock() const;
	void RestartTimeAtDock();
	/** The station has given it fuel. */
	bool WasFuelAdded() const { return mWasFuelAdded; }
	/** With the seconds since it began; none once the animation is over. */
	UFUNCTION(BlueprintPure)
	ETransferAnimationState GetTransferAnimationState(float animationLength, float& out_animationTime) const;
	/** Whatever lies in it falls out. */
	UFUNCTION(BlueprintNativeEvent)
	void CreateInventoryItemDrops();
	virtual void CreateInventoryItemDrops_Implementation();

	// With physics or without (QPWheeledVehicleModes.cpp).

	void SetSimulated(bool isSimulated) override;
	void SetClosestPlayerDistanceSq(float distanceSq);
	/** Server: it is stuck, and drives through whatever holds it up until the way is free. */
	void StartGhosting();
	/** Puts the actor where the route has it. */
	void SyncWithSimulation();
	/** What would be in its way there; null for nothing. */
	AActor* IsOverlappingOther(const FTransform& transform) const;
	/** The same for a box that belongs to it, and has its middle there. */
	AActor* FindSolid(const FTransform& transform, const FVector& middle, const FVector& extent) const;
	/** Or it would fall. */
	bool IsAboveSolidGround(const FTransform& transform) const;
	/** Seconds of the world: when the vehicle subsystem looks again whether it has fallen out of it. */
	double mNextRescueTime = 0;
	void OnSimulationTargetReached(AQPTargetPoint* target);

	// Routes (QPWheeledVehicleRoutes.cpp).

	/** Null without one, unless the server is told to begin one. */
	AQPDrivingTargetList* GetTargetList(bool createIfNeeded = false);
	UFUNCTION(BlueprintPure)
	AQPDrivingTargetList* FindTargetList() const { return mTargetList; }
	UFUNCTION(BlueprintPure)
	ERecordingStatus GetRecordingStatus() const { return mRecordingStatus; }
	UFUNCTION(BlueprintPure)
	bool IsRecording() const;
	UFUNCTION(BlueprintPure)
	bool IsAutopilotEnabled() const { return mIsAutopilotEnabled; }
	UFUNCTION(BlueprintPure)
	bool IsFollowingPath() const;
	UFUNCTION(BlueprintPure)
	bool GetPathVisibility() const;
	UFUNCTION(BlueprintPure)
	bool CanSavePath() const;
	UFUNCTION(BlueprintPure)
	bool CanLoadPath() const;
	/** Saved routes whose names have all these words. Appends. */
	UFUNCTION(BlueprintCallable)
	void FindSavedPaths(
		const FString& textFilter, bool filterOnVehicleType, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const;
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void PickNextTarget();
	/** Seconds that it may be late at a point before it drives through whatever holds it up. */
	float GetGhostingTimeout() const { return mGhostingTimeout; }
	/** Seconds that it still stands at a point. */
	float GetTargetWaitTime() const { return mTargetWaitTime; }
	void SetTargetWaitTime(float seconds) { mTargetWaitTime = seconds; }
	bool IsWaitingAtTarget() const { return mTargetWaitTime > 0.f; }

	// What its driver asks for.

	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleRecording();
	/** Also one that is finished. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ClearRecordedPath();
	/** It begins to drive when the driver gets out. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleAutoPilot();
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_TogglePathVisibility();
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_SavePath(const FString& pathName);
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_LoadPath(AQPDrivingTargetList* targetList);
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_UnsavePath(AQPSavedWheeledVehiclePath* savedPath);
	/** On the driver's machine: nothing is recorded while the recorder is open. */
	UFUNCTION(BlueprintCallable)
	void SetIsMenuOpen(bool isOpen);
	UFUNCTION(BlueprintPure)
	bool IsMenuOpen() const { return mIsMenuOpen; }

	UPROPERTY(BlueprintAssignable)
	FVehicleEvent TransferStatusChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FVehicleEvent ManualDockingStateChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FVehicleSwitchEvent mOnAutopilotEnabledChanged;
	UPROPERTY(BlueprintAssignable)
	FVehicleSwitchEvent mOnVehiclePathVisibilityChanged;
	UPROPERTY(BlueprintAssignable)
	FVehicleEvent OnStartRecordingDelegate;
	/** With whether the route is whole. */
	UPROPERTY(BlueprintAssignable)
	FVehicleSwitchEvent OnStopRecordingDelegate;

protected:
	void OnIsSimulatedChanged() override;
	void OnCustomizationDataApplied(const FFactoryCustomizationData& customizationData) override;
	void SubmergedInWaterUpdated(bool isSubmerged) override;
	void Died(AActor* thisActor) override;
	void LeavesVehicle() override;
	void AddInputBindings(UInputComponent* inputComponent) override;
	/** Flattens what is in front of it (QPWheeledVehicleCollisions.cpp). */
	virtual void TickPendingVehicleCollisions(float deltaSeconds);

	// For content.

	/** Set by whoever opens the lid, and cleared in CloseVehicleTrunk, which the server calls until then once nobody uses the trunk. */
	UPROPERTY(BlueprintReadWrite, Replicated)
	bool mIsTrunkOpen = false;
	UFUNCTION(BlueprintImplementableEvent)
	void OnOpenRecorderMenu();
	UFUNCTION(BlueprintNativeEvent)
	void OnHonkStatusChanged();
	virtual void OnHonkStatusChanged_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void OnVehicleLightStatusChanged();
	virtual void OnVehicleLightStatusChanged_Implementation();
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void Client_PlayFoliageDestroyedEffect(UParticleSystem* effect, UAkAudioEvent* audioEvent, FVector location);
	UFUNCTION(BlueprintImplementableEvent)
	void OpenVehicleTrunk(AQPCharacterPlayer* player);
	UFUNCTION(BlueprintImplementableEvent)
	void CloseVehicleTrunk();

	UFUNCTION(Server, Reliable)
	void Server_SetHonkStatus(bool isActive);
	UFUNCTION(Server, Reliable)
	void Server_SetVehicleLightsOn(bool isActive);
	UFUNCTION(Server, Reliable)
	void Server_SetIsMenuOpen(bool isOpen);
	UFUNCTION(Server, Unreliable)
	void ReplicateMovementClientToServer(FVector authoritativeLoc, FQuat authoritativeQuat, FVector authoritativeVelocity);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_OnVehicleEntered(AQPCharacterPlayer* driver);

	UFUNCTION()
	void OnRep_EngineAudioChanged();
	UFUNCTION()
	void OnRep_TransferStatusChanged();
	UFUNCTION()
	void OnRep_ManualDockingState() { ManualDockingStateChangedDelegate.Broadcast(); }
	UFUNCTION()
	void OnRepTrunkUser();
	UFUNCTION()
	void OnRep_Info() { OnIsSimulatedChanged(); }
	UFUNCTION()
	void OnRep_TargetList(AQPDrivingTargetList* previous);
	UFUNCTION()
	void OnRep_IsAutopilotEnabled() { mOnAutopilotEnabledChanged.Broadcast(mIsAutopilotEnabled); }
	UFUNCTION()
	void OnRep_RecordingStatus();
	UFUNCTION()
	void OnVehicleLanded();
	UFUNCTION()
	void OnFuelAdded(TSubclassOf<UQPItemDescriptor> itemClass, int32 numAdded, UQPInventoryComponent* sourceInventory);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPWheeledVehicleMovementComponent> mVehicleMovement;
	/** What it flattens, as far as it reaches in front of the vehicle. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mFoliageCollideBox;
	/** Null unless content adds one. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPWorkBench> mWorkBench;

	// Driving.

	/** How little it turns in the air. */
	UPROPERTY(EditDefaultsOnly)
	float mAirDampingStrength = 2.5f;
	/** Parts of the content that are lights: those called "Head…" and "Tail…". */
	UPROPERTY(Transient, BlueprintReadOnly)
	TArray<TObjectPtr<ULightComponent>> mVehicleHeadlights;
	UPROPERTY(Transient, BlueprintReadOnly)
	TArray<TObjectPtr<ULightComponent>> mVehicleTailLights;
	UPROPERTY(EditDefaultsOnly)
	FRotator mDefaultLockedSprintArmRotation = FRotator::ZeroRotator;
	/** Told to the game when a player gets in. */
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mEnteredVehicleTag;

	// Tank and trunk.

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mStorageInventory;
	UPROPERTY(EditDefaultsOnly)
	int32 mInventorySize = 0;
	UPROPERTY(EditDefaultsOnly)
	bool mNeedsFuelToDrive = true;
	UPROPERTY(EditDefaultsOnly)
	float mFuelConsumption = 1.f;

	// Routes.

	/** What it drops while it records. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPTargetPoint> mTargetPointClass;
	UPROPERTY(EditDefaultsOnly)
	float mGhostingTimeout = 20.f;
	/** Centimetres that it may stay behind the clock of its route before that waits. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxDistanceToSimulation = 500.f;

private:
	void EnsureInfoCreated();
	/** From a save in which it has no info yet. */
	void TakeOldRoute();
	void EnterBySelf();
	void TickPhysical(float deltaSeconds);
	void UpdateVehicleStatus();
	void UpdateEngine();
	/** Nobody steps on the pedals, and it stands nearly still. */
	bool ShouldStopVehicle() const;
	void PauseRouteWhenLate() const;

	void Input_ThrottleSteer(const FInputActionValue& actionValue);
	void Input_GamepadThrottle(const FInputActionValue& actionValue);
	void Input_GamepadBrake(const FInputActionValue& actionValue);
	void Input_GamepadSteer(const FInputActionValue& actionValue);
	void Input_LookAxis(const FInputActionValue& actionValue);
	void Input_Handbrake(const FInputActionValue& actionValue);
	void Input_Honk(const FInputActionValue& actionValue);
	void Input_ToggleCamera(const FInputActionValue& actionValue);
	void Input_ToggleLights(const FInputActionValue& actionValue);
	void Input_OpenRecorder(const FInputActionValue& actionValue);

	bool FilterFuelClasses(TSubclassOf<UObject> itemClass, int32 index) const;
	bool ShouldConsumeFuel() const;
	void BurnFuel(float deltaSeconds);
	float CalculateAutomatedFuelToConsume(float deltaSeconds);
	bool TakeNextFuelItem();
	/** Fresh fuel pays for the way from here on. */
	void RestartFuelCounter();

	void Break(AActor& actor, const FVector& velocity);
	void CrushPlants(const TArray<FHitResult>& hits);

	// Who says where it is (QPWheeledVehicleReplication.cpp).
	void SmoothMovementReplication(float deltaSeconds);
	void PublishMovement();
	void FollowMovement(float deltaSeconds);
	void JumpToAuthoritativePlace();

	void CalculateManualDockingState();

	void TryLeaveSimulatedMode();
	void TickSimulated(float deltaSeconds);
	void TickHandOver();
	void UpdateVehicleMeshVisibility(bool isVisible);
	/** Nobody needs to know where it is in each frame. */
	void UpdateTickIntervals();

	void StartRecording();
	/** The loop is closed. */
	void CompleteRecording();
	void AbortRecording();
	void TickRecording(float deltaSeconds);
	void PlaceTargetPoint();
	/** Of the vehicle as its driver has it, also backwards. */
	int32 GetDriverSpeedInKMH() const;
	void ClearTargetList();
	void SetTargetList(AQPDrivingTargetList* list);
	void SetRecordingStatus(ERecordingStatus status);
	void OnPathVisibilityChanged(bool isVisible) { mOnVehiclePathVisibilityChanged.Broadcast(isVisible); }

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Info)
	TObjectPtr<AQPWheeledVehicleInfo> mInfo;

	UPROPERTY(ReplicatedUsing = OnRep_EngineAudioChanged)
	bool mIsEngineOn = false;
	UPROPERTY(ReplicatedUsing = OnVehicleLightStatusChanged)
	bool mVehicleLightsOn = true;
	UPROPERTY(ReplicatedUsing = OnHonkStatusChanged)
	bool mVehicleHonkOn = false;
	int32 mSpeedInKMH = 0;
	UPROPERTY(SaveGame, Replicated)
	int32 mSpeedLimit = -1;
	/** The player at this machine has got out, and the server does not know it yet. */
	bool mIsDriverLeaving = false;
	bool mIsCameraLocked = false;

	// Energy of the fuel item that burns now, and burnt energy.

	UPROPERTY(SaveGame, Replicated)
	float mCurrentFuelAmount = 0.f;
	/** Since the last recording began. */
	UPROPERTY(SaveGame)
	float mFuelConsumedWhileRecording = 0.f;
	UPROPERTY(SaveGame)
	bool mHasAutomatedFuelConsumption = false;
	/** Since that second of the lap, it has burnt so much. */
	UPROPERTY(SaveGame)
	float mAutomatedFuelConsumptionStart = 0.f;
	UPROPERTY(SaveGame)
	float mActualAutomatedFuelConsumptionSinceStart = 0.f;
	/** Since it docked, or since that second. */
	UPROPERTY(SaveGame)
	bool mWasFuelAdded = false;

	UPROPERTY(ReplicatedUsing = OnRepTrunkUser)
	TObjectPtr<AQPCharacterPlayer> mTrunkUser;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TransferStatusChanged)
	bool mIsLoadingVehicle = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TransferStatusChanged)
	bool mIsUnloadingVehicle = false;
	UPROPERTY(Transient)
	TObjectPtr<AQPBuildableDockingStation> mRefuelingStation;
	UPROPERTY(ReplicatedUsing = OnRep_ManualDockingState)
	EManualDockingState mManualDockingState = EManualDockingState::MDS_NoDocking;
	double mDockedTime = 0;
	ETransferAnimationState mTransferAnimationState = ETransferAnimationState::TS_None;
	double mTransferStartTime = 0;

	// How far off this machine's copy is.
	double mLastInToleranceTime = 0;
	/** Client: it is no longer where the map has it. */
	bool mHasJumpedToPlace = false;
	/** Server: of the driver's machine, or when the driver got in. Ahead of the clock while the vehicle is farther than it could be. */
	double mLastHeardTime = 0;

	/** Until the vehicle subsystem has looked, nobody is near. */
	float mClosestPlayerDistanceSq = TNumericLimits<float>::Max();
	/** Frames in which it still gets the speed that it had on its route. */
	int32 mHandOverImpulseTicks = 0;
	bool mMayLeaveGhosting = false;
	/** What kept it from getting its physics back. */
	TWeakObjectPtr<AActor> mBlockingActor;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetList)
	TObjectPtr<AQPDrivingTargetList> mTargetList;
	/** Older saves have its route and its target here: see TakeOldRoute. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPTargetPointLinkedList> mTargetNodeLinkedList;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mCurrentTarget;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RecordingStatus)
	ERecordingStatus mRecordingStatus = ERecordingStatus::RS_NoRecording;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsAutopilotEnabled)
	bool mIsAutopilotEnabled = false;
	/** After loading: as soon as the routes stand. */
	bool mPendingSelfDriverEntry = false;
	UPROPERTY(SaveGame)
	float mTargetWaitTime = 0.f;
	float mRecordingTimer = 0.f;
	bool mIsMenuOpen = false;
};
