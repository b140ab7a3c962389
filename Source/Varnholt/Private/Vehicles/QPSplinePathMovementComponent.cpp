#include "Vehicles/QPSplinePathMovementComponent.h"

#include "Components/SplineComponent.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

UQPSplinePathMovementComponent::UQPSplinePathMovementComponent()
{
	PrimaryComponentTick.bCanEverTick = true;
	SetIsReplicatedByDefault(true);
}

void UQPSplinePathMovementComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPSplinePathMovementComponent, mTargetList);
	DOREPLIFETIME(UQPSplinePathMovementComponent, mSimulatedLocationOffset);
	DOREPLIFETIME(UQPSplinePathMovementComponent, mServerStartTime);
	DOREPLIFETIME(UQPSplinePathMovementComponent, mServerPauseTime);
	DOREPLIFETIME(UQPSplinePathMovementComponent, mIsMoving);
}

void UQPSplinePathMovementComponent::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		ReleaseClaims();
	}
	Super::EndPlay(reason);
}

AQPWheeledVehicleInfo* UQPSplinePathMovementComponent::GetInfo() const
{
	return static_cast<AQPWheeledVehicleInfo*>(GetOwner());
}

bool UQPSplinePathMovementComponent::HasAuthority() const
{
	return GetOwner()->HasAuthority();
}

bool UQPSplinePathMovementComponent::HasPath() const
{
	return mSegmentDuration > 0 && mTarget && mTargetList && mTargetList->GetPath();
}

// Time on the route

double UQPSplinePathMovementComponent::GetServerTime() const
{
	const AGameStateBase* const state = AQPGameState::Find(GetWorld());
	return state ? state->GetServerWorldTimeSeconds() : 0;
}

double UQPSplinePathMovementComponent::GetStartTime(double maxAdjustment)
{
	if (HasAuthority())
	{
		return mServerStartTime;
	}
	const double serverStart = mIsMoving ? mServerStartTime : GetServerTime() - mServerPauseTime;
	const double lap = mTargetList ? mTargetList->GetPathTime() : 0;
	double gap = serverStart - mLocalStartTime;
	if (lap > 0)
	{
		// The route is a loop, so the gap never has to be larger than half a lap, forward or backward.
		gap -= lap * FMath::RoundToDouble(gap / lap);
	}
	mLocalStartTime += FMath::Clamp(gap, -maxAdjustment, maxAdjustment);
	return mLocalStartTime;
}

void UQPSplinePathMovementComponent::SetStartTime(double time)
{
	// Ignores rounding differences, so that the time is not replicated at each target point.
	constexpr double Exact = 0.001;
	double& startTime = HasAuthority() ? mServerStartTime : mLocalStartTime;
	startTime = FMath::Abs(time - startTime) > Exact ? time : startTime;
}

void UQPSplinePathMovementComponent::ReadClock(double maxAdjustment)
{
	if (mIsMoving || !HasAuthority())
	{
		mTimeOnSegment = GetServerTime() - GetStartTime(maxAdjustment) - mTarget->GetCachedTimeToPrevious();
	}
}

void UQPSplinePathMovementComponent::SetTimeOnSegment(double time)
{
	mTimeOnSegment = time;
	if (mIsMoving || !HasAuthority())
	{
		SetStartTime(GetServerTime() - GetTimeSpentOnPath());
	}
	else
	{
		mServerPauseTime = GetTimeSpentOnPath();
	}
}

double UQPSplinePathMovementComponent::GetTimeSpentOnPath() const
{
	return mTimeOnSegment + (mTarget ? mTarget->GetCachedTimeToPrevious() : 0.f);
}

void UQPSplinePathMovementComponent::SetState(EState state)
{
	mState = state;
	const bool isMoving = state == EState::Driving;
	if (isMoving != mIsMoving)
	{
		mIsMoving = isMoving;
		SetTimeOnSegment(mTimeOnSegment);
	}
}

FString UQPSplinePathMovementComponent::GetStateText() const
{
	if (!HasAuthority())
	{
		return mIsMoving ? TEXT("Driving") : TEXT("Standing");
	}
	const TCHAR* const names[] = {TEXT("Driving"), TEXT("Waiting at a point"), TEXT("Blocked"), TEXT("Docked"), TEXT("Paused")};
	FString text = names[uint8(mState)];
	for (const TWeakObjectPtr<AQPWheeledVehicleInfo>& other : IsBlocked() ? mBlockingVehicles : decltype(mBlockingVehicles)())
	{
		text += other.IsValid() ? TEXT(" by ") + GetNameSafe(other->GetVehicle()) : FString();
	}
	return IsDeadlocked() ? text + TEXT(", in a deadlock") : text;
}

void UQPSplinePathMovementComponent::LetGo()
{
	if (mState != EState::Driving)
	{
		SetState(EState::Paused);
	}
}

// Location on the route

FVector UQPSplinePathMovementComponent::GetSimulationLocation()
{
	if (!mQueuedLocations.IsEmpty())
	{
		return mQueuedLocations[0];
	}
	const USplineComponent* const path = mTargetList ? mTargetList->GetPath() : nullptr;
	return path ? path->GetLocationAtSplineInputKey(mSplineKey, ESplineCoordinateSpace::World) -
					  FVector(0, 0, AQPDrivingTargetList::PathHeight)
				: FVector::ZeroVector;
}

bool UQPSplinePathMovementComponent::WillPass(const AQPTargetPoint* target) const
{
	if (!HasAuthority())
	{
		return true;
	}
	if (target->GetWaitTime() > 0.f || (target->IsDockingTarget() && GetInfo()->IsAtStation()))
	{
		return false;
	}
	TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>> blocking;
	return !IsLocked(FindWayThrough(mTargetList->GetNextTarget(target), target), blocking);
}

void UQPSplinePathMovementComponent::UpdatePose()
{
	// Far from players, the component ticks so seldom that the truck may pass several points in one step.
	const AQPTargetPoint* target = mTarget;
	double time = mTimeOnSegment;
	while (mIsMoving && time > target->GetCachedTargetTime() && WillPass(target))
	{
		time -= target->GetCachedTargetTime();
		target = mTargetList->GetNextTarget(target);
	}
	const double duration = target->GetCachedTargetTime();
	const double fraction = duration > 0 ? FMath::Clamp(time / duration, 0., 1.) : 0.;
	mSplineKey = FMath::Clamp(target->GetCachedPreviousSplineKey() + float(fraction), 0.f, float(mTargetList->GetTargetCount()));
	mSimulatedLocation = GetSimulationLocation() + mSimulatedLocationOffset + mTransitionLocationOffset;
	mSimulatedRotation = mTargetList->GetPath()->GetRotationAtSplineInputKey(mSplineKey, ESplineCoordinateSpace::World) +
						 mTransitionRotationOffset;
	mPoseTime = GetWorld()->GetTimeSeconds();
}

void UQPSplinePathMovementComponent::CalculateSimulatedPosition(double maxAdjustment)
{
	if (HasPath())
	{
		ReadClock(maxAdjustment);
		UpdatePose();
	}
}

bool UQPSplinePathMovementComponent::IsPoseOld() const
{
	return !HasValidPosition() || (IsTickedSeldom() && mPoseTime != GetWorld()->GetTimeSeconds());
}

FVector UQPSplinePathMovementComponent::GetSimulatedLocation()
{
	if (IsPoseOld())
	{
		CalculateSimulatedPosition(0);
	}
	return mSimulatedLocation;
}

FRotator UQPSplinePathMovementComponent::GetSimulatedRotation()
{
	if (IsPoseOld())
	{
		CalculateSimulatedPosition(0);
	}
	return mSimulatedRotation;
}

void UQPSplinePathMovementComponent::PlaceInfo() const
{
	GetOwner()->SetActorLocationAndRotation(mSimulatedLocation, mSimulatedRotation);
}

void UQPSplinePathMovementComponent::TransitionToSimulation()
{
	mQueuedLocations.Empty();
	mSimulatedLocation = GetOwner()->GetActorLocation();
	mSimulatedRotation = GetOwner()->GetActorRotation();
	const USplineComponent* const path = mTargetList ? mTargetList->GetPath() : nullptr;
	mTransitionLocationOffset = path ? mSimulatedLocation - GetSimulationLocation() : FVector::ZeroVector;
	mTransitionRotationOffset =
		path ? (mSimulatedRotation - path->GetRotationAtSplineInputKey(mSplineKey, ESplineCoordinateSpace::World)).GetNormalized()
			 : FRotator::ZeroRotator;
}

void UQPSplinePathMovementComponent::AddDynamicStops_Server(const TArray<FVector>& positions)
{
	if (!positions.IsEmpty())
	{
		mQueuedLocations = positions;
		mSimulatedLocation = mQueuedLocations[0];
		mVelocity = FVector::ZeroVector;
	}
}

void UQPSplinePathMovementComponent::SetIsTickedSeldom(bool isSeldom)
{
	// Different intervals, so that not all trucks tick in the same frame.
	constexpr float Shortest = 0.2f;
	constexpr float Step = 0.01f;
	constexpr uint32 NumLengths = 10;
	SetComponentTickInterval(isSeldom ? Shortest + Step * float(GetUniqueID() % NumLengths) : 0.f);
}

void UQPSplinePathMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (!mTargetList || mTargetList->GetTargetCount() == 0)
	{
		return;
	}
	TicTac(deltaTime);
	if (HasAuthority() && !mIsMoving && HasValidPosition() && HasPath() && !(IsOnRoute() && mSimulatedLocationOffset.IsZero()))
	{
		UpdatePose();
		PlaceInfo();
	}

	// Distance by which the truck returns to its route per frame, in cm.
	constexpr double Step = 10;
	const double left = mTransitionLocationOffset.Size();
	const double share = left < Step ? 1. : FMath::Max(Step / left, GetInfo()->IsGhosting() ? 0.1 : 0.);
	mTransitionLocationOffset *= 1 - share;
	mTransitionRotationOffset *= 1 - share;
}

void UQPSplinePathMovementComponent::TicTac(float deltaTime)
{
	if (!HasAuthority())
	{
		FollowServer(deltaTime);
		return;
	}
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicles || !vehicles->IsInitialized() || !HasPath())
	{
		return;
	}
	bool isThere = UpdateState(deltaTime);
	if (mIsMoving)
	{
		isThere |= Drive(deltaTime);
	}
	else if (!mIsTruckHeldUp)
	{
		// Stops the truck, unless it still has to catch up with its simulated location.
		mVelocity = FVector::ZeroVector;
	}
	if (isThere)
	{
		mOnTargetReached.ExecuteIfBound(mTarget);
	}
}

void UQPSplinePathMovementComponent::FollowServer(float deltaTime)
{
	const bool isFollowingPath = GetInfo()->IsFollowingPath();
	if (!isFollowingPath || !mTargetList->GetPath())
	{
		// With a duration of 0, the movement starts again as soon as the truck follows a path.
		mSegmentDuration = 0;
	}
	if (isFollowingPath && mSegmentDuration <= 0 && GetInfo()->GetTarget())
	{
		StartSplinePathMovement_Multi_Implementation(GetInfo()->GetTarget());
	}
	else if (HasPath() && mIsMoving)
	{
		Drive(deltaTime);
	}
	else if (HasPath())
	{
		mVelocity = FVector::ZeroVector;
		CalculateSimulatedPosition(2 * deltaTime);
		PlaceInfo();
	}
	SetIsTickedSeldom(!GetOwner()->WasRecentlyRendered());
}

bool UQPSplinePathMovementComponent::UpdateState(float deltaTime)
{
	if (mState == EState::Docked && GetInfo()->ShouldStayAtDock())
	{
		return false;
	}
	if (mState == EState::Docked || mState == EState::Blocked)
	{
		TryClaimTarget();
	}
	if (mState == EState::Blocked)
	{
		mBlockedTime += deltaTime;
		return false;
	}
	bool hasAdvanced = false;
	AQPWheeledVehicle* const vehicle = GetInfo()->GetVehicle();
	if (vehicle && vehicle->IsWaitingAtTarget())
	{
		vehicle->SetTargetWaitTime(vehicle->GetTargetWaitTime() - deltaTime);
		if (vehicle->IsWaitingAtTarget())
		{
			SetState(EState::Waiting);
			return false;
		}
		if (mTimeOnSegment >= mSegmentDuration)
		{
			mTimeOnSegment = 0;
			AdvanceOnSplinePath();
			hasAdvanced = true;
		}
	}
	if (vehicle && !mQueuedLocations.IsEmpty())
	{
		constexpr double Near = 200;
		if (FVector::DistSquared2D(vehicle->GetActorLocation(), mQueuedLocations[0]) < FMath::Square(Near))
		{
			mQueuedLocations.RemoveAt(0);
		}
		// Updates the location here, so that this jump is not taken for a velocity.
		mSimulatedLocation = GetSimulationLocation();
	}
	if (!IsHeld())
	{
		SetState(IsPaused() && HasValidPosition() ? EState::Paused : EState::Driving);
	}
	return hasAdvanced;
}

bool UQPSplinePathMovementComponent::Drive(float deltaTime)
{
	// The truck may pass several points in one step if they are close together.
	constexpr int32 MostPoints = 10;
	int32 passed = 0;
	while (mIsMoving && passed < MostPoints && TickSplinePathMovement(deltaTime))
	{
		++passed;
	}
	if (passed > 0 || (!IsTickedSeldom() && GetOwner()->WasRecentlyRendered()))
	{
		PlaceInfo();
	}
	return passed > 0;
}

bool UQPSplinePathMovementComponent::TickSplinePathMovement(float deltaTime)
{
	ReadClock(2 * deltaTime);
	const bool isThere = mTimeOnSegment >= mSegmentDuration;
	if (isThere)
	{
		AQPWheeledVehicle* const vehicle = HasAuthority() ? GetInfo()->GetVehicle() : nullptr;
		const float wait = mTarget->GetWaitTime();
		if (vehicle && wait > 0.f)
		{
			// The truck waits exactly at mTarget. Releases its claims on all other points.
			mTimeOnSegment = mSegmentDuration;
			vehicle->SetTargetWaitTime(wait);
			ReleaseClaims();
			Claim(mTarget, true);
			SetState(EState::Waiting);
		}
		else
		{
			mTimeOnSegment -= mSegmentDuration;
			AdvanceOnSplinePath();
		}
	}
	if (!isThere && IsTickedSeldom() && HasValidPosition())
	{
		return false;
	}
	constexpr double LongestJump = 10000;
	const FVector before = mSimulatedLocation;
	UpdatePose();
	const FVector way = mSimulatedLocation - before;
	if (deltaTime > 0.f && !way.IsNearlyZero(0.1) && way.SizeSquared() <= FMath::Square(LongestJump))
	{
		mVelocity = way / deltaTime;
	}
	return isThere;
}

// Changing to another segment of the route

void UQPSplinePathMovementComponent::StartSplinePathMovement_Server(AQPTargetPoint* target)
{
	mQueuedLocations.Empty();
	StartSplinePathMovement_Multi(target);
}

void UQPSplinePathMovementComponent::StartSplinePathMovement_Multi_Implementation(AQPTargetPoint* target)
{
	if (mTargetList && !mTargetList->GetPath())
	{
		mTargetList->CreatePath();
	}
	const bool hasStarted = HasAuthority() && mSegmentDuration > 0;
	if (!target || !mTargetList || !mTargetList->GetPath() || hasStarted)
	{
		return;
	}
	if (target != mTarget)
	{
		ChangeTarget(target);
	}
	mSegmentDuration = target->GetCachedTargetTime();
	SetTimeOnSegment(0);
	mSplineKey = target->GetCachedPreviousSplineKey();
}

void UQPSplinePathMovementComponent::OnRep_IsMoving()
{
	if (mIsMoving && mTarget)
	{
		SetTimeOnSegment(mTimeOnSegment);
	}
}

void UQPSplinePathMovementComponent::ChangeTarget(AQPTargetPoint* target)
{
	AQPTargetPoint* const before = IsValid(mTarget.Get()) ? mTarget.Get() : nullptr;
	if (HasAuthority())
	{
		ReleaseClaims();
		if (target && before)
		{
			// Also claims the previous target, because the rear of the truck is still there.
			Claim(before, true);
		}
	}
	mPreviousTarget = target ? before : nullptr;
	mTarget = target;
	if (HasAuthority() && mState != EState::Docked)
	{
		LetGo();
		TryClaimTarget();
	}
}

void UQPSplinePathMovementComponent::AdvanceOnSplinePath()
{
	AQPWheeledVehicle* const vehicle = HasAuthority() ? GetInfo()->GetVehicle() : nullptr;
	if (HasAuthority())
	{
		if (mTarget->IsDockingTarget() && GetInfo()->IsAtStation())
		{
			SetState(EState::Docked);
		}
		AQPVehicleSubsystem::Get(GetWorld())->ResetBeingTheChosenWheeledVehicle(GetInfo());
	}
	AQPTargetPoint* const next = mTargetList->GetNextTarget(mTarget);
	if (vehicle && next->GetCachedTimeToPrevious() <= mTarget->GetCachedTimeToPrevious())
	{
		// The lap time restarts at 0, so the start time of the fuel consumption moves back by one lap.
		vehicle->ShiftAutomatedFuelConsumption(-mTargetList->GetPathTime());
	}
	if (next != mTarget)
	{
		ChangeTarget(next);
	}
	mSegmentDuration = mTarget->GetCachedTargetTime();
	// Time 0 keeps a blocked or docked truck exactly at the point that it has reached.
	SetTimeOnSegment(IsHeld() ? 0 : mTimeOnSegment);
	if (vehicle && !vehicle->HasAutomatedFuelConsumption())
	{
		vehicle->StartAutomatedFuelConsumption(float(GetTimeSpentOnPath()));
	}
}

void UQPSplinePathMovementComponent::SetTarget(AQPTargetPoint* target, bool reset)
{
	AQPVehicleSubsystem* const vehicles = HasAuthority() ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles && reset)
	{
		vehicles->ResetBeingTheChosenWheeledVehicle(GetInfo());
		mDeadlockId = INDEX_NONE;
		SetState(EState::Paused);
	}
	if (target != mTarget)
	{
		ChangeTarget(target);
	}
	if (target)
	{
		mSegmentDuration = target->GetCachedTargetTime();
	}
	else if (reset)
	{
		mSegmentDuration = 0;
		mPoseTime = -1;
	}
}

// Changes of the path, and loaded saves

void UQPSplinePathMovementComponent::OnPathChanged()
{
	if (!IsValid(mTarget.Get()) || mSegmentDuration <= 0)
	{
		return;
	}
	const double share = FMath::Clamp(mTimeOnSegment / mSegmentDuration, 0., 1.);
	mSegmentDuration = mTarget->GetCachedTargetTime();
	SetTimeOnSegment(share * mSegmentDuration);
}

bool UQPSplinePathMovementComponent::TryResume(AQPTargetPoint* previous, AQPTargetPoint* target, bool isWhereItWas, bool isDocked)
{
	if (!TryClaim(previous, true))
	{
		return false;
	}
	ReleaseClaims();
	Claim(previous, true);
	mPreviousTarget = previous;
	mTarget = target;
	SetState(isDocked ? EState::Docked : EState::Paused);
	mSegmentDuration = target->GetCachedTargetTime();
	mTimeOnSegment = isWhereItWas && FMath::IsFinite(mTimeOnSegment) ? FMath::Clamp(mTimeOnSegment, 0., mSegmentDuration) : 0.;
	OnPathChanged();
	CalculateSimulatedPosition(0);
	PlaceInfo();
	return true;
}

TArray<FVector> UQPSplinePathMovementComponent::GetSearchPoints() const
{
	return IsValid(mTarget.Get()) ? mTarget->mSegmentSamples : TArray<FVector>();
}
