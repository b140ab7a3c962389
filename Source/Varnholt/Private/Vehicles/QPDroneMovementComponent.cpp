#include "Vehicles/QPDroneMovementComponent.h"

#include "Components/SceneComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Net/Replication.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPDroneVehicle.h"

UQPDroneMovementComponent::UQPDroneMovementComponent()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPDroneMovementComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPDroneMovementComponent, mFlyingMode);
	DOREPLIFETIME(UQPDroneMovementComponent, mCurrentMovementInstruction);
	DOREPLIFETIME(UQPDroneMovementComponent, mCurrentPath);
	DOREPLIFETIME(UQPDroneMovementComponent, mCurrentPathIndex);
	DOREPLIFETIME(UQPDroneMovementComponent, mCurrentDestination);
	DOREPLIFETIME(UQPDroneMovementComponent, mBrakeWhenApproachingDestination);
	DOREPLIFETIME(UQPDroneMovementComponent, mDirectionToFace);
	DOREPLIFETIME(UQPDroneMovementComponent, mFacingDirectionInstruction);
	DOREPLIFETIME(UQPDroneMovementComponent, mServerVelocity);
}

AQPDroneVehicle* UQPDroneMovementComponent::GetDrone() const
{
	return static_cast<AQPDroneVehicle*>(GetOwner());
}

bool UQPDroneMovementComponent::HasAuthority() const
{
	return GetOwner()->HasAuthority();
}

void UQPDroneMovementComponent::BeginPlay()
{
	Super::BeginPlay();
	mServerLocation = GetDrone()->GetActorLocation();
	mServerRotation = GetDrone()->GetActorRotation();
	OnRep_MovementInstruction();
}

void UQPDroneMovementComponent::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(GetWorld()))
	{
		drones->RemoveTickingMovement(this);
	}
	Super::EndPlay(reason);
}

void UQPDroneMovementComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Removes invalid points of a damaged save. mCurrentPathIndex is reduced for each removed point before it.
	for (int32 index = mCurrentPath.Num() - 1; index >= 0; --index)
	{
		if (mCurrentPath[index].ContainsNaN())
		{
			mCurrentPath.RemoveAt(index);
			mCurrentPathIndex -= index < mCurrentPathIndex ? 1 : 0;
		}
	}
	mCurrentPathIndex = FMath::Clamp(mCurrentPathIndex, 0, FMath::Max(mCurrentPath.Num() - 1, 0));
	for (FVector* const vector : {&mCurrentDestination, &mDirectionToFace, &mVelocity})
	{
		*vector = vector->ContainsNaN() ? FVector::ZeroVector : *vector;
	}
}

// Movement orders

void UQPDroneMovementComponent::MoveToLocation(const FVector& destination, EDroneFlyingMode flyingMode,
	const FVector& directionToFace, EDroneDirectionFacingIstruction facingDirectionInstruction)
{
	if (HasAuthority())
	{
		mCurrentDestination = destination;
		mDirectionToFace = directionToFace;
		mFacingDirectionInstruction = facingDirectionInstruction;
		mCurrentPath.Reset();
		SetInstruction(EDroneMovementInstruction::DMI_MoveToLocation, flyingMode);
	}
}

void UQPDroneMovementComponent::FollowPath(
	const TArray<FVector>& path, EDroneFlyingMode flyingMode, bool brakeWhenApproachingDestination)
{
	if (HasAuthority())
	{
		// After loading, this function is called with the saved path. The drone then continues to its previous target point.
		mCurrentPathIndex = path == mCurrentPath ? mCurrentPathIndex : 0;
		mCurrentPath = path;
		mBrakeWhenApproachingDestination = brakeWhenApproachingDestination;
		mDirectionToFace = FVector::ZeroVector;
		SetInstruction(
			path.IsEmpty() ? EDroneMovementInstruction::DMI_None : EDroneMovementInstruction::DMI_FollowPath, flyingMode);
	}
}

void UQPDroneMovementComponent::SetInstruction(EDroneMovementInstruction instruction, EDroneFlyingMode flyingMode)
{
	const bool isOrder = instruction != EDroneMovementInstruction::DMI_None && flyingMode != EDroneFlyingMode::DFM_None;
	mCurrentMovementInstruction = isOrder ? instruction : EDroneMovementInstruction::DMI_None;
	mFlyingMode = isOrder ? flyingMode : EDroneFlyingMode::DFM_None;
	mIsBraking = false;
	if (isOrder)
	{
		StartTicking();
	}
}

void UQPDroneMovementComponent::StartTicking()
{
	AQPDroneSubsystem* const drones = mIsTicking ? nullptr : AQPDroneSubsystem::Get(GetWorld());
	if (drones)
	{
		mIsTicking = true;
		mLastStepTime = GetWorld()->GetTimeSeconds() - GetWorld()->GetDeltaSeconds();
		drones->AddTickingMovement(this);
	}
}

void UQPDroneMovementComponent::OnRep_MovementInstruction()
{
	if (mCurrentMovementInstruction != EDroneMovementInstruction::DMI_None)
	{
		StartTicking();
	}
}

void UQPDroneMovementComponent::PostDroneReceiveLocationAndRotation(const FVector& location, const FRotator& rotation)
{
	mServerLocation = location;
	mServerRotation = rotation;
}

// Movement step

float UQPDroneMovementComponent::TakeTimeForStep()
{
	const double now = GetWorld()->GetTimeSeconds();
	return float(now - Exchange(mLastStepTime, now));
}

float UQPDroneMovementComponent::GetMaxSpeed() const
{
	switch (mFlyingMode)
	{
	case EDroneFlyingMode::DFM_Flying:
		return GetDrone()->GetSpeedFlying();
	case EDroneFlyingMode::DFM_Travel:
		return GetDrone()->GetSpeedTraveling();
	default:
		return 0.f;
	}
}

/** Turns `from` toward `to`. `share` is the part of the way: 0 returns `from`, and 1 or more returns `to`. */
static FRotator TurnTowards(const FRotator& from, const FRotator& to, float share)
{
	return (from + (to - from).GetNormalized() * FMath::Min(share, 1.f)).GetNormalized();
}

void UQPDroneMovementComponent::TickDroneMovement(float deltaTime, FVector& inout_location, FRotator& inout_rotation)
{
	constexpr double Still = 1;
	constexpr double Drag = 0.3;
	bool isThere = false;
	switch (mCurrentMovementInstruction)
	{
	case EDroneMovementInstruction::DMI_MoveToLocation:
		isThere = MoveTowardsLocation(mCurrentDestination, deltaTime, inout_location, true);
		break;
	case EDroneMovementInstruction::DMI_FollowPath:
		if (mCurrentPath.IsValidIndex(mCurrentPathIndex))
		{
			const bool isLast = mCurrentPathIndex == mCurrentPath.Num() - 1;
			const bool isAtPoint = MoveTowardsLocation(
				mCurrentPath[mCurrentPathIndex], deltaTime, inout_location, isLast && mBrakeWhenApproachingDestination);
			isThere = isLast && isAtPoint;
			mCurrentPathIndex += isAtPoint && !isLast ? 1 : 0;
		}
		break;
	default:
		mVelocity *= 1 - Drag * deltaTime;
		if (!HasAuthority() && mServerVelocity.IsZero())
		{
			// The drone has landed. Without this stop it would glide on into the pad.
			mVelocity = FVector::ZeroVector;
		}
		inout_location += mVelocity * deltaTime;
		mIsTicking = mVelocity.GetAbsMax() > Still;
		if (!mIsTicking && !HasAuthority())
		{
			inout_location = mServerLocation;
			inout_rotation = mServerRotation;
			return;
		}
		break;
	}
	if (HasAuthority())
	{
		mServerVelocity = mVelocity;
	}
	else
	{
		// Moves `value` toward `target`, faster for a higher `speed`.
		const auto approach = [deltaTime](FVector& value, const FVector& target, double speed)
		{ value += (target - value) * FMath::Min(speed * 0.01 * deltaTime, 1.); };
		approach(mVelocity, mServerVelocity, mServerVelocity.Size());
		approach(inout_location, mServerLocation, FVector::Dist(mServerLocation, inout_location));
		inout_rotation = TurnTowards(inout_rotation, mServerRotation, 2 * deltaTime);
	}
	const bool isTurning = mFacingDirectionInstruction == EDroneDirectionFacingIstruction::DFI_AtStart;
	const FVector heading = isTurning && !mDirectionToFace.IsNearlyZero() ? mDirectionToFace : mHeading;
	if (!heading.IsNearlyZero())
	{
		// If the drone comes to rest in this step, mIsTicking is already false. The drone then takes its final heading immediately.
		inout_rotation = mIsTicking ? TurnTowards(inout_rotation, heading.Rotation(), deltaTime) : heading.Rotation();
	}
	if (isThere && HasAuthority())
	{
		SetInstruction(EDroneMovementInstruction::DMI_None, EDroneFlyingMode::DFM_None);
		mCurrentPath.Reset();
		if (mFacingDirectionInstruction == EDroneDirectionFacingIstruction::DFI_AtDestination)
		{
			mFacingDirectionInstruction = EDroneDirectionFacingIstruction::DFI_AtStart;
		}
		GetDrone()->OnDestinationReached();
	}
}

bool UQPDroneMovementComponent::MoveTowardsLocation(const FVector& target, float deltaTime, FVector& location, bool brake)
{
	constexpr double Near = 1;
	constexpr double SecondsToBrake = 1;
	constexpr double Slow = 100;
	const double speed = GetMaxSpeed();
	const FVector way = target - location;
	const FVector direction = way.GetSafeNormal();
	for (int32 axis = 0; axis < 3; ++axis)
	{
		const double distance = FMath::Abs(way[axis]);
		if (distance > Near)
		{
			// Limits the speed, so that the drone does not fly past its target, and slows down when braking.
			const double fastest =
				FMath::Min(FMath::Abs(direction[axis]) * speed, distance / (brake ? SecondsToBrake : deltaTime));
			mVelocity[axis] = FMath::Clamp(mVelocity[axis] + FMath::Sign(way[axis]) * speed * deltaTime, -fastest, fastest);
		}
	}
	mIsBraking = brake && way.Size() < speed * SecondsToBrake;
	if (mIsBraking && mVelocity.SizeSquared() <= FMath::Square(Slow))
	{
		mVelocity = direction * FMath::Min(Slow, way.Size() / deltaTime);
	}
	const FVector step = mVelocity * deltaTime;
	if (((step * 2) | direction) >= way.Size() - Slow * 2 * deltaTime)
	{
		location = target;
		mVelocity = brake ? FVector::ZeroVector : mVelocity;
		return true;
	}
	location += step;
	const FVector level(direction.X, direction.Y, 0);
	mHeading = level.GetAbsMax() > 0.1 ? level.GetSafeNormal() : mHeading;
	return false;
}

void UQPDroneMovementComponent::ApplyMovement(const FVector& location, const FRotator& rotation, float deltaTime)
{
	AQPDroneVehicle& drone = *GetDrone();
	drone.GetRootComponent()->ComponentVelocity = (location - drone.GetActorLocation()) / deltaTime;
	drone.SetActorLocationAndRotation(location, rotation);
	const bool mayBeOnScreen = drone.GetGameInstance()->GetNumLocalPlayers() > 0;
	mIsUnseen = HasAuthority() && drone.IsSimulated() && !(mayBeOnScreen && drone.WasRecentlyRendered());
	if (mFlyingMode != mReportedFlyingMode)
	{
		mReportedFlyingMode = mFlyingMode;
		OnFlyingModeChanged.Broadcast(mFlyingMode);
		drone.ReceiveFlyingModeChanged(mFlyingMode);
	}
	if (mIsBraking != mReportedIsBraking)
	{
		mReportedIsBraking = mIsBraking;
		OnBrakingStateChanged.Broadcast(mIsBraking);
		drone.ReceiveBrakingStateChanged(mIsBraking);
	}
}
