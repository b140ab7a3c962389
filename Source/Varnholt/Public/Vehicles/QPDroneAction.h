#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPDroneAction.generated.h"

class AQPBuildableDroneStation;
class AQPDroneVehicle;
enum class EDroneFlyingMode : uint8;

/**
 * One step of a drone's plan. The drone keeps a list of actions, which is saved, and runs them in order.
 *
 * Actions run on the game thread. Only OnDestinationReached, OnBeginDocking and OnQueuePositionChanged are called on worker threads, which
 * move the drones and tick the stations. These functions may change only the action itself and the drone's movement.
 */
USTRUCT()
struct VARNHOLT_API FDroneAction
{
	GENERATED_BODY()
	virtual ~FDroneAction() = default;

	/** Called when the action starts, and again when a save is loaded in which the action was running. */
	virtual void Begin(AQPDroneVehicle& drone) {}
	virtual void Tick(AQPDroneVehicle& drone, float deltaSeconds) {}
	/** Checked before each tick. */
	virtual bool IsDone(const AQPDroneVehicle& drone) const { return true; }
	/** Called when the action has ended, before the next one begins. */
	virtual void End(AQPDroneVehicle& drone) {}
	virtual const TCHAR* GetActionName() const { return TEXT("NULL ACTION"); }

	virtual void OnDestinationReached(AQPDroneVehicle& drone) {}
	/** Called when the pad of the station is free for this drone. */
	virtual void OnBeginDocking(AQPDroneVehicle& drone) {}
	virtual void OnQueuePositionChanged(int32 position) {}
	/** Called when the drone's home station is paired with another station. Returns true if the drone has to turn back immediately. */
	virtual bool OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation* station) { return false; }
	/** Repairs values from a damaged save. */
	virtual void FixLoadedValues() {}
};

/** An action with a fixed duration, for example for an animation. Starts from the beginning when a save is loaded. */
USTRUCT()
struct VARNHOLT_API FDroneAction_Timed : public FDroneAction
{
	GENERATED_BODY()

	void Begin(AQPDroneVehicle& drone) override { mElapsedTime = 0.f; }
	void Tick(AQPDroneVehicle& drone, float deltaSeconds) override { mElapsedTime += deltaSeconds; }
	bool IsDone(const AQPDroneVehicle& drone) const override { return mElapsedTime >= GetActionDuration(drone); }
	virtual float GetActionDuration(const AQPDroneVehicle& drone) const { return 0.f; }

private:
	float mElapsedTime = 0.f;
};

USTRUCT()
struct VARNHOLT_API FDroneAction_TraversePath : public FDroneAction
{
	GENERATED_BODY()

	FDroneAction_TraversePath() = default;
	FDroneAction_TraversePath(TArray<FVector> path, EDroneFlyingMode flyingMode);
	void Begin(AQPDroneVehicle& drone) override;
	bool IsDone(const AQPDroneVehicle& drone) const override { return mIsThere || mPath.IsEmpty(); }
	const TCHAR* GetActionName() const override { return TEXT("Traverse Path"); }
	void OnDestinationReached(AQPDroneVehicle& drone) override { mIsThere = true; }
	bool OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation* station) override;
	void FixLoadedValues() override;

	UPROPERTY(SaveGame)
	TArray<FVector> mPath;
	UPROPERTY(SaveGame)
	EDroneFlyingMode mFlyingMode{};

private:
	bool mIsThere = false;
};

USTRUCT()
struct VARNHOLT_API FDroneAction_MoveToLocation : public FDroneAction_TraversePath
{
	GENERATED_BODY()

	FDroneAction_MoveToLocation() = default;
	FDroneAction_MoveToLocation(const FVector& location, EDroneFlyingMode flyingMode);
	void Begin(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Move to Location"); }
};

/** Keeps the drone above the pad, horizontal and aligned with the station. */
USTRUCT()
struct VARNHOLT_API FDroneAction_AtStation : public FDroneAction_Timed
{
	GENERATED_BODY()

	void Begin(AQPDroneVehicle& drone) override;

	UPROPERTY(SaveGame)
	TWeakObjectPtr<AQPBuildableDroneStation> mStation;
};

USTRUCT()
struct VARNHOLT_API FDroneAction_TakeoffSequence : public FDroneAction_AtStation
{
	GENERATED_BODY()

	FDroneAction_TakeoffSequence() = default;
	explicit FDroneAction_TakeoffSequence(AQPBuildableDroneStation* station);
	void Begin(AQPDroneVehicle& drone) override;
	void End(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Takeoff"); }
	float GetActionDuration(const AQPDroneVehicle& drone) const override;
	bool OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation* station) override;

	/** New destination, if the home station was paired with another station during the takeoff. */
	UPROPERTY(SaveGame)
	TWeakObjectPtr<AQPBuildableDroneStation> mNewTravelDestination;
	UPROPERTY(SaveGame)
	bool mHasNewPairedStation = false;
};

USTRUCT()
struct VARNHOLT_API FDroneAction_DockingSequence : public FDroneAction_AtStation
{
	GENERATED_BODY()

	FDroneAction_DockingSequence() = default;
	FDroneAction_DockingSequence(AQPBuildableDroneStation* station, bool shouldTransferItems);
	void Begin(AQPDroneVehicle& drone) override;
	void End(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Docking"); }
	float GetActionDuration(const AQPDroneVehicle& drone) const override;

	UPROPERTY(SaveGame)
	bool mShouldTransferItems = false;
};

/** Plays the animation before the drone flies to another station. */
USTRUCT()
struct VARNHOLT_API FDroneAction_TravelStartSequence : public FDroneAction_Timed
{
	GENERATED_BODY()

	void Begin(AQPDroneVehicle& drone) override;
	void End(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Travel Start"); }
	float GetActionDuration(const AQPDroneVehicle& drone) const override;
};

UENUM()
enum class EDroneDockingRequestState : uint8
{
	/** The drone flies to the waiting circle above the station. In SFlyToQueueLocation, it circles there. */
	STravelToQueueLocation = 0,
	SFlyToQueueLocation = 1,
	/** The drone flies to the point above the pad. In SFlyToDockingAirLocation, it comes from the waiting circle and flies more slowly. */
	STravelToDockingAirLocation = 2,
	SFlyToDockingAirLocation = 3,
	SDescendToDockingLocation = 4
};

/** Waits above a station until its pad is free, then descends. */
USTRUCT()
struct VARNHOLT_API FDroneAction_RequestDocking : public FDroneAction
{
	GENERATED_BODY()

	FDroneAction_RequestDocking() = default;
	FDroneAction_RequestDocking(AQPBuildableDroneStation* station, bool shouldTransferItems);
	void Begin(AQPDroneVehicle& drone) override;
	void Tick(AQPDroneVehicle& drone, float deltaSeconds) override;
	bool IsDone(const AQPDroneVehicle& drone) const override { return mIsDone || !mStation.IsValid(); }
	void End(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Request Docking"); }
	void OnDestinationReached(AQPDroneVehicle& drone) override;
	void OnBeginDocking(AQPDroneVehicle& drone) override;
	void OnQueuePositionChanged(int32 position) override { mQueuePosition = position; }

	UPROPERTY(SaveGame)
	TWeakObjectPtr<AQPBuildableDroneStation> mStation;
	UPROPERTY(SaveGame)
	bool mShouldTransferItems = false;
	UPROPERTY(SaveGame)
	EDroneDockingRequestState mCurrentState = EDroneDockingRequestState::STravelToQueueLocation;
	/** Seconds in the queue. Determines the drone's location on the waiting circle. */
	UPROPERTY(SaveGame)
	float mTotalQueueTime = 0.f;
	/** Position in the queue of the station. -1 while the drone is not in the queue. */
	UPROPERTY(SaveGame)
	int32 mQueuePosition = INDEX_NONE;

private:
	bool IsQueueing() const { return mCurrentState <= EDroneDockingRequestState::SFlyToQueueLocation; }
	void MoveToDesignatedQueuePosition(AQPDroneVehicle& drone) const;
	void MoveToStationAirLocation(AQPDroneVehicle& drone) const;
	void Descend(AQPDroneVehicle& drone) const;

	bool mIsDone = false;
};
