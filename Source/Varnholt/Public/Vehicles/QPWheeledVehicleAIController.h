#pragma once

#include "AIController.h"
#include "QPWheeledVehicleAIController.generated.h"

class AQPTargetPoint;
class AQPWheeledVehicle;

/** Current action of a self-driving vehicle. */
enum class EVehicleAIState : int32
{
	VAS_Idling = 0,
	VAS_Halting = 1,
	VAS_FollowingInReverse = 2,
	VAS_ReversingToAlignment = 3,
	VAS_AligningWithTargetBehind = 4,
	VAS_FollowingTarget = 5,
	VAS_DrivingAroundTarget = 6,
	VAS_AwaitingTarget = 7,
	VAS_PausingAtTarget = 8,
	VAS_StayingAtDock = 9,
	VAS_AwaitingBlock = 10,
	VAS_BreakingOut = 11,
	VAS_GhostingToNext = 12,
	VAS_NoFuel = 14,
	VAS_NoTarget = 15
};

/**
 * Drives a truck along its route while a player is near. Otherwise, the truck moves without physics and without this controller. Each
 * vehicle has its own controller on the server.
 *
 * UQPSplinePathMovementComponent moves a location along the route, and the truck follows this location. The controller tries to drive
 * around obstacles. If that fails, the truck drives through them without collision ("ghosting").
 */
UCLASS()
class AQPWheeledVehicleAIController : public AAIController
{
	GENERATED_BODY()
public:
	AQPWheeledVehicleAIController();
	void Tick(float deltaSeconds) override;

	/** Enables the tick while the vehicle has physics, that is, while a player is near. */
	void UpdateIsDriving();
	EVehicleAIState GetState() const { return mState; }
	/** For debugging. */
	const TCHAR* GetStateText() const;

protected:
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;

	UFUNCTION(BlueprintImplementableEvent)
	void VehiclePossessed(AQPWheeledVehicle* vehicle);

private:
	/** Situation of the vehicle in this frame. */
	struct FVehicleAISituation;
	/** Inputs for steering, throttle and brakes. */
	struct FVehicleAIControls;

	void UpdateTimers(const FVehicleAISituation& view, float deltaSeconds);
	EVehicleAIState ChooseState(const FVehicleAISituation& view) const;
	FVehicleAIControls Drive(const FVehicleAISituation& view);
	FVehicleAIControls Follow(const FVehicleAISituation& view, bool isReversing) const;
	FVehicleAIControls BreakOut(const FVehicleAISituation& view);
	/**
	 * Finds out on which sides something touches the vehicle, and updates the mIsBlocked members. Returns false if nothing touches the
	 * vehicle.
	 */
	bool ProbeCorners(const AQPWheeledVehicle& vehicle);
	void StartGhosting(AQPWheeledVehicle& vehicle);

	EVehicleAIState mState = EVehicleAIState::VAS_Idling;
	/** Target in the last frame. */
	TWeakObjectPtr<const AQPTargetPoint> mTarget;
	float mTimeOnTarget = 0.f;
	/** Countdown in seconds. Below 0, the vehicle counts as stuck. */
	float mStuckTimer = 0.f;

	// Approach to a stop. The vehicle has reached the stop when it no longer gets closer.

	bool mIsApproachingStop = false;
	bool mHasReachedStop = false;
	double mStopDistanceSq = 0;

	// Sides on which something touched the vehicle when it was stuck

	bool mIsBlockedLeft = false;
	bool mIsBlockedRight = false;
	bool mIsBlockedFront = false;
	bool mIsBlockedRear = false;
	bool mIsBlockedByVehicle = false;
};
