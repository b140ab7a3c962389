#include "CollisionQueryParams.h"
#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/Controller.h"

// Floors: finding them, keeping the right distance to them, stepping onto them, and moving with them.
//
// The capsule floats a little above its floor. So it slides over the gaps between floor pieces, and a horizontal sweep hits only real
// obstacles.

namespace
{
	constexpr float WantedFloorDistance =
		0.5f * (UCharacterMovementComponent::MIN_FLOOR_DIST + UCharacterMovementComponent::MAX_FLOOR_DIST);
	/** Width of the capsule's outer rim, in cm. This rim does not support the character. */
	constexpr double RimWidth = 0.15;
}

void FFindFloorResult::SetFromSweep(const FHitResult& hit, float sweepFloorDist, bool isWalkableFloor)
{
	bBlockingHit = hit.IsValidBlockingHit();
	bWalkableFloor = isWalkableFloor;
	bLineTrace = false;
	FloorDist = sweepFloorDist;
	LineDist = 0.f;
	HitResult = hit;
}

void FFindFloorResult::SetFromLineTrace(const FHitResult& hit, float sweepFloorDist, float lineDist, bool isWalkableFloor)
{
	SetFromSweep(hit, sweepFloorDist, isWalkableFloor);
	bLineTrace = true;
	LineDist = lineDist;
}

bool UCharacterMovementComponent::SweepCapsule(
	FHitResult& outHit, const FVector& start, const FVector& end, bool findInitialOverlaps) const
{
	FCollisionQueryParams params;
	FCollisionResponseParams response;
	InitCollisionParams(params, response);
	params.bFindInitialOverlaps = findInitialOverlaps;
	return GetWorld()->SweepSingleByChannel(outHit, start, end, UpdatedComponent->GetComponentQuat(),
		UpdatedPrimitive->GetCollisionObjectType(), UpdatedPrimitive->GetCollisionShape(), params, response);
}

bool UCharacterMovementComponent::IsUnderCapsule(const FVector& capsuleLocation, const FVector& place) const
{
	const double radius = CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleRadius();
	return FVector::DistSquared2D(capsuleLocation, place) < FMath::Square(FMath::Max(radius - RimWidth, 0.));
}

bool UCharacterMovementComponent::IsWalkable(const FHitResult& hit) const
{
	return hit.IsValidBlockingHit() && hit.ImpactNormal.Z >= WalkableFloorZ;
}

void UCharacterMovementComponent::FindFloor(
	const FVector& capsuleLocation, FFindFloorResult& outFloor, bool, const FHitResult* downwardSweep) const
{
	if (!HasValidData() || !UpdatedPrimitive || !UpdatedComponent->IsCollisionEnabled())
	{
		outFloor.Clear();
		return;
	}
	if (downwardSweep && IsWalkable(*downwardSweep) && IsUnderCapsule(capsuleLocation, downwardSweep->ImpactPoint))
	{
		outFloor.SetFromSweep(*downwardSweep, float(capsuleLocation.Z - downwardSweep->Location.Z), true);
		return;
	}
	const float reach = FMath::Max(MaxStepHeight, 0.f) + MAX_FLOOR_DIST;
	const FVector end = capsuleLocation - FVector(0, 0, reach);
	FHitResult hit;
	SweepCapsule(hit, capsuleLocation, end);
	if (hit.bStartPenetrating)
	{
		// Another body overlaps the capsule already at the start. Repeats the sweep without such bodies.
		FHitResult below;
		if (SweepCapsule(below, capsuleLocation, end, false))
		{
			hit = below;
		}
	}
	outFloor.SetFromSweep(hit, hit.Distance, IsWalkable(hit) && IsUnderCapsule(capsuleLocation, hit.ImpactPoint));
	if (hit.bBlockingHit && !outFloor.bWalkableFloor)
	{
		// The sweep may have hit an edge or a steep surface, although there is a walkable floor below the center.
		FCollisionQueryParams params;
		FCollisionResponseParams response;
		InitCollisionParams(params, response);
		const double halfHeight = CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
		FHitResult line;
		GetWorld()->LineTraceSingleByChannel(
			line, capsuleLocation, end - FVector(0, 0, halfHeight), UpdatedPrimitive->GetCollisionObjectType(), params, response);
		if (IsWalkable(line))
		{
			outFloor.SetFromLineTrace(line, hit.Distance, float(line.Distance - halfHeight), true);
		}
	}
}

bool UCharacterMovementComponent::IsValidLandingSpot(const FVector& capsuleLocation, const FHitResult& hit) const
{
	if (!hit.bBlockingHit)
	{
		return false;
	}
	const UCapsuleComponent* const capsule = CharacterOwner->GetCapsuleComponent();
	const double feet = capsuleLocation.Z - capsule->GetScaledCapsuleHalfHeight();
	if (!hit.bStartPenetrating && hit.ImpactPoint.Z >= feet + capsule->GetScaledCapsuleRadius())
	{
		// The side of the capsule was hit, not its bottom. This is a wall, not a floor.
		return false;
	}
	FFindFloorResult floor;
	FindFloor(capsuleLocation, floor, false, hit.bStartPenetrating ? nullptr : &hit);
	return floor.IsWalkableFloor() ? floor.GetDistanceToFloor() <= MAX_FLOOR_DIST : IsWedged(floor.HitResult);
}

bool UCharacterMovementComponent::IsWedged(const FHitResult& steep) const
{
	if (!steep.IsValidBlockingHit() || steep.Distance > MAX_FLOOR_DIST)
	{
		return false;
	}
	constexpr double Probe = 2;
	const FVector downhill = FVector::VectorPlaneProject(FVector::DownVector, steep.Normal).GetSafeNormal() * Probe;
	FHitResult hit;
	return !downhill.IsZero() && SweepCapsule(hit, steep.Location, steep.Location + downhill) && hit.Time < 0.5f;
}

void UCharacterMovementComponent::AdjustFloorHeight()
{
	if (!CurrentFloor.IsWalkableFloor())
	{
		return;
	}
	const float distance = CurrentFloor.GetDistanceToFloor();
	if (distance >= MIN_FLOOR_DIST && distance <= MAX_FLOOR_DIST)
	{
		return;
	}
	const double before = UpdatedComponent->GetComponentLocation().Z;
	FHitResult hit;
	SafeMoveUpdatedComponent(FVector(0, 0, WantedFloorDistance - distance), UpdatedComponent->GetComponentQuat(), true, hit);
	const float moved = float(UpdatedComponent->GetComponentLocation().Z - before);
	CurrentFloor.FloorDist += moved;
	CurrentFloor.LineDist += moved;
}

bool UCharacterMovementComponent::CanStepUp(const FHitResult& hit) const
{
	if (!hit.IsValidBlockingHit() || !HasValidData() || MovementMode == MOVE_Falling)
	{
		return false;
	}
	const UPrimitiveComponent* const component = hit.GetComponent();
	const AActor* const actor = hit.GetActor();
	return (!component || component->CanCharacterStepUp(CharacterOwner)) &&
		   (!actor || actor->CanBeBaseForCharacter(CharacterOwner));
}

bool UCharacterMovementComponent::StepUp(const FVector& gravityDirection, const FVector& delta, const FHitResult& hit)
{
	if (!CanStepUp(hit) || MaxStepHeight <= 0)
	{
		return false;
	}
	const UCapsuleComponent* const capsule = CharacterOwner->GetCapsuleComponent();
	const FVector start = UpdatedComponent->GetComponentLocation();
	const double floorDistance = CurrentFloor.IsWalkableFloor() ? FMath::Max(CurrentFloor.GetDistanceToFloor(), 0.f) : 0.f;
	const double ground = start.Z - capsule->GetScaledCapsuleHalfHeight() - floorDistance;
	const double shoulders = start.Z + capsule->GetScaledCapsuleHalfHeight() - capsule->GetScaledCapsuleRadius();
	if (hit.ImpactPoint.Z > shoulders || hit.ImpactPoint.Z <= ground)
	{
		return false;
	}

	// Tests whether the capsule can move up, then forward, then down. Moves the character only if all three moves are possible.
	FHitResult up;
	SweepCapsule(up, start, start - gravityDirection * (MaxStepHeight - FMath::Min(floorDistance, double(MaxStepHeight))));
	if (up.bStartPenetrating)
	{
		return false;
	}
	const FVector above = up.bBlockingHit ? up.Location : up.TraceEnd;

	// Moves at least MinDistance, because `delta` can be too short to reach the floor behind the step's edge.
	constexpr double MinDistance = 1;
	const FVector way = delta.GetSafeNormal() * FMath::Max(delta.Size(), MinDistance);
	FHitResult over;
	SweepCapsule(over, above, above + way);
	if (over.bStartPenetrating)
	{
		return false;
	}
	FVector beyond = over.TraceEnd;
	if (over.bBlockingHit)
	{
		beyond = over.Location;
		const FVector wall = over.Normal.GetSafeNormal2D();
		const FVector along = FVector::VectorPlaneProject(way * (1 - over.Time), wall);
		if (!along.IsNearlyZero(1e-3) && !wall.IsZero())
		{
			FHitResult slide;
			SweepCapsule(slide, beyond, beyond + along);
			beyond = slide.bBlockingHit ? slide.Location : slide.TraceEnd;
		}
		if (FVector::DistSquared2D(beyond, start) < FMath::Square(RimWidth))
		{
			return false;
		}
	}

	FHitResult down;
	SweepCapsule(down, beyond, beyond + gravityDirection * (beyond.Z - start.Z + floorDistance + MAX_FLOOR_DIST));
	if (down.bStartPenetrating)
	{
		return false;
	}
	FVector place(beyond.X, beyond.Y, start.Z);
	if (down.bBlockingHit)
	{
		const double height = down.ImpactPoint.Z - ground;
		if (height > MaxStepHeight || !IsWalkable(down) || !IsUnderCapsule(down.Location, down.ImpactPoint) ||
			(height > 0 && !CanStepUp(down)))
		{
			return false;
		}
		place = down.Location - gravityDirection * FMath::Min(double(WantedFloorDistance), double(down.Distance));
	}
	MoveUpdatedComponent(place - start, UpdatedComponent->GetComponentQuat(), false);
	return true;
}

UPrimitiveComponent* UCharacterMovementComponent::GetMovementBase() const
{
	return CharacterOwner ? CharacterOwner->GetMovementBase() : nullptr;
}

void UCharacterMovementComponent::SetBase(UPrimitiveComponent* newBase, FName bone)
{
	if (CharacterOwner)
	{
		CharacterOwner->SetBase(newBase, bone);
	}
}

FVector UCharacterMovementComponent::GetImpartedMovementBaseVelocity() const
{
	const UPrimitiveComponent* const base = GetMovementBase();
	return IsValid(base) && base->Mobility == EComponentMobility::Movable ? base->GetComponentVelocity() : FVector::ZeroVector;
}

bool UCharacterMovementComponent::IsNearBase() const
{
	constexpr double Near = 500;
	const UPrimitiveComponent* const base = GetMovementBase();
	return IsValid(base) && base->Mobility == EComponentMobility::Movable &&
		   base->Bounds.GetBox().ExpandBy(Near).IsInside(UpdatedComponent->GetComponentLocation());
}

void UCharacterMovementComponent::LeaveBase()
{
	Velocity += GetImpartedMovementBaseVelocity();
	SetBase(nullptr);
}

void UCharacterMovementComponent::UpdateBasedMovement(float)
{
	UPrimitiveComponent* const base = GetMovementBase();
	if (!base || !UpdatedPrimitive)
	{
		return;
	}
	if (!IsValid(base) || !base->IsRegistered())
	{
		SetBase(nullptr);
		return;
	}
	if (IsFalling() && !IsNearBase())
	{
		LeaveBase();
		return;
	}
	if (base->Mobility != EComponentMobility::Movable)
	{
		return;
	}
	FTransform place = base->GetSocketTransform(CharacterOwner->GetBasedMovement().BoneName);
	place.SetScale3D(FVector::OneVector);
	const FTransform& before = CharacterOwner->LastBaseTransform;
	if (place == before)
	{
		return;
	}
	const FVector location = UpdatedComponent->GetComponentLocation();
	const FVector carried = place.TransformPosition(before.InverseTransformPosition(location));
	// A character stays upright on a base that tilts, so only the yaw is applied.
	const double turned = FMath::FindDeltaAngleDegrees(before.Rotator().Yaw, place.Rotator().Yaw);
	const FRotator rotation = UpdatedComponent->GetComponentRotation() + FRotator(0, turned, 0);

	// The base has moved already and must not block the character.
	UpdatedPrimitive->IgnoreComponentWhenMoving(base, true);
	MoveUpdatedComponent(carried - location, rotation, true);
	UpdatedPrimitive->IgnoreComponentWhenMoving(base, false);
	if (AController* const controller = CharacterOwner->GetController(); controller && turned != 0)
	{
		controller->SetControlRotation(controller->GetControlRotation() + FRotator(0, turned, 0));
	}
	CharacterOwner->SaveBasePlace();
}
