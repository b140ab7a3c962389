#include "Vehicles/QPWheeledVehicleAIController.h"

#include "Components/PrimitiveComponent.h"
#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

/** "QPWheeledVehicle.Debug". */
extern TAutoConsoleVariable<int32> DebugVehicles;

constexpr float PatienceSeconds = 1.f;

AQPWheeledVehicleAIController::AQPWheeledVehicleAIController()
{
	PrimaryActorTick.bCanEverTick = true;
}

void AQPWheeledVehicleAIController::OnPossess(APawn* pawn)
{
	Super::OnPossess(pawn);
	mVehicle = CastChecked<AQPWheeledVehicle>(pawn);
	mVehicle->GetVehicleMovementComponent()->SetHasDriver(true, false);
	AQPWheeledVehicleInfo& info = *mVehicle->GetInfo();
	mPathMovement = info.GetSimulationMovement();
	const AQPDrivingTargetList* const route = mVehicle->FindTargetList();
	if (mVehicle->IsAutopilotEnabled() && !mVehicle->IsRecording() && route && route->IsComplete())
	{
		info.SetIsFollowingPath(true);
		VehiclePossessed(mVehicle);
	}
}

void AQPWheeledVehicleAIController::OnUnPossess()
{
	Super::OnUnPossess();
	mState = EVehicleAIState::VAS_Idling;
	if (IsValid(mVehicle.Get()))
	{
		mVehicle->GetVehicleMovementComponent()->SetHasDriver(false, false);
		if (IsValid(mVehicle->GetInfo()))
		{
			mVehicle->GetInfo()->SetIsFollowingPath(false);
			mVehicle->GetInfo()->SetTarget(nullptr);
		}
	}
	mVehicle = nullptr;
	mPathMovement = nullptr;
	mTarget = nullptr;
}

void AQPWheeledVehicleAIController::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicles || !vehicles->IsInitialized() || !IsValid(mVehicle.Get()))
	{
		return;
	}
	if (!mVehicle->IsFollowingPath() || mVehicle->IsSimulated())
	{
		mState = EVehicleAIState::VAS_Idling;
		return;
	}
	const FObservation seen = Observe();
	UpdateTimers(seen, deltaSeconds);
	if (!mTarget)
	{
		return;
	}
	mState = ChooseState(seen);
	if (mState == EVehicleAIState::VAS_BreakingOut)
	{
		constexpr float SecondsToGetOut = 5.f;
		mStuckTimer = SecondsToGetOut;
		mTouch = ProbeCorners();
		mState = mTouch.Vehicle ? EVehicleAIState::VAS_GhostingToNext : mTouch.Any ? mState : ChooseState(seen);
	}
	if (mState == EVehicleAIState::VAS_GhostingToNext)
	{
		mStuckTimer = PatienceSeconds;
		mTimeOnTarget = 0.f;
		mVehicle->StartGhosting();
		return;
	}
	Obey(Decide(seen));
	if (DebugVehicles.GetValueOnGameThread() != 0)
	{
		DrawState();
	}
}

void AQPWheeledVehicleAIController::DrawState() const
{
	static const TMap<EVehicleAIState, const TCHAR*> Texts = {
		{EVehicleAIState::VAS_Idling, TEXT("Idling")},
		{EVehicleAIState::VAS_FollowingInReverse, TEXT("Following in reverse")},
		{EVehicleAIState::VAS_ReversingToAlignment, TEXT("Reversing to alignment")},
		{EVehicleAIState::VAS_AligningWithTargetBehind, TEXT("Aligning with target behind")},
		{EVehicleAIState::VAS_FollowingTarget, TEXT("Following target")},
		{EVehicleAIState::VAS_AwaitingTarget, TEXT("Awaiting target")},
		{EVehicleAIState::VAS_PausingAtTarget, TEXT("Pausing at target")},
		{EVehicleAIState::VAS_StayingAtDock, TEXT("Staying at dock")},
		{EVehicleAIState::VAS_AwaitingBlock, TEXT("Awaiting block")},
		{EVehicleAIState::VAS_BreakingOut, TEXT("Breaking out")},
		{EVehicleAIState::VAS_GhostingToNext, TEXT("Ghosting to next")},
		{EVehicleAIState::VAS_NoFuel, TEXT("No fuel!")},
	};
	DrawDebugString(GetWorld(), mVehicle->GetActorLocation(), Texts.FindChecked(mState));
	mTarget->DrawTargetDebug(mVehicle->GetInfo(), true, true);
}

// What it sees.

AQPWheeledVehicleAIController::FObservation AQPWheeledVehicleAIController::Observe() const
{
	constexpr double SecondsAhead = 0.35;
	constexpr double Fastest = 10000;
	// It stays a little behind, and can catch up.
	constexpr double ShareOfSpeed = 0.75;
	const FVector velocity = mPathMovement->GetVelocityVector();
	const double speed = velocity.Size();
	const double yaw = mVehicle->GetActorRotation().Yaw;

	FObservation seen;
	seen.Aim = mPathMovement->GetSimulatedLocation() + velocity.GetSafeNormal() * FMath::Min(speed, Fastest) * SecondsAhead;
	const FVector way = seen.Aim - mVehicle->GetActorLocation();
	seen.AngleToAim = float(FRotator::NormalizeAxis(way.Rotation().Yaw - yaw));
	seen.AngleToAimFromRear = float(FRotator::NormalizeAxis(seen.AngleToAim + 180));
	seen.AngleToPath = float(FRotator::NormalizeAxis(mPathMovement->GetSimulatedRotation().Yaw - yaw));
	seen.Speed = mVehicle->GetForwardSpeed();
	seen.DesiredSpeed = float(speed * ShareOfSpeed);
	seen.IsAimInFront = FMath::Abs(seen.AngleToAim) <= 90.f;
	seen.IsAimMovingAway = (velocity | way) > 0;
	seen.IsInReverseGear = mVehicle->GetVehicleMovementComponent()->GetCurrentGear() < 0;
	seen.IsAimPaused = mPathMovement->IsPaused();
	return seen;
}

void AQPWheeledVehicleAIController::UpdateTimers(const FObservation& seen, float deltaSeconds)
{
	constexpr float Slow = 50.f;
	constexpr float LongSeconds = 20.f;
	AQPTargetPoint* const target = mVehicle->GetInfo()->GetTarget();
	const bool isNewTarget = target != mTarget;
	mTarget = target;
	if (mVehicle->IsWaitingAtTarget() || mPathMovement->IsBlocked() || mPathMovement->IsDocked())
	{
		// It rolls on until it would get farther away again.
		if (mIsApproachingStop && seen.DesiredSpeed == 0.f)
		{
			const double distanceSq = FVector::DistSquaredXY(mVehicle->GetActorLocation(), seen.Aim);
			if (distanceSq > mStopDistanceSq)
			{
				mHasReachedStop = true;
				mIsApproachingStop = false;
			}
			mStopDistanceSq = distanceSq;
		}
		if (!mIsApproachingStop && !mHasReachedStop)
		{
			mStopDistanceSq = TNumericLimits<double>::Max();
			mIsApproachingStop = true;
		}
		mTimeOnTarget = 0.f;
		mStuckTimer = PatienceSeconds;
		return;
	}
	mIsApproachingStop = false;
	mHasReachedStop = false;
	mTimeOnTarget = isNewTarget ? 0.f : mTimeOnTarget + deltaSeconds;
	const bool isStuck = (seen.IsAimPaused && FMath::Abs(seen.Speed) < Slow) || mTimeOnTarget > LongSeconds;
	mStuckTimer = isStuck && !isNewTarget ? mStuckTimer - deltaSeconds : PatienceSeconds;
}

EVehicleAIState AQPWheeledVehicleAIController::ChooseState(const FObservation& seen) const
{
	constexpr float Aligned = 5.f;
	constexpr float Slow = 100.f;
	constexpr float Fast = 1000.f;
	constexpr float LongSeconds = 5.f;
	if (!mVehicle->HasFuel())
	{
		return EVehicleAIState::VAS_NoFuel;
	}
	if (mHasReachedStop)
	{
		return mPathMovement->IsDocked()    ? EVehicleAIState::VAS_StayingAtDock
			   : mPathMovement->IsBlocked() ? EVehicleAIState::VAS_AwaitingBlock
											: EVehicleAIState::VAS_PausingAtTarget;
	}
	if (mTimeOnTarget > mTarget->GetCachedTargetTime() + mVehicle->GetGhostingTimeout())
	{
		return EVehicleAIState::VAS_GhostingToNext;
	}
	if (mStuckTimer < 0.f)
	{
		return EVehicleAIState::VAS_BreakingOut;
	}
	const bool goesOn =
		(mState == EVehicleAIState::VAS_ReversingToAlignment && FMath::Abs(seen.AngleToAim) >= Aligned) ||
		(mState == EVehicleAIState::VAS_AligningWithTargetBehind && FMath::Abs(seen.AngleToAimFromRear) >= Aligned);
	if (goesOn)
	{
		return mState;
	}
	if (seen.IsAimInFront)
	{
		return EVehicleAIState::VAS_FollowingTarget;
	}
	const bool isAimDriving = !seen.IsAimPaused && seen.DesiredSpeed >= Slow;
	if (isAimDriving && !seen.IsAimMovingAway)
	{
		return EVehicleAIState::VAS_AwaitingTarget;
	}
	return mTimeOnTarget > LongSeconds || (isAimDriving && seen.DesiredSpeed > Fast) ? EVehicleAIState::VAS_ReversingToAlignment
																					 : EVehicleAIState::VAS_FollowingInReverse;
}

// What it does.

static float SteerTowards(float angle)
{
	return FMath::Clamp(angle / 45.f, -1.f, 1.f);
}

/** Gently, the nearer it is to the right angle. */
static float GetPedalForTurn(float angle)
{
	return FMath::Clamp((FMath::Abs(angle) - 5.f) * 0.2f, 0.f, 1.f) / 2;
}

AQPWheeledVehicleAIController::FCommand AQPWheeledVehicleAIController::Decide(const FObservation& seen)
{
	constexpr float Fast = 500.f;
	FCommand command;
	switch (mState)
	{
	case EVehicleAIState::VAS_FollowingTarget:
		return Follow(seen, false);
	case EVehicleAIState::VAS_FollowingInReverse:
		return Follow(seen, true);
	case EVehicleAIState::VAS_ReversingToAlignment:
		command.Steering = seen.IsInReverseGear ? -SteerTowards(seen.AngleToAim) : 0.f;
		command.Brake = seen.IsInReverseGear && FMath::Abs(seen.Speed) < Fast ? GetPedalForTurn(seen.AngleToAim) : 1.f;
		return command;
	case EVehicleAIState::VAS_AligningWithTargetBehind:
		if (seen.IsInReverseGear)
		{
			command.Throttle = 1.f;
			return command;
		}
		command.Steering = SteerTowards(seen.AngleToAimFromRear);
		command.Throttle = seen.Speed < Fast ? GetPedalForTurn(seen.AngleToAimFromRear) : 0.f;
		command.Brake = seen.Speed < Fast ? 0.f : 1.f;
		return command;
	case EVehicleAIState::VAS_AwaitingTarget:
		return Stop(SteerTowards(seen.AngleToPath));
	case EVehicleAIState::VAS_BreakingOut:
		return BreakOut(seen);
	default:
		return Stop();
	}
}

AQPWheeledVehicleAIController::FCommand AQPWheeledVehicleAIController::Stop(float steering)
{
	return {.Steering = steering, .Brake = 1.f, .Handbrake = true, .ReverseAsBrake = false};
}

AQPWheeledVehicleAIController::FCommand AQPWheeledVehicleAIController::Follow(const FObservation& seen, bool backwards)
{
	constexpr float Sharp = 45.f;
	constexpr float Straight = 5.f;
	constexpr float FastestBackwards = 416.66668f;
	constexpr float BrakePerSpeed = 0.0018f;
	const float angle = backwards ? seen.AngleToAimFromRear : seen.AngleToAim;
	FCommand command;
	command.Steering = SteerTowards(angle) * (seen.IsInReverseGear ? -1.f : 1.f);
	if (seen.DesiredSpeed > seen.Speed || FMath::Abs(angle) < Straight)
	{
		ControlSpeed(seen, backwards, command);
	}
	else if (FMath::Abs(angle) > Sharp && FMath::Abs(seen.AngleToPath) > Sharp)
	{
		command.Brake = 0.5f;
	}
	else
	{
		command.ReverseAsBrake = false;
		command.Brake = 1.f;
	}
	const float fastest = backwards ? FastestBackwards : seen.DesiredSpeed;
	if (FMath::Abs(seen.Speed) > fastest)
	{
		command.Throttle = 0.f;
		command.Brake = FMath::Clamp((FMath::Abs(seen.Speed) - fastest) * BrakePerSpeed, 0.f, 1.f);
	}
	return command;
}

void AQPWheeledVehicleAIController::ControlSpeed(const FObservation& seen, bool backwards, FCommand& command)
{
	// Less throttle over the last five kilometres an hour.
	constexpr float Margin = 138.88889f;
	const float pedal = 1.f - FMath::Clamp((FMath::Abs(seen.Speed) - (seen.DesiredSpeed - Margin)) / Margin, 0.f, 1.f);
	(backwards ? command.Brake : command.Throttle) = pedal;
}

void AQPWheeledVehicleAIController::Obey(const FCommand& command) const
{
	UQPWheeledVehicleMovementComponent& movement = *mVehicle->GetVehicleMovementComponent();
	mVehicle->MoveForward(command.Throttle, command.Brake);
	mVehicle->MoveRight(command.Steering);
	movement.bReverseAsBrake = command.ReverseAsBrake;
	movement.SetHandbrakeInput(command.Handbrake);
}

// Getting out of where it is stuck.

AQPWheeledVehicleAIController::FTouch AQPWheeledVehicleAIController::ProbeCorners() const
{
	const AQPWheeledVehicleInfo& info = *mVehicle->GetInfo();
	const FVector wheels(0, 0, info.GetWheelRadius() / 2);
	const FVector middle = info.GetBoundingBoxOffset() + wheels;
	const FVector extent = info.GetBoundingBoxExtent() * FVector(0.5, 0.5, 1) - wheels;
	FTouch touch;
	for (const double front : {1., -1.})
	{
		for (const double right : {-1., 1.})
		{
			TArray<FOverlapResult> overlaps;
			GetWorld()->OverlapMultiByObjectType(overlaps,
				mVehicle->GetActorTransform().TransformPosition(middle + FVector(front * extent.X, right * extent.Y, 0)),
				mVehicle->GetActorQuat(), FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllObjects),
				FCollisionShape::MakeBox(extent), FCollisionQueryParams(TEXT("VehicleCorner"), false, mVehicle));
			const FOverlapResult* const found = overlaps.FindByPredicate(
				[](const FOverlapResult& overlap)
				{
					const UPrimitiveComponent* const component = overlap.GetComponent();
					return component && component->GetCollisionEnabled() == ECollisionEnabled::QueryAndPhysics;
				});
			if (found)
			{
				touch.Any = true;
				touch.Vehicle |= found->GetActor() && found->GetActor()->IsA<AQPWheeledVehicle>();
				(front > 0 ? touch.Front : touch.Rear) = true;
				(right > 0 ? touch.Right : touch.Left) = true;
			}
		}
	}
	return touch;
}

AQPWheeledVehicleAIController::FCommand AQPWheeledVehicleAIController::BreakOut(const FObservation& seen)
{
	constexpr float Sharp = 45.f;
	const AQPWheeledVehicleInfo& info = *mVehicle->GetInfo();
	const FVector extent = info.GetBoundingBoxExtent();
	const double ahead = seen.IsAimInFront ? extent.X : -extent.X;
	// Back first, and then past it.
	TArray<FVector> stops;
	if (seen.IsAimInFront ? mTouch.Front : mTouch.Rear)
	{
		mState = seen.IsAimInFront ? EVehicleAIState::VAS_ReversingToAlignment : EVehicleAIState::VAS_AligningWithTargetBehind;
	}
	else
	{
		stops.Add(FVector(-ahead, 0, 0));
	}
	const float angle = seen.IsAimInFront ? seen.AngleToAim : seen.AngleToAimFromRear;
	FCommand command;
	if (FMath::Abs(angle) <= Sharp)
	{
		const bool isLeft = angle <= 0.f;
		const double aside = (2 * FMath::FRand() + extent.Y) * ((isLeft ? mTouch.Left : mTouch.Right) ? 2 : 1);
		stops.Add(FVector(ahead, isLeft ? -aside : aside, 0));
		(seen.IsAimInFront ? command.Brake : command.Throttle) = 1.f;
	}
	for (FVector& stop : stops)
	{
		stop = mVehicle->GetActorTransform().TransformPosition(stop + info.GetBoundingBoxOffset() * FVector(1, 1, 0));
	}
	mPathMovement->AddDynamicStops_Server(stops.IsEmpty() ? TArray<FVector>{mTarget->GetActorLocation()} : stops);
	return command;
}
