#include "Vehicles/QPWheeledVehicleAIController.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "Framework/QPUnits.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

/** The vehicle is aligned if the direction to its target differs by less than this angle, in degrees. */
static constexpr float Aligned = 5.f;
static constexpr float UntilItIsStuck = 1.f;
/** Below this speed in cm/s, the simulated location counts as standing still. */
static constexpr float Slow = 100.f;

struct AQPWheeledVehicleAIController::FVehicleAISituation
{
	const AQPWheeledVehicle& Vehicle;
	const UQPSplinePathMovementComponent& Movement;
	/** Location to which the vehicle drives, a little ahead of its simulated location on the route. */
	FVector Aim;
	/** Angle from the vehicle's front to Aim, in degrees. */
	float TargetYaw;
	// Angle from the vehicle's rear to Aim, in degrees.
	float TargetYawFromRear;
	// Angle from the vehicle's front to the direction of the route, in degrees.
	float AngleToRoute;
	/** In cm/s. Negative when driving backwards. */
	float Speed;
	float WantedSpeed;
	bool IsAimMovingAway;
	bool IsInReverseGear;

	FVehicleAISituation(const AQPWheeledVehicle& vehicle, UQPSplinePathMovementComponent& movement);
	bool IsTargetAhead() const { return FMath::Abs(TargetYaw) <= 90; }
};

struct AQPWheeledVehicleAIController::FVehicleAIControls
{
	static FVehicleAIControls Stop(float steering = 0.f)
	{
		return {.DoesBrakeReverse = false, .Steering = steering, .Brake = 1.f, .Handbrake = true};
	}

	bool DoesBrakeReverse = true;
	float Steering = 0.f;
	float Throttle = 0.f;
	float Brake = 0.f;
	bool Handbrake = false;
	/** Locations to which the vehicle drives before it follows the route again, for example around an obstacle. */
	TArray<FVector> DynamicStops;
};

AQPWheeledVehicleAIController::FVehicleAISituation::FVehicleAISituation(
	const AQPWheeledVehicle& vehicle, UQPSplinePathMovementComponent& movement)
	: Vehicle(vehicle), Movement(movement)
{
	constexpr double SecondsAhead = 0.35;
	constexpr double Fastest = 10000;
	constexpr float Share = 0.75f;
	const FVector velocity = movement.GetVelocityVector();
	Aim = movement.GetSimulatedLocation() + velocity.GetClampedToMaxSize(Fastest) * SecondsAhead;
	const FVector way = Aim - vehicle.GetActorLocation();
	const double heading = vehicle.GetActorRotation().Yaw;
	TargetYaw = float(FRotator::NormalizeAxis(way.Rotation().Yaw - heading));
	TargetYawFromRear = float(FRotator::NormalizeAxis(TargetYaw + 180));
	AngleToRoute = float(FRotator::NormalizeAxis(movement.GetSimulatedRotation().Yaw - heading));
	Speed = vehicle.GetForwardSpeed();
	// The simulated location waits if the vehicle is too far behind, but the vehicle still has to catch up.
	WantedSpeed = FMath::Max(float(velocity.Size()) * Share, movement.IsPaused() ? FUnits::KmHToCmS(20) : 0.f);
	IsAimMovingAway = (velocity | way) > 0;
	IsInReverseGear = vehicle.GetVehicleMovementComponent()->GetCurrentGear() < 0;
}

AQPWheeledVehicleAIController::AQPWheeledVehicleAIController()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPWheeledVehicleAIController::OnPossess(APawn* pawn)
{
	Super::OnPossess(pawn);
	AQPWheeledVehicle* const vehicle = CastChecked<AQPWheeledVehicle>(pawn);
	vehicle->GetVehicleMovementComponent()->SetHasDriver(true, false);
	const AQPDrivingTargetList* const route = vehicle->FindTargetList();
	if (!vehicle->IsRecording() && vehicle->IsAutopilotEnabled() && route && IsValid(route->GetFirstTarget()))
	{
		vehicle->GetInfo()->SetIsFollowingPath(true);
		VehiclePossessed(vehicle);
	}
	UpdateIsDriving();
}

void AQPWheeledVehicleAIController::OnUnPossess()
{
	AQPWheeledVehicleInfo* const info = IsValid(GetPawn()) ? static_cast<AQPWheeledVehicle*>(GetPawn())->GetInfo() : nullptr;
	if (IsValid(info))
	{
		info->SetIsFollowingPath(false);
		info->SetTarget(nullptr);
	}
	mState = EVehicleAIState::VAS_Idling;
	mTarget = nullptr;
	Super::OnUnPossess();
}

void AQPWheeledVehicleAIController::UpdateIsDriving()
{
	const AQPWheeledVehicle* const vehicle = GetPawn<AQPWheeledVehicle>();
	const bool isDriving = vehicle && !vehicle->IsSimulated();
	mState = isDriving ? mState : EVehicleAIState::VAS_Idling;
	SetActorTickEnabled(isDriving);
}

const TCHAR* AQPWheeledVehicleAIController::GetStateText() const
{
	// One text for each value of EVehicleAIState, in the same order. The empty text belongs to an unused value.
	static const TCHAR* const Texts[] = {TEXT("Idling"), TEXT("Halting"), TEXT("Following in reverse"),
		TEXT("Reversing to alignment"), TEXT("Aligning with target behind"), TEXT("Following target"),
		TEXT("Driving around target"), TEXT("Awaiting target"), TEXT("Pausing at target"), TEXT("Staying at dock"),
		TEXT("Awaiting block"), TEXT("Breaking out"), TEXT("Ghosting to next"), TEXT(""), TEXT("No fuel!"), TEXT("No target!")};
	return Texts[int32(mState)];
}

void AQPWheeledVehicleAIController::Tick(float deltaSeconds)
{
	constexpr float UntilItTriesAgain = 5.f;
	Super::Tick(deltaSeconds);
	AQPWheeledVehicle* const vehicle = GetPawn<AQPWheeledVehicle>();
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicle || !vehicles || !vehicles->IsInitialized())
	{
		return;
	}
	if (!vehicle->IsFollowingPath())
	{
		mState = EVehicleAIState::VAS_Idling;
		return;
	}
	UQPSplinePathMovementComponent& movement = *vehicle->GetInfo()->GetSimulationMovement();
	const FVehicleAISituation view(*vehicle, movement);
	UpdateTimers(view, deltaSeconds);
	if (!mTarget.IsValid())
	{
		return;
	}
	mState = ChooseState(view);
	if (mState == EVehicleAIState::VAS_BreakingOut)
	{
		mStuckTimer = UntilItTriesAgain;
		if (!ProbeCorners(*vehicle))
		{
			mState = ChooseState(view);
		}
		else if (mIsBlockedByVehicle)
		{
			mState = EVehicleAIState::VAS_GhostingToNext;
		}
	}
	if (mState == EVehicleAIState::VAS_GhostingToNext)
	{
		StartGhosting(*vehicle);
		return;
	}
	const FVehicleAIControls command = Drive(view);
	UQPWheeledVehicleMovementComponent* const pedals = vehicle->GetVehicleMovementComponent();
	pedals->bReverseAsBrake = command.DoesBrakeReverse;
	pedals->SetSteeringInput(command.Steering);
	pedals->SetThrottleInput(command.Throttle);
	pedals->SetBrakeInput(command.Brake);
	pedals->SetHandbrakeInput(command.Handbrake);
	movement.AddDynamicStops_Server(command.DynamicStops);
}

void AQPWheeledVehicleAIController::StartGhosting(AQPWheeledVehicle& vehicle)
{
	mStuckTimer = UntilItIsStuck;
	mTimeOnTarget = 0.f;
	vehicle.StartGhosting();
}

// Choosing the current action

void AQPWheeledVehicleAIController::UpdateTimers(const FVehicleAISituation& view, float deltaSeconds)
{
	constexpr float Standing = 50.f;
	constexpr float LongestTime = 20.f;
	const AQPTargetPoint* const target = view.Vehicle.GetInfo()->GetTarget();
	const bool isNewTarget = target != mTarget.Get();
	mTarget = target;
	if (view.Vehicle.IsWaitingAtTarget() || view.Movement.IsBlocked() || view.Movement.IsDocked())
	{
		const double distanceSq = FVector::DistSquared2D(view.Aim, view.Vehicle.GetActorLocation());
		if (!mIsApproachingStop && !mHasReachedStop)
		{
			mIsApproachingStop = true;
		}
		else if (mIsApproachingStop && view.WantedSpeed == 0.f && distanceSq > mStopDistanceSq)
		{
			mIsApproachingStop = false;
			mHasReachedStop = true;
		}
		mStopDistanceSq = distanceSq;
		mTimeOnTarget = 0.f;
		mStuckTimer = UntilItIsStuck;
		return;
	}
	mIsApproachingStop = false;
	mHasReachedStop = false;
	mTimeOnTarget = isNewTarget ? 0.f : mTimeOnTarget + deltaSeconds;
	const bool isLate = view.Movement.IsPaused() && FMath::Abs(view.Speed) < Standing;
	mStuckTimer = !isNewTarget && (isLate || mTimeOnTarget > LongestTime) ? mStuckTimer - deltaSeconds : UntilItIsStuck;
}

EVehicleAIState AQPWheeledVehicleAIController::ChooseState(const FVehicleAISituation& view) const
{
	constexpr float Fast = 1000.f;
	constexpr float UntilItTurns = 5.f;
	if (!view.Vehicle.HasFuel())
	{
		return EVehicleAIState::VAS_NoFuel;
	}
	if (mHasReachedStop)
	{
		return view.Movement.IsDocked()    ? EVehicleAIState::VAS_StayingAtDock
			   : view.Movement.IsBlocked() ? EVehicleAIState::VAS_AwaitingBlock
										   : EVehicleAIState::VAS_PausingAtTarget;
	}
	if (mTimeOnTarget > mTarget->GetCachedTargetTime() + view.Vehicle.GetGhostingTimeout())
	{
		return EVehicleAIState::VAS_GhostingToNext;
	}
	if (mStuckTimer < 0.f)
	{
		return EVehicleAIState::VAS_BreakingOut;
	}
	// A truck that has begun to align itself continues until its front or rear points to the target.
	const bool isAligning =
		(mState == EVehicleAIState::VAS_ReversingToAlignment && FMath::Abs(view.TargetYaw) >= Aligned) ||
		(mState == EVehicleAIState::VAS_AligningWithTargetBehind && FMath::Abs(view.TargetYawFromRear) >= Aligned);
	if (isAligning)
	{
		return mState;
	}
	if (view.IsTargetAhead())
	{
		return EVehicleAIState::VAS_FollowingTarget;
	}
	const bool isAimMoving = !view.Movement.IsPaused() && view.WantedSpeed >= Slow;
	if (isAimMoving && !view.IsAimMovingAway)
	{
		return EVehicleAIState::VAS_AwaitingTarget;
	}
	return mTimeOnTarget > UntilItTurns || (isAimMoving && view.WantedSpeed > Fast) ? EVehicleAIState::VAS_ReversingToAlignment
																					: EVehicleAIState::VAS_FollowingInReverse;
}

// Steering, throttle and brakes

static float SteerTowards(float angle)
{
	constexpr float FullLock = 45.f;
	return FMath::Clamp(angle / FullLock, -1.f, 1.f);
}

AQPWheeledVehicleAIController::FVehicleAIControls AQPWheeledVehicleAIController::Drive(const FVehicleAISituation& view)
{
	constexpr float Manoeuvre = 500.f;
	const auto press = [&view](float angle)
	{ return FMath::Abs(view.Speed) < Manoeuvre ? FMath::Clamp((FMath::Abs(angle) - Aligned) * 0.2f, 0.f, 1.f) / 2 : 0.f; };
	switch (mState)
	{
	case EVehicleAIState::VAS_FollowingTarget:
		return Follow(view, false);
	case EVehicleAIState::VAS_FollowingInReverse:
		return Follow(view, true);
	case EVehicleAIState::VAS_ReversingToAlignment:
		return view.IsInReverseGear
				   ? FVehicleAIControls{.Steering = -SteerTowards(view.TargetYaw), .Brake = press(view.TargetYaw)}
				   : FVehicleAIControls{.Brake = 1.f};
	case EVehicleAIState::VAS_AligningWithTargetBehind:
		return view.IsInReverseGear ? FVehicleAIControls{.Throttle = 1.f}
									: FVehicleAIControls{.Steering = SteerTowards(view.TargetYawFromRear),
										  .Throttle = press(view.TargetYawFromRear),
										  .Brake = FMath::Abs(view.Speed) < Manoeuvre ? 0.f : 1.f};
	case EVehicleAIState::VAS_AwaitingTarget:
		return FVehicleAIControls::Stop(SteerTowards(view.AngleToRoute));
	case EVehicleAIState::VAS_BreakingOut:
		return BreakOut(view);
	default:
		return FVehicleAIControls::Stop();
	}
}

AQPWheeledVehicleAIController::FVehicleAIControls AQPWheeledVehicleAIController::Follow(
	const FVehicleAISituation& view, bool isReversing) const
{
	const float speed = FMath::Abs(view.Speed);
	const float angle = isReversing ? view.TargetYawFromRear : view.TargetYaw;
	FVehicleAIControls command{.Steering = SteerTowards(angle) * (view.IsInReverseGear ? -1.f : 1.f)};

	const float highest = isReversing ? FUnits::KmHToCmS(15) : view.WantedSpeed;
	if (speed > highest)
	{
		constexpr float Gently = 0.0018f;
		command.DoesBrakeReverse = false;
		command.Brake = FMath::Min((speed - highest) * Gently, 1.f);
	}
	else if (view.Speed < view.WantedSpeed || view.IsInReverseGear != isReversing)
	{
		// Reduces the throttle gradually over the last 5 km/h below the wanted speed.
		const float last = FUnits::KmHToCmS(5);
		const float pedal = 1 - FMath::Clamp((speed - (view.WantedSpeed - last)) / last, 0.f, 1.f);
		(isReversing ? command.Brake : command.Throttle) = pedal;
	}
	return command;
}

// Breaking out when the vehicle is stuck

bool AQPWheeledVehicleAIController::ProbeCorners(const AQPWheeledVehicle& vehicle)
{
	const AQPWheeledVehicleInfo& info = *vehicle.GetInfo();
	const double wheels = info.GetWheelRadius() / 2;
	const FVector extent = info.GetBoundingBoxExtent() * FVector(0.5, 0.5, 1) - FVector(0, 0, wheels);
	const FVector middle = info.GetBoundingBoxOffset() + FVector(0, 0, wheels);
	mIsBlockedLeft = mIsBlockedRight = mIsBlockedFront = mIsBlockedRear = mIsBlockedByVehicle = false;
	for (const double x : {1., -1.})
	{
		for (const double y : {-1., 1.})
		{
			const FVector corner = middle + extent * FVector(x, y, 0);
			const AActor* const touched = vehicle.FindSolid(vehicle.GetActorTransform(), corner, extent);
			if (!touched)
			{
				continue;
			}
			mIsBlockedByVehicle |= touched->IsA<AQPWheeledVehicle>();
			(x > 0 ? mIsBlockedFront : mIsBlockedRear) = true;
			(y < 0 ? mIsBlockedLeft : mIsBlockedRight) = true;
		}
	}
	return mIsBlockedFront || mIsBlockedRear;
}

AQPWheeledVehicleAIController::FVehicleAIControls AQPWheeledVehicleAIController::BreakOut(const FVehicleAISituation& view)
{
	constexpr float Sharp = 45.f;
	const FVector extent = view.Vehicle.GetInfo()->GetBoundingBoxExtent();
	const FVector middle = view.Vehicle.GetInfo()->GetBoundingBoxOffset();
	const auto addStop = [&](FVehicleAIControls& command, double ahead, double right) {
		command.DynamicStops.Add(
			view.Vehicle.GetActorTransform().TransformPosition(FVector(middle.X + ahead, middle.Y + right, 0)));
	};
	const bool isInFront = view.IsTargetAhead();
	const double towardsAim = isInFront ? 1 : -1;
	const float angle = isInFront ? view.TargetYaw : view.TargetYawFromRear;
	FVehicleAIControls command;
	if (isInFront ? mIsBlockedFront : mIsBlockedRear)
	{
		// From the next frame on, the vehicle drives away from the obstacle.
		mState = isInFront ? EVehicleAIState::VAS_ReversingToAlignment : EVehicleAIState::VAS_AligningWithTargetBehind;
	}
	else
	{
		addStop(command, -towardsAim * extent.X, 0);
	}
	if (FMath::Abs(angle) > Sharp)
	{
		if (command.DynamicStops.IsEmpty())
		{
			command.DynamicStops.Add(mTarget->GetActorLocation());
		}
		return command;
	}
	// Adds a stop that leads around the obstacle, on the side where the target is.
	const bool isOnTheRight = view.TargetYaw > 0;
	const double side = isOnTheRight ? 1 : -1;
	const bool isSideBlocked = isOnTheRight ? mIsBlockedRight : mIsBlockedLeft;
	const double aside = (2 * FMath::FRand() + extent.Y) * (isSideBlocked ? 2 : 1);
	addStop(command, towardsAim * extent.X, side * aside);
	(isInFront ? command.Brake : command.Throttle) = 1.f;
	return command;
}
