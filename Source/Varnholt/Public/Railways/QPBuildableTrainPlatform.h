#pragma once

#include "Engine/TimerHandle.h"
#include "Machines/QPBuildableFactory.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPBuildableTrainPlatform.generated.h"

class AQPBuildableRailroadStation;
class AQPRailroadVehicle;
class UQPTrainPlatformConnection;

/** Docking progress of a platform with the vehicle beside it. */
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
 * A platform in the row behind a station, with its own piece of track.
 *
 * When a train docks, the station assigns a vehicle to each platform. Each platform notifies the station when its docking is complete.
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

	// Track of the platform

	/** Has to be called once when the platform is built. */
	void AssignRailroadTrack(AQPBuildableRailroadTrack* track);
	AQPBuildableRailroadTrack* GetRailroadTrack() const { return mRailroadTrack; }
	/** INDEX_NONE without a track. */
	int32 GetTrackGraphID() const;
	/** Position at the end of the platform's track (not at its start). The direction points out of the track. */
	FRailroadTrackPosition GetTrackPosition() const;

	// Row of platforms

	bool IsOrientationReversed() const { return mIsOrientationReversed; }
	void SetOrientationReversed(bool isReversed) { mIsOrientationReversed = isReversed; }
	/** Returns the next platform of the row, or null at its end. 0 and 1 are the two directions, equal for all platforms of a row. */
	AQPBuildableTrainPlatform* GetConnectedPlatformInDirectionOf(uint8 direction) const;
	const TArray<TObjectPtr<UQPTrainPlatformConnection>>& GetPlatformConnections() const { return mPlatformConnections; }
	void ReverseConnectionDirections();

	// Docking

	UFUNCTION(BlueprintPure)
	ETrainPlatformDockingStatus GetDockingStatus() const { return mPlatformDockingStatus; }
	/** Starts the docking sequence. The platform notifies `station` when the sequence is complete. Server only. */
	virtual void NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station);
	/** Ends the docking as soon as possible. */
	virtual void CancelDockingSequence() { mDockWasCancelled = true; }
	bool IsDockingCancelled() const { return mDockWasCancelled; }

	// A platform cannot be dismantled while a vehicle is on its track, and cannot be used while a train is docked.

	bool CanDismantle_Implementation() const override;
	void Dismantle_Implementation() override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	bool IsUseable_Implementation() const override;

protected:
	/** Runs the next step of the docking sequence. Server only. */
	virtual void UpdateDockingSequence();
	/** Sets the replicated status. Players can use the platform only while the status is None. */
	void SetDockingStatus(ETrainPlatformDockingStatus status);
	void UpdateDockingSequenceNextTick();
	/** Releases the vehicle and notifies the station. */
	virtual void FinishDockingSequence();
	/** Links the track and its connections to this platform. */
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
	/** Station that is notified when the platform has finished loading or unloading. */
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
	/** Timer for the next step of the docking sequence. Subclasses use another timer while they transfer cargo. */
	FTimerHandle mIdleUpdateTimerHandle;
};
