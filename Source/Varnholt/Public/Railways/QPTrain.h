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
class UMaterialInstance;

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
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	// Its vehicles.

	/** For the subsystem: the two ends of the row. */
	void Initialize(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle);
	/** The same row, but some vehicle has come to life or changed. */
	void OnVehiclesChanged();
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetFirstVehicle() const { return FirstVehicle; }
	UFUNCTION(BlueprintPure)
	AQPRailroadVehicle* GetLastVehicle() const { return LastVehicle; }
	const FTrainConsist& GetConsist() const { return mConsistData; }

	// What it is about.

	UFUNCTION(BlueprintPure)
	FText GetTrainName() const { return mTrainName; }
	UFUNCTION(BlueprintPure)
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	void SetTrackGraphID(int32 id) { mTrackGraphID = id; }
	UFUNCTION(BlueprintPure)
	ETrainStatus GetTrainStatus() const { return mTrainStatus; }
	UFUNCTION(BlueprintPure)
	bool IsDerailed() const { return mIsDerailed; }
	bool HasPendingCollision() const { return mHasPendingCollision; }
	UFUNCTION(BlueprintPure)
	AQPRailroadTimeTable* GetTimeTable() const { return TimeTable; }

	// Who drives it.

	UFUNCTION(BlueprintPure)
	AQPLocomotive* GetMultipleUnitMaster() const { return mMultipleUnitMaster; }
	UFUNCTION(BlueprintPure)
	bool IsSelfDrivingEnabled() const { return mIsSelfDrivingEnabled; }
	UFUNCTION(BlueprintPure)
	ESelfDrivingLocomotiveError GetSelfDrivingError() const { return mSelfDrivingError; }
	const FTrainAtcData& GetAtcData() const { return mAtcData; }
	const FTrainSimulationData& GetSimulationData() const { return mSimulationData; }

	// Stations. The train docks, and the station lets it go.

	UFUNCTION(BlueprintPure)
	ETrainDockingState GetDockingState() const { return mDockingState; }
	UFUNCTION(BlueprintPure)
	bool IsDocked() const { return mDockingState == ETrainDockingState::TDS_Docked; }
	void OnDocked(AQPBuildableRailroadStation* station);
	void OnDockingComplete();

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
	UPROPERTY(Replicated)
	TObjectPtr<AQPLocomotive> mMultipleUnitMaster;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	TObjectPtr<AQPRailroadTimeTable> TimeTable;
	UPROPERTY(EditInstanceOnly, Replicated)
	ETrainStatus mTrainStatus = ETrainStatus::TS_Parked;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	bool mIsSelfDrivingEnabled = false;
	UPROPERTY(EditInstanceOnly, Replicated)
	ESelfDrivingLocomotiveError mSelfDrivingError = ESelfDrivingLocomotiveError::SDLE_NoError;
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mLongWaitAtSignalThreshold = 300;
	UPROPERTY(EditInstanceOnly, Replicated)
	ETrainDockingState mDockingState = ETrainDockingState::TDS_None;
	UPROPERTY(EditInstanceOnly, Replicated)
	TObjectPtr<AQPBuildableRailroadStation> mDockedAtStation;
	UPROPERTY(EditInstanceOnly, SaveGame, Replicated)
	bool mIsDerailed = false;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInstance> mCompassMaterialInstance;
	bool mHasPendingCollision = false;
	UPROPERTY(Replicated)
	TObjectPtr<AQPTrainReplicationActor> mTrainReplicationActor;
};
