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

/** Shows whether a vehicle that a player has parked at a station can be loaded or unloaded there. */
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
	/** The vehicle was far enough from the start of the route. Returning there completes the recording. */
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
 * Trucks and other wheeled vehicles, with a fuel tank, a cargo inventory and a recorded route.
 *
 * Near players, physics on the driver's computer determine the location, or on the server if no player drives. Far from players, the
 * location on the route is calculated from the time. AQPWheeledVehicleInfo holds the data that clients need at any distance.
 */
UCLASS()
class VARNHOLT_API AQPWheeledVehicle : public AQPVehicle
{
	GENERATED_BODY()
public:
	// Lifecycle (QPWheeledVehicle.cpp)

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
	/** The debug category "SelfDriving" shows why the vehicle stands still. */
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UFUNCTION(BlueprintPure)
	AQPWheeledVehicleInfo* GetInfo() const { return mInfo; }
	UFUNCTION(BlueprintPure)
	UQPWheeledVehicleMovementComponent* GetVehicleMovementComponent() const { return mVehicleMovement; }
	UBoxComponent* GetFoliageCollideBox() const { return mFoliageCollideBox; }
	/** True if the vehicle has physics and this computer determines its location. Other computers follow the replicated location. */
	bool IsMovedHere() const;
	/** In cm/s. Negative when driving backwards. */
	UFUNCTION(BlueprintPure)
	float GetForwardSpeed() const;
	/** Updated each frame. */
	UFUNCTION(BlueprintPure)
	int32 GetSpeedInKMH() const { return mSpeedInKMH; }
	/** In km/h; -1 for none. Used only by Blueprints: the native code does not limit the speed. */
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

	// Driving (QPWheeledVehicleInput.cpp)

	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	/** `throttle` and `brake` range from 0 to 1. Without fuel, the throttle has no effect. */
	void MoveForward(float throttle, float brake);
	/** Steering from -1 (left) to 1 (right). */
	void MoveRight(float steering);
	/** Releases all controls and applies the brakes. */
	void StopVehicle();
	/** Puts the vehicle back on its wheels. */
	UFUNCTION(BlueprintCallable)
	void TurnOverVehicle();
	UFUNCTION(BlueprintPure)
	bool IsHonking() const { return mVehicleHonkOn; }
	UFUNCTION(BlueprintPure)
	bool IsEngineOn() const { return mIsEngineOn; }

	// Fuel tank (QPWheeledVehicleFuel.cpp). Energies are in MJ.

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	UFUNCTION(BlueprintPure)
	bool HasFuel() const;
	/** Energy consumption at full throttle, in MJ per second. */
	UFUNCTION(BlueprintPure)
	float GetFuelConsumption() const { return mFuelConsumption; }
	/** Current consumption as a fraction of the consumption at full throttle, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetFuelBurnRatio() const;
	UFUNCTION(BlueprintPure)
	bool HasFullTank() const;
	UFUNCTION(BlueprintPure)
	bool HasFuelForRoundtrip() const;
	UFUNCTION(BlueprintPure)
	float GetTotalFuelEnergy() const;
	UFUNCTION(BlueprintPure)
	float GetMaxFuelEnergy() const;
	static float GetMaxFuelEnergy(TSubclassOf<UQPItemDescriptor> fuel);
	/** Returns the energy that is missing for one more lap. */
	UFUNCTION(BlueprintPure)
	float CalculateFuelNeed() const;
	/** Returns true if a full tank of this fuel lasts for one lap. */
	UFUNCTION(BlueprintPure)
	bool IsSufficientFuelType(TSubclassOf<UQPItemDescriptor> fuel) const;
	UFUNCTION(BlueprintPure)
	bool IsValidFuel(TSubclassOf<UQPItemDescriptor> fuel) const;
	/** True while the fuel consumption is calculated from the time on the route, not from the throttle. */
	bool HasAutomatedFuelConsumption() const { return mHasAutomatedFuelConsumption; }
	/** Starts to calculate the fuel consumption from the time on the route. `timeOnPath` is the current lap time, in seconds. */
	void StartAutomatedFuelConsumption(float timeOnPath);
	void ShiftAutomatedFuelConsumption(float seconds) { mAutomatedFuelConsumptionStart += seconds; }

	// Cargo and docking (QPWheeledVehicleCargo.cpp)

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
	/** Station that refuels the vehicle while a player has parked it in the docking area. Server only. */
	UFUNCTION(BlueprintPure)
	AQPBuildableDockingStation* GetRefuelingStation() const { return mRefuelingStation; }
	/** Sets the station in whose docking area a player has parked the vehicle. Null for none. */
	void SetRefuelingStation(AQPBuildableDockingStation* station);
	UFUNCTION(BlueprintPure)
	EManualDockingState GetManualDockingState() const { return mManualDockingState; }
	/** Docks at the refueling station, which then also loads or unloads the vehicle. */
	UFUNCTION(BlueprintCallable)
	void DockToRefuelingStation() { Server_DockToRefuelingStation(); }
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_DockToRefuelingStation();
	/** Seconds since the vehicle docked, or since the station regained power after a power failure. */
	double GetTimeAtDock() const;
	void RestartTimeAtDock();
	/** True if fuel was added to the tank since the vehicle docked. */
	bool WasFuelAdded() const { return mWasFuelAdded; }
	/** Returns the current animation and its elapsed seconds. TS_None once the animation is over. */
	UFUNCTION(BlueprintPure)
	ETransferAnimationState GetTransferAnimationState(float animationLength, float& out_animationTime) const;
	/** Drops the cargo and the fuel items. */
	UFUNCTION(BlueprintNativeEvent)
	void CreateInventoryItemDrops();
	virtual void CreateInventoryItemDrops_Implementation();

	// Only called by Blueprints

	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	UStaticMeshComponent* FindAttachedStaticMesh();
	virtual UStaticMeshComponent* FindAttachedStaticMesh_Implementation() { return nullptr; }
	/** Always 0. Exists for scripts that call it. */
	UFUNCTION(BlueprintPure)
	float ImpactForceForCollisionSFX(
		UPrimitiveComponent* hitComponent, AActor* otherActor, UPrimitiveComponent* otherComponent) const
	{
		return 0.f;
	}

	// Simulation mode, in which the vehicle moves without physics (QPWheeledVehicleModes.cpp)

	void SetSimulated(bool isSimulated) override;
	void SetClosestPlayerDistanceSq(float distanceSq);
	/** Called when the vehicle is stuck. It then drives through obstacles until the way is free. Server only. */
	void StartGhosting();
	/** Moves the actor to the simulated location. */
	void SyncWithSimulation();
	/** Returns an actor that would overlap the vehicle at `transform`, or null. */
	AActor* IsOverlappingOther(const FTransform& transform) const;
	/** Returns a solid actor that overlaps a box, or null. `middle` is the box center in the space of `transform`. */
	AActor* FindSolid(const FTransform& transform, const FVector& middle, const FVector& extent) const;
	/** Returns false if the vehicle would fall down at `transform`. */
	bool IsAboveSolidGround(const FTransform& transform) const;
	/** World time of the next check whether the vehicle has fallen through the ground, in seconds. */
	double mNextRescueTime = 0;
	void OnSimulationTargetReached(AQPTargetPoint* target);

	// Routes (QPWheeledVehicleRoutes.cpp)

	/** Returns the route, or null if there is none. With createIfNeeded, the server creates a missing route. */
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
	/** Appends the saved routes whose names contain all words of textFilter. */
	UFUNCTION(BlueprintCallable)
	void FindSavedPaths(
		const FString& textFilter, bool filterOnVehicleType, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const;
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void PickNextTarget();
	/** Seconds that the vehicle may be late at its next target before it starts to drive through obstacles. */
	float GetGhostingTimeout() const { return mGhostingTimeout; }
	/** Seconds that the vehicle still has to wait at the current target of its route. */
	float GetTargetWaitTime() const { return mTargetWaitTime; }
	void SetTargetWaitTime(float seconds) { mTargetWaitTime = seconds; }
	bool IsWaitingAtTarget() const { return mTargetWaitTime > 0.f; }

	// Requests that the driver sends to the server

	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleRecording();
	/** Removes the vehicle's route, whether it is finished or still being recorded. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ClearRecordedPath();
	/** With autopilot, the vehicle starts to drive itself when the driver gets out. */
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
	/** Called on the driver's computer. Nothing is recorded while the recorder menu is open. */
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
	/** The argument is true if the recording was completed, and false if it was aborted. */
	UPROPERTY(BlueprintAssignable)
	FVehicleSwitchEvent OnStopRecordingDelegate;

protected:
	void OnIsSimulatedChanged() override;
	void OnCustomizationDataApplied(const FFactoryCustomizationData& customizationData) override;
	void SubmergedInWaterUpdated(bool isSubmerged) override;
	void Died(AActor* thisActor) override;
	void LeavesVehicle() override;
	void AddInputBindings(UInputComponent* inputComponent) override;
	/** Breaks plants and destructible actors in front of the vehicle, and runs over characters (QPWheeledVehicleCollisions.cpp). */
	virtual void TickPendingVehicleCollisions(float deltaSeconds);

	// Events for Blueprints

	/** Only the Blueprint changes this value, for example when the server calls CloseVehicleTrunk. */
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
	/** Box that is swept for plants, destructible actors and characters in front of the vehicle. */
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UBoxComponent> mFoliageCollideBox;
	/** Null unless the Blueprint adds one. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPWorkBench> mWorkBench;

	/** Angular damping in the air. */
	UPROPERTY(EditDefaultsOnly)
	float mAirDampingStrength = 2.5f;
	/** Lights of the Blueprint whose names contain "Head" or "Tail". */
	UPROPERTY(Transient, BlueprintReadOnly)
	TArray<TObjectPtr<ULightComponent>> mVehicleHeadlights;
	UPROPERTY(Transient, BlueprintReadOnly)
	TArray<TObjectPtr<ULightComponent>> mVehicleTailLights;
	UPROPERTY(EditDefaultsOnly)
	FRotator mDefaultLockedSprintArmRotation = FRotator::ZeroRotator;
	/** Tag of the event that is sent when a player gets in. */
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mEnteredVehicleTag;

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

	/** Class of the points that are placed while recording. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPTargetPoint> mTargetPointClass;
	UPROPERTY(EditDefaultsOnly)
	float mGhostingTimeout = 20.f;
	/** Maximum distance between the vehicle and its calculated location on the route, in cm. Beyond it, the calculation waits. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxDistanceToSimulation = 500.f;

private:
	void EnsureInfoCreated();
	/** Converts the route from a save of an older version, in which the vehicle has no AQPWheeledVehicleInfo. */
	void TakeOldRoute();
	void EnterBySelf();
	void TickPhysical(float deltaSeconds);
	void UpdateVehicleStatus();
	void UpdateEngine();
	/** Returns true if the vehicle has almost stopped, the handbrake is on and the throttle is released. */
	bool ShouldStopVehicle() const;
	void PauseRouteWhenLate(float deltaSeconds) const;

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
	/** Restarts the automated fuel consumption if fuel was added since the vehicle docked. */
	void RestartFuelCounter();

	void Break(AActor& actor, const FVector& velocity);
	void CrushPlants(const TArray<FHitResult>& hits);

	// Movement replication (QPWheeledVehicleReplication.cpp)
	void SmoothMovementReplication(float deltaSeconds);
	void PublishMovement();
	void FollowMovement(float deltaSeconds);
	void JumpToAuthoritativePlace();

	void CalculateManualDockingState();

	void TryLeaveSimulatedMode();
	void TickSimulated(float deltaSeconds);
	void TickHandOver();
	void UpdateVehicleMeshVisibility(bool isVisible);
	/** Makes the vehicle and its route tick less often while all players are far away. */
	void UpdateTickIntervals();

	void StartRecording();
	/** Called when the vehicle has returned to the start of the recorded route. */
	void CompleteRecording();
	void AbortRecording();
	void TickRecording(float deltaSeconds);
	void PlaceTargetPoint();
	/** Current speed, as reported by the driver's computer. Also positive when driving backwards. */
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
	/** True after the local player has got out, until the server has removed the driver from the seat. */
	bool mIsDriverLeaving = false;
	bool mIsCameraLocked = false;

	// Remaining energy of the current fuel item, and consumed energy

	UPROPERTY(SaveGame, Replicated)
	float mCurrentFuelAmount = 0.f;
	/** Energy consumed since the recording of the route began. Only used while a route is being recorded. */
	UPROPERTY(SaveGame)
	float mFuelConsumedWhileRecording = 0.f;
	UPROPERTY(SaveGame)
	bool mHasAutomatedFuelConsumption = false;
	/** Time on the route at which the automated fuel consumption began, in seconds. */
	UPROPERTY(SaveGame)
	float mAutomatedFuelConsumptionStart = 0.f;
	/** Energy consumed since mAutomatedFuelConsumptionStart, in MJ. */
	UPROPERTY(SaveGame)
	float mActualAutomatedFuelConsumptionSinceStart = 0.f;
	/** Reset by RestartFuelCounter. */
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

	/**
	 * Real time, in seconds, at which the vehicle was last within 2 m of its replicated location. It jumps there if this is over a second
	 * ago.
	 */
	double mLastInToleranceTime = 0;
	/** On clients, true once the vehicle has been moved from its initial location to the authoritative one. */
	bool mHasJumpedToPlace = false;
	/**
	 * Server only. World time at which the driver's computer last reported a movement. The time since then limits the next movement. Set to
	 * the future after a movement that was too fast.
	 */
	double mLastHeardTime = 0;

	/** Set by the vehicle subsystem. Until then, all players count as far away. */
	float mClosestPlayerDistanceSq = TNumericLimits<float>::Max();
	/** Number of frames left in which the vehicle is accelerated to the speed that it had before its physics were switched on. */
	int32 mHandOverImpulseTicks = 0;
	bool mMayLeaveGhosting = false;
	/** Actor that overlaps the vehicle, and thereby prevents its physics from being switched on. Null if there is none. */
	TWeakObjectPtr<AActor> mBlockingActor;
	/**
	 * Actors that the vehicle has broken and still touches. Clients keep them until the server destroys them, but play their effects only
	 * once.
	 */
	TArray<TWeakObjectPtr<AActor>> mBrokenActors;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TargetList)
	TObjectPtr<AQPDrivingTargetList> mTargetList;
	/** Route and target in saves of older versions: see TakeOldRoute. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPTargetPointLinkedList> mTargetNodeLinkedList;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mCurrentTarget;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RecordingStatus)
	ERecordingStatus mRecordingStatus = ERecordingStatus::RS_NoRecording;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsAutopilotEnabled)
	bool mIsAutopilotEnabled = false;
	/** True after loading, until the vehicle subsystem is initialized and the vehicle can drive itself. */
	bool mPendingSelfDriverEntry = false;
	UPROPERTY(SaveGame)
	float mTargetWaitTime = 0.f;
	float mRecordingTimer = 0.f;
	/** Location of the vehicle when TickRecording last ran. Unset after loading. */
	TOptional<FVector> mLastRecordingPlace;
	bool mIsMenuOpen = false;
};
