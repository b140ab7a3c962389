#pragma once

#include "Engine/TimerHandle.h"
#include "Machines/QPBuildableFactory.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPBuildableTrainPlatform.generated.h"

class AQPBuildableRailroadStation;
class AQPRailroadVehicle;
class UQPTrainPlatformConnection;

/** How far a platform is with the vehicle that stands beside it. */
UENUM(BlueprintType)
enum class ETrainPlatformDockingStatus : uint8
{
	ETPDS_None,
	ETPDS_WaitingToStart,
	ETPDS_Loading,
	ETPDS_Unloading,
	ETPDS_WaitingForTransfer,
	ETPDS_Complete,
	ETPDS_WaitForTransferCondition,
	ETPDS_IdleWaitForTime
};

/**
 * A platform of the row behind a station, with a piece of track of its own.
 *
 * When a train docks, the station hands each platform the vehicle beside it. The platform does its part and tells the station.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableTrainPlatform : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	AQPBuildableTrainPlatform();

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Its track.

	/** For whoever builds it, once. */
	void AssignRailroadTrack(AQPBuildableRailroadTrack* track);
	AQPBuildableRailroadTrack* GetRailroadTrack() const { return mRailroadTrack; }
	/** INDEX_NONE without a track. */
	int32 GetTrackGraphID() const;
	/** Where trains leave it, looking out. */
	FRailroadTrackPosition GetTrackPosition() const;

	// Its row.

	bool IsOrientationReversed() const { return mIsOrientationReversed; }
	void SetOrientationReversed(bool isReversed) { mIsOrientationReversed = isReversed; }
	/** The same direction, asked of each in turn, leads along the whole row. Null at its end. */
	AQPBuildableTrainPlatform* GetConnectedPlatformInDirectionOf(uint8 direction) const;
	const TArray<TObjectPtr<UQPTrainPlatformConnection>>& GetPlatformConnections() const { return mPlatformConnections; }
	void ReverseConnectionDirections();

	// A vehicle beside it.

	UFUNCTION(BlueprintPure)
	ETrainPlatformDockingStatus GetDockingStatus() const { return mPlatformDockingStatus; }
	/** Server: for the station, which wants to hear of the end. */
	virtual void NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station);
	/** It shall come to an end as soon as it can. */
	virtual void CancelDockingSequence() { mDockWasCancelled = true; }
	bool IsDockingCancelled() const { return mDockWasCancelled; }

	// Taking it down, with its track and when nothing stands there. Nobody uses it while a train does.

	bool CanDismantle_Implementation() const override;
	void Dismantle_Implementation() override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	bool IsUseable_Implementation() const override;

protected:
	/** The next step with the vehicle beside it. Server. */
	virtual void UpdateDockingSequence();
	/** Players elsewhere see what the platform does, and may use it only while it does nothing. */
	void SetDockingStatus(ETrainPlatformDockingStatus status);
	void UpdateDockingSequenceNextTick();
	/** Lets the vehicle go, and tells the station. */
	virtual void FinishDockingSequence();
	/** The track and its ends learn to whom they belong. */
	virtual void SetupRailroadTrack();

	UFUNCTION()
	virtual void OnRep_RailroadTrack() { SetupRailroadTrack(); }
	UFUNCTION()
	virtual void OnRep_UpdateDockingStatus() {}
	UFUNCTION()
	virtual void OnRep_DockedRailroadVehicle() {}

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RailroadTrack)
	TObjectPtr<AQPBuildableRailroadTrack> mRailroadTrack;
	UPROPERTY()
	TArray<TObjectPtr<UQPTrainPlatformConnection>> mPlatformConnections;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPTrainPlatformConnection> mPlatformConnection0;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPTrainPlatformConnection> mPlatformConnection1;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_DockedRailroadVehicle)
	TObjectPtr<AQPRailroadVehicle> mDockedRailroadVehicle;
	/** Who wants to hear when it is done. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPBuildableRailroadStation> mStationDockingMaster;
	UPROPERTY(SaveGame)
	bool mIsOrientationReversed = false;
	UPROPERTY(ReplicatedUsing = OnRep_UpdateDockingStatus)
	ETrainPlatformDockingStatus mPlatformDockingStatus = ETrainPlatformDockingStatus::ETPDS_None;
	UPROPERTY(SaveGame)
	ETrainPlatformDockingStatus mSavedDockingStatus = ETrainPlatformDockingStatus::ETPDS_None;
	UPROPERTY(Replicated)
	bool mDockWasCancelled = false;
	/** The one next step, unless that is far off. */
	FTimerHandle mIdleUpdateTimerHandle;
};
