#pragma once

#include "Common/QPSaveInterface.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "Internationalization/Text.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Railways/TrainAtcData.h"
#include "Railways/TrainSimulationData.h"
#include "Templates/SubclassOf.h"
#include "QPTrain.generated.h"

class AQPBuildableRailroadStation;
class AQPLocomotive;
class AQPRailroadTimeTable;
class AQPRailroadVehicle;
class AQPTrainReplicationActor;
class FChangedTrackEnds;
class UMaterialInstance;
class UQPTrainSoundComponent;
class UTexture2D;
struct FTrainDockingRuleSet;

UENUM(BlueprintType)
enum class ETrainStatus : uint8
{
	TS_Parked,
	TS_ManualDriving,
	TS_SelfDriving,
	TS_Derailed
};

UENUM(BlueprintType)
enum class ETrainDockingState : uint8
{
	TDS_None,
	TDS_ReadyToDock,
	TDS_Docked
};

UENUM(BlueprintType)
enum class ESelfDrivingLocomotiveState : uint8
{
	SDLS_Idle,
	SDLS_FollowPath,
	SDLS_Docking,
	SDLS_DockingCompleted
};

/** Reason why a self-driving train cannot continue. */
UENUM(BlueprintType)
enum class ESelfDrivingLocomotiveError : uint8
{
	SDLE_NoError,
	SDLE_NoPower,
	SDLE_NoTimeTable,
	SDLE_InvalidNextStop,
	SDLE_InvalidLocomotivePlacement,
	SDLE_NoPath,
	SDLE_StationUnreachable,
	/** A path exists, but only against the direction of signals. */
	SDLE_StationUnreachableWithSignals,
	SDLE_LongWaitAtSignal
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainSelfDrivingChanged, bool, isEnabled);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainDockingStateChanged, ETrainDockingState, state);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainSelfDrivingErrorChanged, ESelfDrivingLocomotiveError, error);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainStatusChanged, ETrainStatus, status);

/** Vehicles of a train, and values that are calculated from them, such as length and mass. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrainConsist
{
	GENERATED_BODY()

	/** Vehicles of the train, from the first to the last. */
	UPROPERTY(BlueprintReadOnly)
	TArray<TObjectPtr<AQPRailroadVehicle>> Vehicles;
	UPROPERTY(BlueprintReadOnly)
	float Length = 0;
	UPROPERTY(BlueprintReadOnly)
	float Mass = 0;
	UPROPERTY(BlueprintReadOnly)
	float MaxSpeed = 0;
	float MaxTractiveEffort = 0;
	float MaxAirBrakingEffort = 0;
	float MaxDynamicBrakingEffort = 0;
	float MaxAirBrakeDeceleration = 0;
	/** Braking distance from full speed with air brakes, in cm. */
	float MaxSpeedBrakeDistance = 0;
};

/** Speed, traction, air brakes and dynamic brakes, one byte each. Precise enough for effects and sounds on clients. */
USTRUCT()
struct VARNHOLT_API FClientTrainData
{
	GENERATED_BODY()

	UPROPERTY()
	uint32 PackedData = 0;
};

USTRUCT()
struct VARNHOLT_API FTrainSelfDrivingData
{
	GENERATED_BODY()

	ESelfDrivingLocomotiveState State = ESelfDrivingLocomotiveState::SDLS_Idle;
	/** World time of the last path search, in seconds. 0 before the first search. */
	double LastPathFindTime = 0;
	/** 1 while the train accelerates, -1 while it brakes. Keeps its value while the speed is close to the target speed. */
	int8 SpeedAdjustment = 0;
	float TimeWaitingAtSignal = 0;
};

/**
 * A row of coupled vehicles that moves as one. A player drives it, or it follows its time table.
 *
 * The server simulates the train. An AQPTrainReplicationActor replicates it to clients nearby.
 */
UCLASS()
class VARNHOLT_API AQPTrain : public AActor,
							  public IQPSaveInterface,
							  public IQPSignificanceInterface,
							  public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	AQPTrain();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	/** Updates the replicated data a few times per second. The railroad subsystem moves the train. */
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return false; }

	// Vehicles (QPTrain.cpp)

	/** Called by the railroad subsystem with the vehicles at the two ends of the train. */
	void Initialize(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle);
	/** Called when the train was initialized, and when one of its vehicles has begun play. */
	void OnVehiclesChanged();
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetFirstVehicle() const { return FirstVehicle; }
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetLastVehicle() const { return LastVehicle; }
	const FTrainConsist& GetConsist() const { return mConsistData; }
	AQPTrainReplicationActor* GetReplicationActor() const { return mTrainReplicationActor; }
	/** Called when the payload of a vehicle has changed. */
	void RecalculateConsistPayloadData();

	// Name, status and time table

	UFUNCTION(BlueprintPure)
	FText GetTrainName() const { return mTrainName; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetTrainName(const FText& name);
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	void SetTrackGraphID(int32 id) { mTrackGraphID = id; }
	UFUNCTION(BlueprintPure)
	ETrainStatus GetTrainStatus() const { return mTrainStatus; }
	UFUNCTION(BlueprintPure)
	AQPRailroadTimeTable* GetTimeTable() const { return TimeTable; }
	UFUNCTION(BlueprintPure)
	bool HasTimeTable() const;
	/** Creates a time table if there is none. Server only. */
	UFUNCTION(BlueprintCallable)
	AQPRailroadTimeTable* NewTimeTable();

	// Collisions (QPTrain.cpp), server only

	UFUNCTION(BlueprintPure)
	bool IsDerailed() const { return mIsDerailed; }
	/** True after a collision with another train, until both derail. They derail when the world around them is loaded. */
	bool HasPendingCollision() const { return mHasPendingCollision; }
	void SetPendingCollision();
	void ClearPendingCollision();
	void OnCollided(AQPRailroadVehicle* ourVehicle, float ourVelocity, AQPRailroadVehicle* otherVehicle, float otherVelocity,
		bool shouldDerail);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_OnDerail(float velocity);
	UFUNCTION(BlueprintCallable)
	void Rerail();

	// Driving

	/** Locomotive whose controls the other locomotives copy. May be null. */
	UFUNCTION(BlueprintPure)
	AQPLocomotive* GetMultipleUnitMaster() const { return mMultipleUnitMaster; }
	bool CanSetMultipleUnitMaster(const AQPLocomotive* locomotive) const { return !mMultipleUnitMaster; }
	/** Sets the master, or removes it if `locomotive` is null. Without `force`, returns false if the train already has a master. */
	bool SetMultipleUnitMaster(AQPLocomotive* locomotive, bool force);
	/**
	 * Chooses the master. Call this after changes of drivers, vehicles or the tracks below the train. Server only.
	 *
	 * @param taken   locomotive in which a driver has just sat down
	 */
	void ChooseMaster(AQPLocomotive* taken = nullptr);
	UFUNCTION(BlueprintPure)
	bool IsPlayerDriven() const;
	/** True while the controls of drivers have no effect. */
	UFUNCTION(BlueprintPure)
	bool IsInputDisabled() const { return mIsSelfDrivingEnabled || IsDocked() || mIsDerailed; }
	UFUNCTION(BlueprintPure)
	bool IsSelfDrivingEnabled() const { return mIsSelfDrivingEnabled; }
	UFUNCTION(BlueprintCallable)
	void SetSelfDrivingEnabled(bool isEnabled);
	UFUNCTION(BlueprintPure)
	ESelfDrivingLocomotiveError GetSelfDrivingError() const { return mSelfDrivingError; }
	void ReportSelfDrivingError(ESelfDrivingLocomotiveError error);
	void ClearSelfDrivingError() { ReportSelfDrivingError(ESelfDrivingLocomotiveError::SDLE_NoError); }
	const FTrainAtcData& GetAtcData() const { return mAtcData; }
	FTrainAtcData& GetMutableAtcData() { return mAtcData; }
	const FTrainSimulationData& GetSimulationData() const { return mSimulationData; }
	const FTrainSelfDrivingData& GetSelfDrivingData() const { return mSelfDrivingData; }

	// Called by the railroad subsystem each frame (QPTrainDriving.cpp, QPTrainSelfDriving.cpp), server only

	/** Calculates the allowed speed. The train must have a master, which is the locomotive that controls the others. */
	void TickAtc(float dt);
	/**
	 * Finds signals, switches and stations ahead of the train. If the train has left its path, clears the path and returns false.
	 *
	 * @param changedEnds   connections that have changed since the last call. Null if none has changed
	 */
	bool LookAhead(const FChangedTrackEnds* changedEnds = nullptr);
	void TickPlayerDriving(float dt);
	void TickSelfDriving(float dt);
	/** Decelerations are positive, in cm/s². */
	static float CalcBrakeDistance(float speed, float targetSpeed, float deceleration);
	static float CalcTargetAcceleration(float speed, float targetSpeed, float distance);
	static float CalcTargetDeceleration(float speed, float targetSpeed, float distance);
	static float CalcTargetSpeed(float speed, float acceleration, float distance);

	// Stations (QPTrainDocking.cpp). The train docks by itself, and the station releases it

	UFUNCTION(BlueprintPure)
	ETrainDockingState GetDockingState() const { return mDockingState; }
	UFUNCTION(BlueprintPure)
	bool IsDocked() const { return mDockingState == ETrainDockingState::TDS_Docked; }
	/** Station where the train is docked, or null. */
	AQPBuildableRailroadStation* GetDockedAtStation() const { return mDockedAtStation; }
	UFUNCTION(BlueprintCallable)
	void Dock();
	void OnDocked(AQPBuildableRailroadStation* station);
	void OnDockingComplete();
	UFUNCTION(BlueprintCallable)
	void CancelDockingSequence();
	UFUNCTION(BlueprintPure)
	bool IsDockingCancelRequested() const;
	/** Returns the docking rules of the station where the train is docked. The time table already points to the next stop. */
	void GetDockingRuleSetForCurrentStop(FTrainDockingRuleSet& out_ruleSet) const;
	/** For testing: moves the train to the station. */
	void Cheat_Teleport(AQPBuildableRailroadStation* station);

	// Map and compass

	bool AddAsRepresentation() override;
	/** Updates the marker on this computer only. */
	bool UpdateRepresentation_Local();
	FVector GetRealActorLocation() override;
	FRotator GetRealActorRotation() override;
	UTexture2D* GetActorRepresentationTexture() override { return GetActorRepresentationTextureInternal(); }
	UMaterialInterface* GetActorRepresentationCompassMaterial() override;
	FText GetActorRepresentationText() override { return mTrainName; }
	void SetActorRepresentationText(const FText& newText) override { SetTrainName(newText); }
	FLinearColor GetActorRepresentationColor() override { return GetActorRepresentationColorInternal(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Train; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }

	// Significance

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	const FVector& GetSignificanceLocation() const { return mSignificanceLocation; }
	float GetSignificanceRadius() const { return mSignificanceRadius; }
	bool IsSignificant() const { return mIsSignificant; }
	/** Returns the speed in cm/s, then traction and brakes from 0 to 1. Rounded, because each is replicated as one byte. */
	void GetTelemetry(float& out_speed, float& out_traction, float& out_airBraking, float& out_dynamicBraking) const;

	UPROPERTY(BlueprintAssignable)
	FOnTrainSelfDrivingChanged mOnSelfDrivingChanged;
	UPROPERTY(BlueprintAssignable)
	FOnTrainDockingStateChanged mOnDockingStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnTrainSelfDrivingErrorChanged mOnSelfDrivingErrorChanged;
	UPROPERTY(BlueprintAssignable)
	FOnTrainStatusChanged mOnTrainStatusChanged;

protected:
	friend class AQPRailroadSubsystem;

	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetActorRepresentationColorInternal() const;
	UFUNCTION(BlueprintImplementableEvent)
	UTexture2D* GetActorRepresentationTextureInternal() const;

	UFUNCTION()
	void OnRep_MultipleUnitMaster() { UpdateRepresentation_Local(); }
	UFUNCTION()
	void OnRep_TrainStatus() { mOnTrainStatusChanged.Broadcast(mTrainStatus); }
	UFUNCTION()
	void OnRep_IsSelfDrivingEnabled();
	UFUNCTION()
	void OnRep_SelfDrivingError();
	UFUNCTION()
	void OnRep_DockingState() { mOnDockingStateChanged.Broadcast(mDockingState); }
	UFUNCTION()
	void OnRep_TrainReplicationActor();

	/** RebuildConsist_Server and RebuildConsist_Client update mConsistData after vehicles were added to the train or removed from it. */
	void RebuildConsist_Server();
	void RebuildConsist_Client();
	void RecalculateConsistData();
	void UpdateTrainStatus();
	/** Shows holograms where players can put derailed vehicles back, once all vehicles are out of the way. */
	void ShowDerailHolograms();
	/** Updates the headlights of all locomotives. */
	void OnMultipleUnitMasterChanged();
	template <typename Function>
	void ForEachLocomotive(const Function& function) const;

	void SetDockingState(ETrainDockingState state);
	void UpdateReadyToDock();

	void GotoSelfDrivingState(ESelfDrivingLocomotiveState state);
	ESelfDrivingLocomotiveError TickSelfDriving_Idle();
	ESelfDrivingLocomotiveError TickSelfDriving_FollowPath();
	/**
	 * Finds the shortest path from either end of the train. The locomotive where the path begins becomes the master. Returns false without
	 * a path.
	 */
	bool FindPath(AQPBuildableRailroadStation* station, bool retryIgnoringSignals);
	/** Replaces the path of a moving train beyond its braking distance. Returns false if there is no new path. */
	bool FindDetour(AQPBuildableRailroadStation* station);
	/** Returns true if the train may search a path now. Limited, because searches take long. */
	bool IsTimeToSearch();
	/** Station that the train is heading to, or null. */
	AQPBuildableRailroadStation* GetNextStation() const;
	void SetSwitchAhead();
	void ChooseSpeed();

	UPROPERTY(Transient)
	FTrainConsist mConsistData;
	UPROPERTY(Transient)
	FTrainAtcData mAtcData;
	UPROPERTY(SaveGame)
	FTrainSimulationData mSimulationData;
	UPROPERTY(Transient)
	FTrainSelfDrivingData mSelfDrivingData;
	UPROPERTY(Replicated)
	FClientTrainData mClientTrainData;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	FText mTrainName;
	UPROPERTY(Replicated)
	int32 mTrackGraphID = INDEX_NONE;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPRailroadVehicle> LastVehicle;
	UPROPERTY(ReplicatedUsing = OnRep_MultipleUnitMaster)
	TObjectPtr<AQPLocomotive> mMultipleUnitMaster;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TObjectPtr<AQPRailroadTimeTable> TimeTable;
	UPROPERTY(EditInstanceOnly, ReplicatedUsing = OnRep_TrainStatus)
	ETrainStatus mTrainStatus = ETrainStatus::TS_Parked;
	UPROPERTY(EditInstanceOnly, SaveGame, ReplicatedUsing = OnRep_IsSelfDrivingEnabled)
	bool mIsSelfDrivingEnabled = false;
	UPROPERTY(EditInstanceOnly, ReplicatedUsing = OnRep_SelfDrivingError)
	ESelfDrivingLocomotiveError mSelfDrivingError = ESelfDrivingLocomotiveError::SDLE_NoError;
	/** Time in seconds after which waiting at a signal is reported as SDLE_LongWaitAtSignal. */
	UPROPERTY(EditDefaultsOnly)
	float mLongWaitAtSignalThreshold = 300;
	UPROPERTY(EditInstanceOnly, ReplicatedUsing = OnRep_DockingState)
	ETrainDockingState mDockingState = ETrainDockingState::TDS_None;
	UPROPERTY(EditInstanceOnly, Replicated)
	TObjectPtr<AQPBuildableRailroadStation> mDockedAtStation;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	bool mIsDerailed = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInstance> mCompassMaterialInstance;
	bool mHasPendingCollision = false;
	UPROPERTY(ReplicatedUsing = OnRep_TrainReplicationActor)
	TObjectPtr<AQPTrainReplicationActor> mTrainReplicationActor;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPTrainSoundComponent> mSoundComponentClass;
	/** Component that is registered only while a player is near the train. */
	UPROPERTY()
	TObjectPtr<UQPTrainSoundComponent> mSoundComponent;
	bool mIsSignificant = false;
	FVector mSignificanceLocation = FVector::ZeroVector;
	float mSignificanceRadius = 0;
	float mSignificanceRange = 44000;
};
