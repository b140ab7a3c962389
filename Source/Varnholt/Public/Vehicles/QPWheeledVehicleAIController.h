#pragma once

#include "AIController.h"
#include "QPWheeledVehicleAIController.generated.h"

class AQPTargetPoint;
class AQPWheeledVehicle;

/** What a vehicle that drives itself does at the moment. */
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
 * Drives a truck along its route while the truck has physics. Each vehicle has one of its own, at the server.
 *
 * It knows no way. The route's clock moves a place along the route (UQPSplinePathMovementComponent), and the truck drives after it. Where
 * something holds the truck up, it tries to get round, and at last drives through as a ghost.
 */
UCLASS()
class AQPWheeledVehicleAIController : public AAIController
{
	GENERATED_BODY()
public:
	AQPWheeledVehicleAIController();
	void Tick(float deltaSeconds) override;

	/** Without physics, the vehicle needs nobody at the wheel. */
	void UpdateIsDriving();
	EVehicleAIState GetState() const { return mState; }
	/** For those who look for faults. */
	const TCHAR* GetStateText() const;

protected:
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;

	UFUNCTION(BlueprintImplementableEvent)
	void VehiclePossessed(AQPWheeledVehicle* vehicle);

private:
	/** What it sees in this frame. */
	struct FVehicleAISituation;
	/** What it does with pedals and wheel. */
	struct FVehicleAIControls;

	void UpdateTimers(const FVehicleAISituation& view, float deltaSeconds);
	EVehicleAIState ChooseState(const FVehicleAISituation& view) const;
	FVehicleAIControls Drive(const FVehicleAISituation& view);
	FVehicleAIControls Follow(const FVehicleAISituation& view, bool isReversing) const;
	FVehicleAIControls BreakOut(const FVehicleAISituation& view);
	/** Whether something touches the vehicle. */
	bool ProbeCorners(const AQPWheeledVehicle& vehicle);
	void StartGhosting(AQPWheeledVehicle& vehicle);

	EVehicleAIState mState = EVehicleAIState::VAS_Idling;
	/** As of the last frame. */
	TWeakObjectPtr<const AQPTargetPoint> mTarget;
	float mTimeOnTarget = 0.f;
	/** Seconds that it may still look stuck. */
	float mStuckTimer = 0.f;

	// The place ahead stands still: the vehicle goes on until it comes no nearer.

	bool mIsApproachingStop = false;
	bool mHasReachedStop = false;
	double mStopDistanceSq = 0;

	// Where something touched it when it was stuck.

	bool mIsBlockedLeft = false;
	bool mIsBlockedRight = false;
	bool mIsBlockedFront = false;
	bool mIsBlockedRear = false;
	bool mIsBlockedByVehicle = false;
};
