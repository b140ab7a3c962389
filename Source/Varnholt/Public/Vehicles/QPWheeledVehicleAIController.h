#pragma once

#include "AIController.h"
#include "QPWheeledVehicleAIController.generated.h"

class AQPTargetPoint;
class AQPWheeledVehicle;
class UQPSplinePathMovementComponent;

/** What a truck that drives itself is about. */
UENUM()
enum class EVehicleAIState : uint8
{
	VAS_Idling = 0,
	VAS_FollowingInReverse = 2,
	VAS_ReversingToAlignment = 3,
	VAS_AligningWithTargetBehind = 4,
	VAS_FollowingTarget = 5,
	VAS_AwaitingTarget = 7,
	VAS_PausingAtTarget = 8,
	VAS_StayingAtDock = 9,
	VAS_AwaitingBlock = 10,
	VAS_BreakingOut = 11,
	VAS_GhostingToNext = 12,
	VAS_NoFuel = 14
};

/**
 * Drives a truck along its route while it has physics. Server.
 *
 * It knows nothing of roads: the truck's UQPSplinePathMovementComponent goes ahead by the clock, and this one steers after it, as a
 * driver would. A truck that is stuck tries to get out, and becomes a ghost when it cannot.
 */
UCLASS()
class VARNHOLT_API AQPWheeledVehicleAIController : public AAIController
{
	GENERATED_BODY()
public:
	AQPWheeledVehicleAIController();
	void Tick(float deltaSeconds) override;

	EVehicleAIState GetState() const { return mState; }

protected:
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;

	UFUNCTION(BlueprintImplementableEvent)
	void VehiclePossessed(AQPWheeledVehicle* vehicle);

private:
	/** Angles in degrees, from the truck's nose; centimetres and seconds. */
	struct FObservation
	{
		/** Where it should be in a moment. */
		FVector Aim;
		float AngleToAim;
		float AngleToAimFromRear;
		float AngleToPath;
		float Speed;
		float DesiredSpeed;
		bool IsAimInFront;
		bool IsAimMovingAway;
		bool IsInReverseGear;
		/** It waits for the truck. */
		bool IsAimPaused;
	};
	struct FCommand
	{
		float Steering = 0.f;
		float Throttle = 0.f;
		float Brake = 0.f;
		bool Handbrake = false;
		/** The brake drives it backwards once it stands. */
		bool ReverseAsBrake = true;
	};
	/** What touches the truck, by the half of it. */
	struct FTouch
	{
		bool Any = false;
		bool Vehicle = false;
		bool Front = false;
		bool Rear = false;
		bool Left = false;
		bool Right = false;
	};

	FObservation Observe() const;
	void UpdateTimers(const FObservation& seen, float deltaSeconds);
	EVehicleAIState ChooseState(const FObservation& seen) const;
	FCommand Decide(const FObservation& seen);
	static FCommand Stop(float steering = 0.f);
	static FCommand Follow(const FObservation& seen, bool backwards);
	static void ControlSpeed(const FObservation& seen, bool backwards, FCommand& command);
	FTouch ProbeCorners() const;
	FCommand BreakOut(const FObservation& seen);
	void Obey(const FCommand& command) const;
	void DrawState() const;

	UPROPERTY(Transient)
	TObjectPtr<AQPWheeledVehicle> mVehicle;
	UPROPERTY(Transient)
	TObjectPtr<UQPSplinePathMovementComponent> mPathMovement;
	UPROPERTY(Transient)
	TObjectPtr<AQPTargetPoint> mTarget;
	EVehicleAIState mState = EVehicleAIState::VAS_Idling;
	FTouch mTouch;
	/** Until it tries to get out. */
	float mStuckTimer = 0.f;
	float mTimeOnTarget = 0.f;
	double mStopDistanceSq = 0;
	bool mIsApproachingStop = false;
	bool mHasReachedStop = false;
};
