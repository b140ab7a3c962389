#include "Vehicles/QPSplinePathMovementComponent.h"

#include "Components/SplineComponent.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

/** Seconds that somebody waits before others give way, who have not waited as long. */
static constexpr float Patience = 10.f;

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

// The clock.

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
		// The shorter way round the loop.
		gap -= lap * FMath::RoundToDouble(gap / lap);
	}
	mLocalStartTime += FMath::Clamp(gap, -maxAdjustment, maxAdjustment);
	return mLocalStartTime;
}

void UQPSplinePathMovementComponent::SetStartTime(double time)
{
	// At each point the sum comes out a little different, which is no news for others.
	constexpr double Exact = 0.001;
	double& startTime = HasAuthority() ? mServerStartTime : mLocalStartTime;
	startTime = FMath::Abs(time - startTime) > Exact ? time : startTime;
}

void UQPSplinePathMovementComponent::UpdateTimes(double maxAdjustment)
{
	mTimeSpentOnPath = GetServerTime() - GetStartTime(maxAdjustment);
	mTimeOnSegment = mTimeSpentOnPath - mTarget->GetCachedTimeToPrevious();
}

// The place.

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

void UQPSplinePathMovementComponent::UpdatePose()
{
	const double fraction = mSegmentDuration > 0 ? FMath::Clamp(mTimeOnSegment / mSegmentDuration, 0., 1.) : 0.;
	mSplineKey = FMath::Clamp(mTarget->GetCachedPreviousSplineKey() + float(fraction), 0.f, float(mTargetList->GetTargetCount()));
	mSimulatedLocation = GetSimulationLocation() + mSimulatedLocationOffset + mTransitionLocationOffset;
	mSimulatedRotation = mTargetList->GetPath()->GetRotationAtSplineInputKey(mSplineKey, ESplineCoordinateSpace::World) +
						 mTransitionRotationOffset;
}

void UQPSplinePathMovementComponent::CalculateSimulatedPosition(double maxAdjustment)
{
	if (mTarget && mTargetList && mTargetList->GetPath() && mSegmentDuration > 0)
	{
		if (mIsMoving || !HasAuthority())
		{
			UpdateTimes(maxAdjustment);
		}
		UpdatePose();
		mHasValidPosition = true;
		mPositionTime = GetWorld()->GetTimeSeconds();
	}
}

bool UQPSplinePathMovementComponent::IsPositionOld() const
{
	return mIsMoving && IsTickedSeldom() && mPositionTime != GetWorld()->GetTimeSeconds();
}

FVector UQPSplinePathMovementComponent::GetSimulatedLocation()
{
	if (!mHasValidPosition || IsPositionOld())
	{
		CalculateSimulatedPosition(0);
	}
	return mSimulatedLocation;
}

FRotator UQPSplinePathMovementComponent::GetSimulatedRotation()
{
	if (!mHasValidPosition || IsPositionOld())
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

// Each frame.

void UQPSplinePathMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (!mTargetList || mTargetList->GetTargetCount() == 0)
	{
		return;
	}
	const bool wasMoving = mIsMoving;
	TicTac(deltaTime);
	if (HasAuthority() && !mIsMoving)
	{
		if (wasMoving)
		{
			mServerPauseTime = mTimeSpentOnPath;
		}
		if (mHasValidPosition && mTargetList->GetPath() && mTarget && !(IsOnRoute() && mSimulatedLocationOffset.IsZero()))
		{
			UpdatePose();
			PlaceInfo();
		}
	}

	// So much nearer to the route in each frame. Ghosts do not take long.
	constexpr double Step = 10;
	const double left = mTransitionLocationOffset.Size();
	const double share = left < Step ? 1. : FMath::Max(Step / left, GetInfo()->IsGhosting() ? 0.1 : 0.);
	mTransitionLocationOffset *= 1 - share;
	mTransitionRotationOffset *= 1 - share;
}

void UQPSplinePathMovementComponent::TicTac(float deltaTime)
{
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (HasAuthority() && !(vehicles && vehicles->IsInitialized()))
	{
		return;
	}
	if (!HasAuthority() && !mTargetList->GetPath())
	{
		// The route has changed. From there it finds the server's place again.
		mSegmentDuration = 0;
	}
	if (mSegmentDuration <= 0)
	{
		mIsMoving = mIsMoving && !HasAuthority();
		if (!HasAuthority() && GetInfo()->GetTarget())
		{
			StartSplinePathMovement_Multi_Implementation(GetInfo()->GetTarget());
		}
		return;
	}
	if (!mTarget || !mTargetList->GetPath())
	{
		return;
	}
	bool hasAdvanced = false;
	if (!HasAuthority() && !mIsMoving)
	{
		mVelocity = FVector::ZeroVector;
		CalculateSimulatedPosition(2 * deltaTime);
		PlaceInfo();
		return;
	}
	if (HasAuthority())
	{
		const bool wasMoving = mIsMoving;
		mIsMoving = MayMove(deltaTime, hasAdvanced);
		if (!mIsMoving)
		{
			// Whoever is only late has to drive as fast as ever.
			mVelocity = mIsPaused ? mVelocity : FVector::ZeroVector;
			if (hasAdvanced)
			{
				mOnTargetReached.ExecuteIfBound(mTarget);
			}
			return;
		}
		if (!wasMoving)
		{
			OnRep_IsMoving();
		}
	}
	mHasValidPosition = true;
	// Where the points lie close, it may pass several at once.
	constexpr int32 MostPoints = 10;
	bool isThere = hasAdvanced;
	for (int32 passed = 0; passed < MostPoints && TickSplinePathMovement(deltaTime); ++passed)
	{
		isThere = true;
		const AQPWheeledVehicle* const vehicle = HasAuthority() ? GetInfo()->GetVehicle() : nullptr;
		if (mIsBlocked || mIsDocked || (vehicle && vehicle->IsWaitingAtTarget()))
		{
			// As of now: whoever asks where it is before the next step must not see it go on.
			mIsMoving = false;
			break;
		}
	}
	if (isThere || (!IsTickedSeldom() && GetOwner()->WasRecentlyRendered()))
	{
		PlaceInfo();
	}
	if (isThere)
	{
		mOnTargetReached.ExecuteIfBound(mTarget);
	}
}

bool UQPSplinePathMovementComponent::MayMove(float deltaTime, bool& out_hasAdvanced)
{
	if (mIsDocked)
	{
		mIsDocked = GetInfo()->ShouldStayAtDock();
		if (mIsDocked)
		{
			return false;
		}
		TryClaimTarget();
	}
	else if (mIsBlocked)
	{
		TryClaimTarget();
	}
	if (mIsBlocked)
	{
		mBlockedTime += deltaTime;
		return false;
	}
	AQPWheeledVehicle* const vehicle = GetInfo()->GetVehicle();
	if (vehicle && vehicle->IsWaitingAtTarget())
	{
		vehicle->SetTargetWaitTime(vehicle->GetTargetWaitTime() - deltaTime);
		if (vehicle->IsWaitingAtTarget())
		{
			return false;
		}
		if (mTimeOnSegment >= mSegmentDuration)
		{
			mTimeOnSegment = 0;
			AdvanceOnSplinePath();
			out_hasAdvanced = true;
		}
	}
	if (vehicle && !mQueuedLocations.IsEmpty())
	{
		constexpr double Near = 200;
		if (FVector::DistSquared2D(vehicle->GetActorLocation(), mQueuedLocations[0]) < FMath::Square(Near))
		{
			mQueuedLocations.RemoveAt(0);
		}
		// From the last one it jumps back, which nobody shall take for its speed.
		mSimulatedLocation = GetSimulationLocation();
	}
	return !(IsPaused() && mHasValidPosition);
}

bool UQPSplinePathMovementComponent::TickSplinePathMovement(float deltaTime)
{
	UpdateTimes(2 * deltaTime);
	const double lap = mTargetList->GetPathTime();
	AQPWheeledVehicle* const vehicle = GetInfo()->GetVehicle();
	if (lap > 0 && mTimeSpentOnPath >= lap)
	{
		mTimeSpentOnPath -= lap;
		if (HasAuthority() && vehicle)
		{
			vehicle->ShiftAutomatedFuelConsumption(-float(lap));
		}
	}
	const bool isThere = mTimeOnSegment >= mSegmentDuration;
	if (isThere)
	{
		const float wait = mTarget->GetWaitTime();
		if (HasAuthority() && vehicle && wait > 0.f)
		{
			// It stands here, and holds only what it stands on.
			vehicle->SetTargetWaitTime(wait);
			ReleaseClaims();
			Claim(mTarget, true);
		}
		else
		{
			mTimeOnSegment -= mSegmentDuration;
			AdvanceOnSplinePath();
		}
	}
	if (!isThere && IsTickedSeldom())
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

// From target to target.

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
	mTimeOnSegment = 0;
	mTimeSpentOnPath = target->GetCachedTimeToPrevious();
	SetStartTime(GetServerTime() - mTimeSpentOnPath);
	if (HasAuthority())
	{
		mServerPauseTime = mTimeSpentOnPath;
	}
	mSplineKey = target->GetCachedPreviousSplineKey();
}

void UQPSplinePathMovementComponent::OnRep_IsMoving()
{
	if (mIsMoving && mTarget)
	{
		SetStartTime(GetServerTime() - mTarget->GetCachedTimeToPrevious() - mTimeOnSegment);
	}
}

void UQPSplinePathMovementComponent::Claim(AQPTargetPoint* target, bool atPoint)
{
	target->Claim(GetInfo(), atPoint);
	mClaimedTargets.AddUnique(target);
}

bool UQPSplinePathMovementComponent::TryClaim(AQPTargetPoint* target, bool atPoint)
{
	mBlockingVehicles.Reset();
	const bool isClaimed = target->TryClaim(GetInfo(), mBlockingVehicles, atPoint);
	if (isClaimed)
	{
		mClaimedTargets.AddUnique(target);
	}
	return isClaimed;
}

void UQPSplinePathMovementComponent::ReleaseClaims()
{
	for (const TWeakObjectPtr<AQPTargetPoint>& held : mClaimedTargets)
	{
		if (held.IsValid())
		{
			held->Unclaim(GetInfo());
		}
	}
	mClaimedTargets.Reset();
	if (mBlockedTime > 0.f && IsValid(mTarget.Get()))
	{
		for (AQPTargetPoint* const target : FindWayThrough())
		{
			target->SetIsWaiting(GetInfo(), false);
		}
	}
	mBlockedTime = 0.f;
}

void UQPSplinePathMovementComponent::ChangeTarget(AQPTargetPoint* target)
{
	AQPTargetPoint* const before = IsValid(mTarget.Get()) ? mTarget.Get() : nullptr;
	if (HasAuthority())
	{
		ReleaseClaims();
		if (target && before)
		{
			// The rest of it still stands there.
			Claim(before, true);
		}
	}
	mPreviousTarget = target ? before : nullptr;
	mTarget = target;
	mIsBlocked = false;
	if (HasAuthority() && !mIsDocked)
	{
		TryClaimTarget();
	}
}

void UQPSplinePathMovementComponent::AdvanceOnSplinePath()
{
	if (HasAuthority())
	{
		mIsDocked = mTarget->IsDockingTarget() && GetInfo()->IsAtStation();
		AQPVehicleSubsystem::Get(GetWorld())->ResetBeingTheChosenWheeledVehicle(GetInfo());
	}
	AQPTargetPoint* const next = mTargetList->GetNextTarget(mTarget);
	if (next != mTarget)
	{
		ChangeTarget(next);
	}
	mSegmentDuration = mTarget->GetCachedTargetTime();
	if (HasAuthority() && (mIsBlocked || mIsDocked))
	{
		// Where it has come to, and not a step farther.
		mTimeOnSegment = 0;
		mTimeSpentOnPath = mTarget->GetCachedTimeToPrevious();
	}
	SetStartTime(GetServerTime() - mTarget->GetCachedTimeToPrevious() - mTimeOnSegment);
	AQPWheeledVehicle* const vehicle = HasAuthority() ? GetInfo()->GetVehicle() : nullptr;
	if (vehicle && !vehicle->HasAutomatedFuelConsumption())
	{
		vehicle->StartAutomatedFuelConsumption(float(mTimeSpentOnPath));
	}
}

void UQPSplinePathMovementComponent::SetTarget(AQPTargetPoint* target, bool reset)
{
	AQPVehicleSubsystem* const vehicles = HasAuthority() ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles && reset)
	{
		vehicles->ResetBeingTheChosenWheeledVehicle(GetInfo());
		mDeadlockId = INDEX_NONE;
		mIsDocked = false;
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
		mHasValidPosition = false;
	}
}

void UQPSplinePathMovementComponent::TryClaimTarget()
{
	if (!IsValid(mTarget.Get()))
	{
		return;
	}
	mBlockingVehicles.Reset();
	const FWay way = FindWayThrough();
	mIsBlocked = way.ContainsByPredicate(
					 [this](const AQPTargetPoint* target) { return target->IsLocked(GetInfo(), mBlockingVehicles); }) ||
				 GivesWay(way);
	for (AQPTargetPoint* const target : way)
	{
		if (!mIsBlocked)
		{
			Claim(target, false);
		}
		target->SetIsWaiting(GetInfo(), mIsBlocked && mBlockedTime > Patience);
	}
	if (!mIsBlocked)
	{
		mBlockedTime = 0.f;
		UpdateDock();
	}
}

bool UQPSplinePathMovementComponent::GivesWay(const FWay& way)
{
	// Else whoever needs more room than others would wait for ever beside a busy road. Nobody does so on a crossing, or for long.
	constexpr float LongestPatience = 45.f;
	if (mBlockedTime > LongestPatience || (IsValid(mPreviousTarget.Get()) && mPreviousTarget->IsOnCrossing()))
	{
		return false;
	}
	for (const AQPTargetPoint* const target : way)
	{
		AQPWheeledVehicleInfo* const waiting = target->FindWaitingVehicle(GetInfo());
		const UQPSplinePathMovementComponent* const other = waiting ? waiting->GetSimulationMovement() : nullptr;
		if (other && other->mBlockedTime > mBlockedTime && !other->mBlockingVehicles.Contains(GetInfo()))
		{
			mBlockingVehicles.Add(waiting);
			return true;
		}
	}
	return false;
}

UQPSplinePathMovementComponent::FWay UQPSplinePathMovementComponent::FindWayThrough() const
{
	constexpr int32 Longest = 8;
	FWay way = {mTarget};
	while (way.Last()->IsOnCrossing() && way.Last()->GetWaitTime() == 0.f)
	{
		AQPTargetPoint* const next = mTargetList ? mTargetList->GetNextTarget(way.Last()) : nullptr;
		if (!next || next == mPreviousTarget || way.Num() == Longest)
		{
			// It is always in somebody's way.
			way.SetNum(1);
			break;
		}
		way.Add(next);
	}
	return way;
}

void UQPSplinePathMovementComponent::UpdateDock()
{
	AQPBuildableDockingStation* const present = GetInfo()->GetCurrentStation();
	AQPBuildableDockingStation* const next =
		mTarget->IsDockingTarget() && mTarget->HasHostStation() ? mTarget->GetHostStation()->GetStation() : nullptr;
	if (present == next)
	{
		return;
	}
	if (IsValid(present))
	{
		present->Undock();
	}
	if (IsValid(next) && IsValid(GetInfo()->GetVehicle()))
	{
		next->DockActor(GetInfo()->GetVehicle());
	}
}

void UQPSplinePathMovementComponent::RestoreEssentialClaims()
{
	if (IsValid(mPreviousTarget.Get()))
	{
		Claim(mPreviousTarget, true);
	}
}

// When others have changed something.

void UQPSplinePathMovementComponent::OnPathChanged()
{
	if (!IsValid(mTarget.Get()) || mSegmentDuration <= 0)
	{
		return;
	}
	const double share = FMath::Clamp(mTimeOnSegment / mSegmentDuration, 0., 1.);
	mSegmentDuration = mTarget->GetCachedTargetTime();
	mTimeOnSegment = share * mSegmentDuration;
	mTimeSpentOnPath = mTarget->GetCachedTimeToPrevious() + mTimeOnSegment;
	mServerPauseTime = mTimeSpentOnPath;
	SetStartTime(GetServerTime() - mTimeSpentOnPath);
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
	mIsDocked = isDocked;
	mSegmentDuration = target->GetCachedTargetTime();
	mTimeOnSegment = isWhereItWas && FMath::IsFinite(mTimeOnSegment) ? FMath::Clamp(mTimeOnSegment, 0., mSegmentDuration) : 0.;
	OnPathChanged();
	CalculateSimulatedPosition(0);
	PlaceInfo();
	return true;
}

void UQPSplinePathMovementComponent::OnBecameTheChosenWheeledVehicle()
{
	Claim(mTarget, false);
	mIsBlocked = false;
	mBlockingVehicles.Empty();
}

TArray<FVector> UQPSplinePathMovementComponent::GetSearchPoints() const
{
	return IsValid(mTarget.Get()) ? mTarget->mSegmentSamples : TArray<FVector>();
}
