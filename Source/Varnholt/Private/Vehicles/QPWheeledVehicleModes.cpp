#include "Components/PrimitiveComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "InstancedFoliageActor.h"
#include "LandscapeProxy.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleAIController.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

// Switches between physics near players and simulation far from them. A vehicle gets its physics back only where nothing is in its way. A
// stuck vehicle becomes a ghost, which drives through obstacles until it has space again.

void AQPWheeledVehicle::SetSimulated(bool isSimulated)
{
	if (!HasAuthority() || isSimulated == IsSimulated())
	{
		return;
	}
	if (isSimulated)
	{
		Super::SetSimulated(true);
	}
	else if (!mInfo->IsGhosting())
	{
		TryLeaveSimulatedMode();
	}
}

void AQPWheeledVehicle::TryLeaveSimulatedMode()
{
	if (mPendingSelfDriverEntry)
	{
		return;
	}
	if (IsFollowingPath() || mInfo->IsGhosting())
	{
		if (IsFollowingPath() && !mInfo->GetSimulationMovement()->IsOnRoute())
		{
			return;
		}
		mBlockingActor = IsOverlappingOther(mInfo->GetActorTransform());
		if (mBlockingActor.IsValid())
		{
			return;
		}
		mInfo->SetIsGhosting(false);
		mMayLeaveGhosting = false;
	}
	Super::SetSimulated(false);
}

void AQPWheeledVehicle::StartGhosting()
{
	if (HasAuthority() && !mInfo->IsGhosting())
	{
		Super::SetSimulated(true);
		mInfo->SetIsGhosting(true);
		mMayLeaveGhosting = false;
	}
}

void AQPWheeledVehicle::OnIsSimulatedChanged()
{
	if (!mInfo)
	{
		return;
	}
	UQPSplinePathMovementComponent* const movement = mInfo->GetSimulationMovement();
	mHandOverImpulseTicks = 0;
	if (IsSimulated())
	{
		mVehicleMovement->StopMovementImmediately();
		mVehicleMovement->SetUpdatedComponent(nullptr);
		mVehicleMovement->SetActive(false);
		mMesh->SetSimulatePhysics(false);
		mMesh->SetCollisionEnabled(ECollisionEnabled::QueryOnly);
		if (HasAuthority())
		{
			mInfo->SetActorLocationAndRotation(GetActorLocation(), GetActorRotation());
			PublishMovement();
			movement->SetPaused(false);
		}
		if (IsFollowingPath())
		{
			movement->TransitionToSimulation();
		}
	}
	else
	{
		if (HasAuthority())
		{
			movement->ResetSimulatedLocationOffset();
			SyncWithSimulation();
		}
		mMesh->SetCollisionEnabled(ECollisionEnabled::QueryAndPhysics);
		mMesh->SetSimulatePhysics(true);
		mVehicleMovement->SetUpdatedComponent(mMesh);
		mVehicleMovement->SetActive(true);
		mVehicleMovement->RecreatePhysicsState();
		SmoothMovementReplication(0.f);
		mHandOverImpulseTicks = IsFollowingPath() ? 5 : 0;
	}
	mMesh->SetComponentTickEnabled(!IsSimulated());
	if (AQPWheeledVehicleAIController* const pilot = GetController<AQPWheeledVehicleAIController>())
	{
		pilot->UpdateIsDriving();
	}
	UpdateTickIntervals();
	UpdateVehicleMeshVisibility(!IsSimulated());
	mInfo->SetSimulationVisible(IsSimulated());
}

void AQPWheeledVehicle::SetClosestPlayerDistanceSq(float distanceSq)
{
	mClosestPlayerDistanceSq = distanceSq;
	UpdateTickIntervals();
}

void AQPWheeledVehicle::UpdateTickIntervals()
{
	// Vehicles are ticked less often beyond twice the simulation distance. FarShare is 4, because the distances are squared.
	constexpr float FarShare = 4.f;
	const bool isFar = HasAuthority() && IsSimulated() &&
					   mClosestPlayerDistanceSq > FarShare * FMath::Square(GetSimulationDistance()) &&
					   !mInfo->WasRecentlyRendered();
	UQPSplinePathMovementComponent* const movement = mInfo->GetSimulationMovement();
	movement->SetIsTickedSeldom(isFar);
	SetActorTickInterval(movement->PrimaryComponentTick.TickInterval);
}

void AQPWheeledVehicle::UpdateVehicleMeshVisibility(bool isVisible)
{
	TArray<USceneComponent*> parts = {mMesh};
	while (!parts.IsEmpty())
	{
		USceneComponent* const part = parts.Pop();
		// Skips attached actors, such as the driver.
		if (part->GetOwner() == this)
		{
			part->SetVisibility(isVisible);
			for (USceneComponent* const child : part->GetAttachChildren())
			{
				parts.Add(child);
			}
		}
	}
	if (isVisible && !mVehicleLightsOn)
	{
		// Hides the lights again, because the driver has switched them off.
		OnVehicleLightStatusChanged();
	}
}

void AQPWheeledVehicle::SyncWithSimulation()
{
	UQPSplinePathMovementComponent* const movement = mInfo->GetSimulationMovement();
	const bool isOnRoute = IsFollowingPath() && movement->HasValidPosition();
	SetActorLocationAndRotation(isOnRoute ? movement->GetSimulatedLocation() : mInfo->GetActorLocation(),
		isOnRoute ? movement->GetSimulatedRotation() : mInfo->GetActorRotation());
	if (HasAuthority() && !isOnRoute)
	{
		// Replicates the location, because clients can calculate it from the server time only for vehicles on a route.
		mInfo->mAuthoritativeLocation = GetActorLocation();
		mInfo->mAuthoritativeRotation = GetActorQuat();
		mInfo->mAuthoritativeLinearVel = FVector::ZeroVector;
	}
}

// Tick without physics, server only

void AQPWheeledVehicle::TickSimulated(float deltaSeconds)
{
	UQPSplinePathMovementComponent* const movement = mInfo->GetSimulationMovement();
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (!vehicles)
	{
		return;
	}
	if (IsFollowingPath())
	{
		movement->SetPaused(!HasFuel() && !vehicles->IsTheChosenWheeledVehicle(mInfo));
		if (ShouldConsumeFuel() && HasFuel())
		{
			BurnFuel(deltaSeconds);
		}
	}
	constexpr float NearShare = 0.7225f;
	const bool isNear = mClosestPlayerDistanceSq < NearShare * FMath::Square(GetSimulationDistance());
	if (isNear && IsFollowingPath())
	{
		SyncWithSimulation();
	}
	if (mClosestPlayerDistanceSq > FMath::Square(vehicles->GetEffectiveSimulationDistance(this)))
	{
		return;
	}
	// Ghosting vehicles drive through obstacles until the next route point. Blocked vehicles and those with a driver can stop ghosting
	// earlier.
	mMayLeaveGhosting |= movement->IsBlocked() || mDriver;
	if (mInfo->IsGhosting() && !mMayLeaveGhosting)
	{
		return;
	}
	TryLeaveSimulatedMode();
	const AActor* const blocking = mBlockingActor.Get();
	if (IsSimulated() && blocking && (isNear || !movement->IsMoving()))
	{
		// Moves the vehicle away from the blocking actor in small steps.
		constexpr double Step = 25;
		const FVector away = (mInfo->GetActorLocation() - blocking->GetActorLocation()).GetSafeNormal();
		const bool isGround = blocking->IsA<ALandscapeProxy>() || blocking->IsA<AInstancedFoliageActor>();
		const FVector offset = isGround ? FVector(0, 0, Step) : FVector(away.X, away.Y, 0) * Step;
		movement->IncrementSimulatedLocationOffset(offset);
		if (!IsFollowingPath())
		{
			mInfo->SetActorLocation(mInfo->GetActorLocation() + offset);
		}
	}
}

void AQPWheeledVehicle::OnSimulationTargetReached(AQPTargetPoint* target)
{
	if (!HasAuthority())
	{
		return;
	}
	mInfo->SetTarget(target);
	// Moves the actor to the location of mInfo. Distant vehicles do this only at some route points, or if both are over 100 m apart.
	constexpr double NearEnough = 10000;
	constexpr float ShareOfPoints = 0.2f;
	const bool isFar = GetActorTickInterval() > 0.f;
	if (IsSimulated() && (!isFar || FMath::FRand() < ShareOfPoints ||
							 FVector::DistSquared(GetActorLocation(), mInfo->GetActorLocation()) > FMath::Square(NearEnough)))
	{
		SyncWithSimulation();
	}
	if (mInfo->IsGhosting())
	{
		TryLeaveSimulatedMode();
		mMayLeaveGhosting = mInfo->IsGhosting();
	}
	if (!mInfo->IsAtStation())
	{
		RestartFuelCounter();
	}
}

/** After the physics of a vehicle were enabled, accelerates the vehicle to the speed that it had on its route. */
void AQPWheeledVehicle::TickHandOver()
{
	constexpr double Fastest = 2000;
	if (mHandOverImpulseTicks <= 0)
	{
		return;
	}
	const FVector wanted = mInfo->GetSimulationMovement()->GetVelocityVector();
	const double speed = mMesh->GetPhysicsLinearVelocity().Size();
	if (!HasFuel() || speed >= wanted.Size())
	{
		mHandOverImpulseTicks = 0;
		return;
	}
	--mHandOverImpulseTicks;
	const double target = FMath::Min(wanted.Size(), Fastest);
	if (target > speed)
	{
		mMesh->AddImpulse(wanted.GetSafeNormal() * target * 0.1, NAME_None, true);
	}
}

void AQPWheeledVehicle::PauseRouteWhenLate(float deltaSeconds) const
{
	if (!IsFollowingPath())
	{
		return;
	}
	UQPSplinePathMovementComponent* const movement = mInfo->GetSimulationMovement();
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	const bool isStuck = !HasFuel() && !(vehicles && vehicles->IsTheChosenWheeledVehicle(mInfo));
	// `lag` is the movement of one frame. In this frame, the simulated location has already moved, but the vehicle has not.
	const float lag = float(movement->GetVelocityVector().Size()) * deltaSeconds;
	movement->SetPaused(
		isStuck || FVector::Dist(GetActorLocation(), movement->GetSimulatedLocation()) > mMaxDistanceToSimulation + lag);
}

// Obstacles and ground

static bool IsSolid(const UPrimitiveComponent* component)
{
	const ECollisionEnabled::Type collision = component ? component->GetCollisionEnabled() : ECollisionEnabled::NoCollision;
	return collision != ECollisionEnabled::NoCollision && collision != ECollisionEnabled::QueryOnly;
}

AActor* AQPWheeledVehicle::IsOverlappingOther(const FTransform& transform) const
{
	// Leaves out the wheels, which touch the ground. The bottom of the box rises by their radius, its center by half of it.
	const double wheels = mInfo->GetWheelRadius() / 2;
	return FindSolid(
		transform, mInfo->GetBoundingBoxOffset() + FVector(0, 0, wheels), mInfo->GetBoundingBoxExtent() - FVector(0, 0, wheels));
}

AActor* AQPWheeledVehicle::FindSolid(const FTransform& transform, const FVector& middle, const FVector& extent) const
{
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, transform.TransformPosition(middle), transform.GetRotation(),
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllObjects), FCollisionShape::MakeBox(extent),
		FCollisionQueryParams(TEXT("VehicleRoom"), false, this));
	const FOverlapResult* const found =
		overlaps.FindByPredicate([](const FOverlapResult& overlap) { return IsSolid(overlap.GetComponent()); });
	return found ? found->GetActor() : nullptr;
}

bool AQPWheeledVehicle::IsAboveSolidGround(const FTransform& transform) const
{
	const FVector from = transform.TransformPosition(mInfo->GetBoundingBoxOffset() + FVector(0, 0, mInfo->GetWheelRadius() / 2));
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByObjectType(hits, from, from - FVector(0, 0, GetSimulationDistance()),
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects),
		FCollisionQueryParams(TEXT("VehicleGround"), false, this));
	// Far from all players, buildings and rocks may not be loaded, so only the landscape counts as ground.
	const bool isAllThere = mClosestPlayerDistanceSq < FMath::Square(GetSimulationDistance() / 4);
	return hits.ContainsByPredicate([isAllThere](const FHitResult& hit)
		{ return (hit.GetActor() && hit.GetActor()->IsA<ALandscapeProxy>()) || (isAllThere && IsSolid(hit.GetComponent())); });
}
