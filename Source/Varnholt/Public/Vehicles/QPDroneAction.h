#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPDroneAction.generated.h"

class AQPBuildableDroneStation;
class AQPDroneVehicle;
enum class EDroneFlyingMode : uint8;

/**
 * One thing that a drone does on its way. The drone has a row of them, saves it, and does one after the other.
 *
 * Actions run on the game thread. Only what comes from the drone's port or from its movement, both of which work on other threads, may
 * reach the present one from there: it changes nothing but itself and the drone's movement.
 */
USTRUCT()
struct VARNHOLT_API FDroneAction
{
	GENERATED_BODY()
	virtual ~FDroneAction() = default;

	/** Again after loading. */
	virtual void Begin(AQPDroneVehicle& drone) {}
	virtual void Tick(AQPDroneVehicle& drone, float deltaSeconds) {}
	/** Asked before each tick. */
	virtual bool IsDone(const AQPDroneVehicle& drone) const { return true; }
	/** The next one has not begun yet. */
	virtual void End(AQPDroneVehicle& drone) {}
	virtual const TCHAR* GetActionName() const { return TEXT("NULL ACTION"); }

	/** The drone has come to where it was sent. */
	virtual void OnDestinationReached(AQPDroneVehicle& drone) {}
	/** The port has its pad free. */
	virtual void OnBeginDocking(AQPDroneVehicle& drone) {}
	virtual void OnQueuePositionChanged(int32 position) {}
	/** The drone's home sends it to another port from now on. True if it shall turn back at once. */
	virtual bool OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation* station) { return false; }
	/** What a damaged save may hold. */
	virtual void FixLoadedValues() {}
};

/** Lasts for a while, for content to show something. Begins anew after loading. */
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

/** Flies along a line of points. */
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

/** Flies to one place. */
USTRUCT()
struct VARNHOLT_API FDroneAction_MoveToLocation : public FDroneAction_TraversePath
{
	GENERATED_BODY()

	FDroneAction_MoveToLocation() = default;
	FDroneAction_MoveToLocation(const FVector& location, EDroneFlyingMode flyingMode);
	void Begin(AQPDroneVehicle& drone) override;
	const TCHAR* GetActionName() const override { return TEXT("Move to Location"); }
};

/** Stands above its pad, level with it and looking the same way. */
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

	/** Where its home has begun to send it meanwhile. */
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

/** Makes ready for the long way. */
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
	/** On the way to the circle over the port, where drones wait. */
	STravelToQueueLocation = 0,
	SFlyToQueueLocation = 1,
	/** To the place above the pad: straight from the journey, or from the circle. */
	STravelToDockingAirLocation = 2,
	SFlyToDockingAirLocation = 3,
	SDescendToDockingLocation = 4
};

/** Waits over a port until its pad is free, and comes down. */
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
	/** Seconds. Says where on the circle it is. */
	UPROPERTY(SaveGame)
	float mTotalQueueTime = 0.f;
	/** -1: none yet. */
	UPROPERTY(SaveGame)
	int32 mQueuePosition = INDEX_NONE;

private:
	bool IsQueueing() const { return mCurrentState <= EDroneDockingRequestState::SFlyToQueueLocation; }
	void MoveToDesignatedQueuePosition(AQPDroneVehicle& drone) const;
	void MoveToStationAirLocation(AQPDroneVehicle& drone) const;
	void Descend(AQPDroneVehicle& drone) const;

	bool mIsDone = false;
};
