#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "Internationalization/Text.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Railways/TrainAtcData.h"
#include "Railways/TrainSimulationData.h"
#include "Saving/QPSaveInterface.h"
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

/** Why a train that drives itself does not get on. */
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
	/** There is a way, but signals only face the other way on it. */
	SDLE_StationUnreachableWithSignals,
	SDLE_LongWaitAtSignal
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainSelfDrivingChanged, bool, isEnabled);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainDockingStateChanged, ETrainDockingState, state);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainSelfDrivingErrorChanged, ESelfDrivingLocomotiveError, error);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnTrainStatusChanged, ETrainStatus, status);

/** The vehicles of a train, and what they are together. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FTrainConsist
{
	GENERATED_BODY()

	/** From the first to the last. */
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
	/** From full speed, with air brakes. */
	float MaxSpeedBrakeDistance = 0;
};

/** Speed, pull and brakes, a byte each: enough for what clients see and hear. */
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
	/** 0 before the first search. */
	float LastPathFindTime = 0;
	/** 1 while it gains speed, -1 while it brakes. */
	int8 SpeedAdjustment = 0;
	float TimeWaitingAtSignal = 0;
};

/**
 * A row of coupled vehicles that moves as one.
 *
 * The railroad subsystem makes, joins, parts and ends trains, and runs them in each frame: a train looks ahead, is driven by a player or
 * by itself along its time table, and docks at stations. All that happens at the server; an AQPTrainReplicationActor tells clients near it.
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
	/** A few times a second: what others see and hear. The railroad subsystem moves the train. */
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return false; }

	// Its vehicles (QPTrain.cpp).

	/** For the subsystem: the two ends of the row. */
	void Initialize(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle);
	/** The same row, but some vehicle has come to life or changed. */
	void OnVehiclesChanged();
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetFirstVehicle() const { return FirstVehicle; }
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetLastVehicle() const { return LastVehicle; }
	const FTrainConsist& GetConsist() const { return mConsistData; }
	AQPTrainReplicationActor* GetReplicationActor() const { return mTrainReplicationActor; }
	/** One of the vehicles carries more or less than before. */
	void RecalculateConsistPayloadData();

	// What it is about.

	UFUNCTION(BlueprintPure)
	FText GetTrainName() const { return mTrainName; }
	/** Server. */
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
	/** Makes one if there is none. Server. */
	UFUNCTION(BlueprintCallable)
	AQPRailroadTimeTable* NewTimeTable();

	// Collisions (QPTrain.cpp). Server.

	UFUNCTION(BlueprintPure)
	bool IsDerailed() const { return mIsDerailed; }
	/** It has met another train, and derails as soon as the world around them is there. */
	bool HasPendingCollision() const { return mHasPendingCollision; }
	void SetPendingCollision();
	void ClearPendingCollision();
	void OnCollided(AQPRailroadVehicle* ourVehicle, float ourVelocity, AQPRailroadVehicle* otherVehicle, float otherVelocity,
		bool shouldDerail);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_OnDerail(float velocity);
	UFUNCTION(BlueprintCallable)
	void Rerail();

	// Who drives it.

	/** Whose levers count for all its locomotives. */
	UFUNCTION(BlueprintPure)
	AQPLocomotive* GetMultipleUnitMaster() const { return mMultipleUnitMaster; }
	bool CanSetMultipleUnitMaster(const AQPLocomotive* locomotive) const { return !mMultipleUnitMaster; }
	/** Null leaves it without one. */
	bool SetMultipleUnitMaster(AQPLocomotive* locomotive, bool force);
	/**
	 * Server: decides who that is. To be called whenever a seat, the row of vehicles or the rails under them change.
	 *
	 * @param taken     somebody has just sat down there
	 */
	void ChooseMaster(AQPLocomotive* taken = nullptr);
	UFUNCTION(BlueprintPure)
	bool IsPlayerDriven() const;
	/** Drivers can do nothing now. */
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

	// What the railroad subsystem has it do in each frame (QPTrainDriving.cpp, QPTrainSelfDriving.cpp). Server.

	/** Finds out how fast it may go. There is a master. */
	void TickAtc(float dt);
	/**
	 * Along its path or, without one, as the switches stand. False when it has lost its way, and the path with it.
	 *
	 * @param changedEnds   since it looked last, if any have
	 */
	bool LookAhead(const FChangedTrackEnds* changedEnds = nullptr);
	void TickPlayerDriving(float dt);
	void TickSelfDriving(float dt);
	/** Positive decelerations, in cm/s². */
	static float CalcBrakeDistance(float speed, float targetSpeed, float deceleration);
	static float CalcTargetAcceleration(float speed, float targetSpeed, float distance);
	static float CalcTargetDeceleration(float speed, float targetSpeed, float distance);
	static float CalcTargetSpeed(float speed, float acceleration, float distance);

	// Stations (QPTrainDocking.cpp). The train docks, and the station lets it go.

	UFUNCTION(BlueprintPure)
	ETrainDockingState GetDockingState() const { return mDockingState; }
	UFUNCTION(BlueprintPure)
	bool IsDocked() const { return mDockingState == ETrainDockingState::TDS_Docked; }
	UFUNCTION(BlueprintCallable)
	void Dock();
	void OnDocked(AQPBuildableRailroadStation* station);
	void OnDockingComplete();
	UFUNCTION(BlueprintCallable)
	void CancelDockingSequence();
	UFUNCTION(BlueprintPure)
	bool IsDockingCancelRequested() const;
	/** Of the stop where the train stands: the time table has gone on to the next one already. */
	void GetDockingRuleSetForCurrentStop(FTrainDockingRuleSet& out_ruleSet) const;
	/** For those who try the game out: puts it before that station. */
	void Cheat_Teleport(AQPBuildableRailroadStation* station);

	// Map and compass.

	bool AddAsRepresentation() override;
	/** At this machine alone. */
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

	// Players near it.

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	const FVector& GetSignificanceLocation() const { return mSignificanceLocation; }
	float GetSignificanceRadius() const { return mSignificanceRadius; }
	bool IsSignificant() const { return mIsSignificant; }
	/** Speed in cm/s, then pull, air brakes and dynamic brakes from 0 to 1: as coarse as clients know them. */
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

	/** After vehicles have come or gone. */
	void RebuildConsist_Server();
	void RebuildConsist_Client();
	void RecalculateConsistData();
	void UpdateTrainStatus();
	/** Once all its vehicles lie far from their tracks, where nobody would look for them. */
	void ShowDerailHolograms();
	/** The lights of all locomotives depend on it. */
	void OnMultipleUnitMasterChanged();
	template <typename Function>
	void ForEachLocomotive(const Function& function) const;

	void SetDockingState(ETrainDockingState state);
	void UpdateReadyToDock();

	void GotoSelfDrivingState(ESelfDrivingLocomotiveState state);
	ESelfDrivingLocomotiveError TickSelfDriving_Idle();
	ESelfDrivingLocomotiveError TickSelfDriving_FollowPath();
	/** The train stands, or can still choose another way. False when there is none. */
	bool FindPath(AQPBuildableRailroadStation* station, bool retryIgnoringSignals);
	/** Another way while it drives on. It has to begin like the old one, as far as the train can no longer stop. */
	bool FindDetour(AQPBuildableRailroadStation* station);
	/** Searches take long, so each has its turn: at most one in two seconds, and only a few trains in the same frame. */
	bool IsTimeToSearch();
	/** The station that it is heading for; null without one. */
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
	/** Seconds. */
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
	/** Registered only while somebody is near. */
	UPROPERTY()
	TObjectPtr<UQPTrainSoundComponent> mSoundComponent;
	bool mIsSignificant = false;
	FVector mSignificanceLocation = FVector::ZeroVector;
	float mSignificanceRadius = 0;
	float mSignificanceRange = 44000;
};
