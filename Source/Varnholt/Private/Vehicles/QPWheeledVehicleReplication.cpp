#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Player/QPServerCall.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

// Movement replication of a vehicle with physics. The driver's computer decides where the vehicle is, or the server if nobody drives it.
// The location is replicated with AQPWheeledVehicleInfo. All other computers move their copy of the vehicle to this location.

void AQPWheeledVehicle::SmoothMovementReplication(float deltaSeconds)
{
	if (IsSimulated() || !mInfo || !mMesh->IsPhysicsStateCreated())
	{
		return;
	}
	if (!HasAuthority() && !Exchange(mHasJumpedToPlace, true))
	{
		// Moves a new vehicle to the location that the server has sent, even if this client's player drives it.
		JumpToAuthoritativePlace();
		return;
	}
	IsMovedHere() ? PublishMovement() : FollowMovement(deltaSeconds);
}

bool AQPWheeledVehicle::IsMovedHere() const
{
	return IsLocallyControlled() || (HasAuthority() && (!IsPawnControlled() || IsSelfDriving()));
}

void AQPWheeledVehicle::PublishMovement()
{
	const FQuat rotation = GetActorQuat();
	const FVector velocity = mMesh->GetPhysicsLinearVelocity();
	if (!HasAuthority())
	{
		ReplicateMovementClientToServer(GetActorLocation(), rotation, velocity);
		return;
	}
	mInfo->mAuthoritativeLocation = GetActorLocation();
	mInfo->mAuthoritativeRotation = rotation;
	mInfo->mAuthoritativeLinearVel = velocity;
}

QP_SERVER_CALL(AQPWheeledVehicle, ReplicateMovementClientToServer).PerSecond(1000);
void AQPWheeledVehicle::ReplicateMovementClientToServer_Implementation(
	FVector authoritativeLoc, FQuat authoritativeQuat, FVector authoritativeVelocity)
{
	if (authoritativeQuat.SizeSquared() <= UE_SMALL_NUMBER || !mInfo)
	{
		return;
	}
	// Rejects locations that cannot be reached at `Fastest` cm/s, because a client may be modified. `Tolerance` allows for late messages.
	constexpr double Fastest = 10000;
	constexpr double Tolerance = 1000;
	const double now = GetWorld()->GetTimeSeconds();
	const double reach = Tolerance + Fastest * (now - mLastHeardTime);
	const double distance = FVector::Dist(mInfo->mAuthoritativeLocation, authoritativeLoc);
	if (distance <= reach)
	{
		mLastHeardTime = FMath::Max(now, mLastHeardTime + distance / Fastest);
		mInfo->mAuthoritativeLocation = authoritativeLoc;
		mInfo->mAuthoritativeRotation = authoritativeQuat.GetNormalized();
		mInfo->mAuthoritativeLinearVel = authoritativeVelocity.GetClampedToMaxSize(Fastest);
	}
}

void AQPWheeledVehicle::FollowMovement(float deltaSeconds)
{
	constexpr double Exact = 1;
	constexpr double Near = 200;
	constexpr double Far = 1000;
	constexpr double SecondsUntilJump = 1;
	constexpr double SecondsUntilStill = 1;
	if (HasAuthority() && GetWorld()->GetTimeSeconds() - mLastHeardTime > SecondsUntilStill)
	{
		// Stops the vehicle, because the driver's game has ended or hangs.
		mInfo->mAuthoritativeLinearVel = FVector::ZeroVector;
	}
	const FVector wanted = mInfo->mAuthoritativeLocation;
	const FVector velocity = mInfo->mAuthoritativeLinearVel;
	const double gap = FVector::Dist(GetActorLocation(), wanted);
	if (gap < Exact)
	{
		return;
	}
	const double now = GetWorld()->GetRealTimeSeconds();
	if (gap < Near)
	{
		mLastInToleranceTime = now;
	}
	if (gap >= Far || now - mLastInToleranceTime > SecondsUntilJump)
	{
		JumpToAuthoritativePlace();
		return;
	}
	// Corrects 20 % of a small gap or 10 % of a large one per 1/60 s. Longer frames correct more.
	const double shareOfFrame = 0.2 - FMath::Clamp(gap / Far, 0., 1.) * 0.1;
	const double share = 1 - FMath::Pow(1 - shareOfFrame, FMath::Max(60. * deltaSeconds, 1.));
	// Maximum time for which the movement is predicted, in seconds. Otherwise, long frames would move the vehicle too far ahead.
	constexpr double LongestPrediction = 1. / 15;
	const FVector predicted = wanted + velocity * FMath::Min(2. * deltaSeconds, LongestPrediction);
	SetActorLocation(FMath::Lerp(GetActorLocation(), predicted, share), true, nullptr, ETeleportType::TeleportPhysics);
	SetActorRotation(FQuat::Slerp(GetActorQuat(), mInfo->mAuthoritativeRotation, share), ETeleportType::TeleportPhysics);
	// Also adapts the velocity. Otherwise physics would move the vehicle away from the authoritative location again in each frame.
	mMesh->SetPhysicsLinearVelocity(FMath::Lerp(mMesh->GetPhysicsLinearVelocity(), velocity, share));
}

void AQPWheeledVehicle::JumpToAuthoritativePlace()
{
	SetActorLocationAndRotation(
		mInfo->mAuthoritativeLocation, mInfo->mAuthoritativeRotation, false, nullptr, ETeleportType::TeleportPhysics);
	mMesh->SetPhysicsLinearVelocity(mInfo->mAuthoritativeLinearVel);
}
