#include "CollisionQueryParams.h"
#include "Components/BrushComponent.h"
#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"

// Physics of each movement mode. A step moves the character with the velocity from CalcVelocity, and then computes the velocity from the
// actual movement. If the mode changes during a step, the new mode simulates the remaining time.

namespace
{
	const FVector Down(0, 0, -1);
}

FVector UCharacterMovementComponent::FollowFloor(const FVector& delta, const FHitResult& floor) const
{
	const FVector normal = floor.ImpactNormal;
	if (!floor.bBlockingHit || normal.Z < WalkableFloorZ || normal.Z >= 1)
	{
		return delta;
	}
	// Only adds the change in height. The horizontal movement is the same as on level ground.
	return FVector(delta.X, delta.Y, -(normal.X * delta.X + normal.Y * delta.Y) / normal.Z);
}

bool UCharacterMovementComponent::MoveAlongFloor(const FVector& velocity, float deltaTime)
{
	const FVector delta = FVector(velocity.X, velocity.Y, 0) * deltaTime;
	const FQuat rotation = UpdatedComponent->GetComponentQuat();
	FHitResult hit;
	SafeMoveUpdatedComponent(FollowFloor(delta, CurrentFloor.HitResult), rotation, true, hit);
	float done = hit.Time;
	if (hit.bStartPenetrating)
	{
		HandleImpact(hit, deltaTime, delta);
		SlideAlongSurface(delta, 1.f, hit.Normal, hit, true);
		return false;
	}
	if (hit.bBlockingHit && IsWalkable(hit))
	{
		// The character has reached the start of a ramp. Follows the ramp for the rest of the distance.
		SafeMoveUpdatedComponent(FollowFloor(delta * (1 - done), hit), rotation, true, hit);
		done += hit.Time * (1 - done);
	}
	if (!hit.IsValidBlockingHit())
	{
		return false;
	}
	if (StepUp(Down, delta * (1 - done), hit))
	{
		return true;
	}
	HandleImpact(hit, deltaTime * (1 - done), delta);
	SlideAlongSurface(delta, 1 - done, hit.Normal, hit, true);
	return false;
}

void UCharacterMovementComponent::PhysWalking(float deltaTime, int32 iterations)
{
	float remaining = deltaTime;
	while (remaining >= MIN_TICK_TIME && iterations < MaxSimulationIterations && HasValidData())
	{
		++iterations;
		bJustTeleported = false;
		const float time = GetSimulationTimeStep(remaining, iterations);
		remaining -= time;
		const FVector start = UpdatedComponent->GetComponentLocation();

		Velocity.Z = 0;
		Acceleration.Z = 0;
		CalcVelocity(time, GroundFriction, false, GetMaxBrakingDeceleration());
		Velocity.Z = 0;
		bool hasSteppedUp = false;
		if (!Velocity.IsZero())
		{
			hasSteppedUp = MoveAlongFloor(Velocity, time);
		}
		if (!HasValidData())
		{
			return;
		}
		if (MovementMode != MOVE_Walking)
		{
			// The character has entered water, or an event handler has changed the mode. The new mode simulates the remaining time.
			StartNewPhysics(remaining, iterations);
			return;
		}

		FindFloor(UpdatedComponent->GetComponentLocation(), CurrentFloor);
		const FHitResult& floor = CurrentFloor.HitResult;
		if (CurrentFloor.IsWalkableFloor())
		{
			AdjustFloorHeight();
			SetBase(floor.GetComponent(), floor.BoneName);
		}
		else if (floor.bStartPenetrating)
		{
			// The character is inside another body. Moves the character out of it.
			ResolvePenetration(GetPenetrationAdjustment(floor), floor, UpdatedComponent->GetComponentQuat());
		}
		if (!bJustTeleported && !hasSteppedUp)
		{
			Velocity = (UpdatedComponent->GetComponentLocation() - start) / time;
			Velocity.Z = 0;
		}
		if (!CurrentFloor.IsWalkableFloor() && !floor.bStartPenetrating && !IsWedged(floor))
		{
			SetMovementMode(MOVE_Falling);
			StartNewPhysics(remaining, iterations);
			return;
		}
	}
}

/** Follows the ground, which is found with a line trace. Other obstacles are ignored. Meant for crowds that stay on paths. */
void UCharacterMovementComponent::PhysNavWalking(float deltaTime, int32 iterations)
{
	bJustTeleported = false;
	Velocity.Z = 0;
	Acceleration.Z = 0;
	CalcVelocity(deltaTime, GroundFriction, false, GetMaxBrakingDeceleration());
	const double halfHeight = CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	const FVector start = UpdatedComponent->GetComponentLocation();
	const FVector target = start + FVector(Velocity.X, Velocity.Y, 0) * deltaTime;

	FCollisionQueryParams params;
	FCollisionResponseParams response;
	InitCollisionParams(params, response);
	const double reach = halfHeight * (1 + 2 * NavAgentProps.NavWalkingSearchHeightScale);
	GetWorld()->LineTraceSingleByChannel(
		CachedProjectedNavMeshHitResult, target, target + Down * reach, ECC_WorldStatic, params, response);
	if (!IsWalkable(CachedProjectedNavMeshHitResult))
	{
		SetMovementMode(MOVE_Walking);
		StartNewPhysics(deltaTime, iterations + 1);
		return;
	}
	const double ground = CachedProjectedNavMeshHitResult.ImpactPoint.Z + halfHeight;
	MoveUpdatedComponent(FVector(target.X, target.Y, ground) - start, UpdatedComponent->GetComponentQuat(), false);
	SetBase(CachedProjectedNavMeshHitResult.GetComponent());
}

FVector UCharacterMovementComponent::NewFallVelocity(
	const FVector& initialVelocity, const FVector& gravity, float deltaTime) const
{
	FVector result = initialVelocity + gravity * deltaTime;
	const FVector down = gravity.GetSafeNormal();
	const double limit = FMath::Abs(GetPhysicsVolume()->TerminalVelocity);
	if (const double speed = result | down; speed > limit)
	{
		result += down * (limit - speed);
	}
	return result;
}

FVector UCharacterMovementComponent::GetFallingLateralAcceleration(float deltaTime)
{
	const FVector wanted(Acceleration.X, Acceleration.Y, 0);
	if (wanted.IsZero())
	{
		return wanted;
	}
	return GetAirControl(deltaTime, AirControl, wanted).GetClampedToMaxSize(GetMaxAcceleration());
}

FVector UCharacterMovementComponent::GetAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration)
{
	return fallAcceleration * (tickAirControl != 0 ? BoostAirControl(deltaTime, tickAirControl, fallAcceleration) : 0.f);
}

float UCharacterMovementComponent::BoostAirControl(float, float tickAirControl, const FVector&)
{
	// More air control at low horizontal speed, so that a standing jump still reaches a ledge.
	const bool isSlow = Velocity.SizeSquared2D() < FMath::Square(AirControlBoostVelocityThreshold);
	return AirControlBoostMultiplier > 0 && isSlow ? FMath::Min(1.f, AirControlBoostMultiplier * tickAirControl) : tickAirControl;
}

void UCharacterMovementComponent::PhysFalling(float deltaTime, int32 iterations)
{
	float remaining = deltaTime;
	while (remaining >= MIN_TICK_TIME && iterations < MaxSimulationIterations && HasValidData())
	{
		if (IsInWater() && MovementState.bCanSwim && !bCheatFlying)
		{
			SetMovementMode(DefaultWaterMovementMode);
			StartNewPhysics(remaining, iterations);
			return;
		}
		++iterations;
		bJustTeleported = false;
		const float time = GetSimulationTimeStep(remaining, iterations);
		remaining -= time;
		const FVector before = Velocity;

		// Air control changes only the horizontal velocity, and gravity changes only the vertical velocity.
		const FVector pushed = Acceleration;
		Acceleration = GetFallingLateralAcceleration(time);
		Velocity.Z = 0;
		CalcVelocity(time, FallingLateralFriction, false, GetMaxBrakingDeceleration());
		Acceleration = pushed;
		Velocity.Z = before.Z;
		Velocity = NewFallVelocity(Velocity, FVector(0, 0, GetGravityZ()), time);

		const FVector start = UpdatedComponent->GetComponentLocation();
		const FVector delta = (before + Velocity) * (0.5 * time);
		FHitResult hit;
		SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
		if (!HasValidData())
		{
			return;
		}
		if (!IsFalling())
		{
			StartNewPhysics(remaining + time * (1 - hit.Time), iterations);
			return;
		}
		if (!hit.bBlockingHit)
		{
			continue;
		}
		if (IsValidLandingSpot(UpdatedComponent->GetComponentLocation(), hit))
		{
			// Uses the velocity at the time of the impact, so that fall damage does not depend on the frame rate.
			Velocity = FMath::Lerp(before, Velocity, hit.Time);
			ProcessLanded(hit, remaining + time * (1 - hit.Time), iterations);
			return;
		}

		// Removes the velocity towards the obstacle and slides along it.
		const auto stopAt = [this](const FVector& normal) { Velocity -= normal * FMath::Min(Velocity | normal, 0.); };
		stopAt(hit.Normal);
		HandleImpact(hit, time * (1 - hit.Time), delta);
		SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
		if (!HasValidData() || !IsFalling())
		{
			StartNewPhysics(remaining, iterations);
			return;
		}
		// After sliding along a wall, the character may have reached the floor.
		FFindFloorResult floor;
		FindFloor(UpdatedComponent->GetComponentLocation(), floor);
		const bool isDown = Velocity.Z <= 0 && floor.IsWalkableFloor() && floor.GetDistanceToFloor() <= MAX_FLOOR_DIST;
		if (isDown || (hit.bBlockingHit && IsValidLandingSpot(UpdatedComponent->GetComponentLocation(), hit)))
		{
			ProcessLanded(isDown ? floor.HitResult : hit, remaining, iterations);
			return;
		}
		if (hit.bBlockingHit)
		{
			stopAt(hit.Normal);
			// The character is squeezed between other bodies, so it must not gain more speed than it moves.
			const double speed = FVector::Dist(start, UpdatedComponent->GetComponentLocation()) / time;
			Velocity = Velocity.GetClampedToMaxSize(speed + FMath::Abs(GetGravityZ()) * time);
		}
	}
}

void UCharacterMovementComponent::ProcessLanded(const FHitResult& hit, float remainingTime, int32 iterations)
{
	CharacterOwner->Landed(hit);
	// The fall may have killed the character.
	if (HasValidData() && IsFalling())
	{
		SetPostLandedPhysics(hit);
	}
	StartNewPhysics(remainingTime, iterations);
}

void UCharacterMovementComponent::SetPostLandedPhysics(const FHitResult&)
{
	if (HasValidData())
	{
		SetMovementMode(MovementState.bCanSwim && IsInWater() ? DefaultWaterMovementMode : DefaultLandMovementMode);
	}
}

float UCharacterMovementComponent::ImmersionDepth() const
{
	const APhysicsVolume* const volume = GetPhysicsVolume();
	if (!CharacterOwner || !volume || !volume->bWaterVolume)
	{
		return 0.f;
	}
	// Finds the water surface with a trace from the head to the feet.
	const FVector middle = UpdatedComponent->GetComponentLocation();
	const FVector half(0, 0, CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleHalfHeight());
	FHitResult surface;
	volume->GetBrushComponent()->LineTraceComponent(surface, middle + half, middle - half, FCollisionQueryParams());
	return surface.bStartPenetrating || !surface.bBlockingHit ? 1.f : 1.f - surface.Time;
}

void UCharacterMovementComponent::PhysSwimming(float deltaTime, int32)
{
	const float depth = ImmersionDepth();
	bJustTeleported = false;
	CalcVelocity(deltaTime, 0.5f * GetPhysicsVolume()->FluidFriction * depth, true, GetMaxBrakingDeceleration());
	Velocity.Z += GetGravityZ() * (1 - Buoyancy * depth) * deltaTime;
	if (depth < 1 && Velocity.Z > 0 && Velocity.Z <= GetMaxSpeed())
	{
		// Stops the swimmer's rise when half of the body is above the water.
		constexpr double LeastDepth = 1;
		const double height = 2 * CharacterOwner->GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
		const double aboveMiddle = (depth - 0.5) * height - LeastDepth;
		Velocity.Z = FMath::Clamp(Velocity.Z, 0., FMath::Max(aboveMiddle, 0.) / deltaTime);
	}

	FVector start = UpdatedComponent->GetComponentLocation();
	const FVector delta = Velocity * deltaTime;
	FHitResult hit;
	SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
	if (hit.IsValidBlockingHit() && HasValidData())
	{
		// Steps out of the water if the shore is low enough.
		const FVector level(delta.X, delta.Y, 0);
		const double foot = UpdatedComponent->GetComponentLocation().Z;
		if (FMath::Abs(hit.ImpactNormal.Z) > 0.2 || !StepUp(Down, level * (1 - hit.Time), hit))
		{
			HandleImpact(hit, deltaTime * (1 - hit.Time), delta);
			SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
		}
		else
		{
			// Stepping onto the shore must not count as upward velocity. Otherwise it would throw the swimmer into the air.
			start.Z += UpdatedComponent->GetComponentLocation().Z - foot;
		}
	}
	if (HasValidData() && !bJustTeleported && hit.bBlockingHit)
	{
		Velocity = (UpdatedComponent->GetComponentLocation() - start) / deltaTime;
	}
}

void UCharacterMovementComponent::PhysFlying(float deltaTime, int32)
{
	bJustTeleported = false;
	if (bCheatFlying && Acceleration.IsZero())
	{
		Velocity = FVector::ZeroVector;
	}
	CalcVelocity(deltaTime, 0.5f * GetPhysicsVolume()->FluidFriction, true, GetMaxBrakingDeceleration());

	const FVector start = UpdatedComponent->GetComponentLocation();
	const FVector delta = Velocity * deltaTime;
	FHitResult hit;
	SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
	if (hit.IsValidBlockingHit() && HasValidData())
	{
		HandleImpact(hit, deltaTime * (1 - hit.Time), delta);
		SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
		if (HasValidData() && !bJustTeleported)
		{
			Velocity = (UpdatedComponent->GetComponentLocation() - start) / deltaTime;
		}
	}
}

// Moves the character out of an overlapping body. Tries other directions if the character then overlaps another body.

bool UCharacterMovementComponent::ResolvePenetrationImpl(
	const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation)
{
	const FVector start = UpdatedComponent->GetComponentLocation();
	const auto isFree = [&](const FVector& place)
	{
		return !OverlapTest(
			place, newRotation, UpdatedPrimitive->GetCollisionObjectType(), UpdatedPrimitive->GetCollisionShape(), GetOwner());
	};
	bool hasMoved = Super::ResolvePenetrationImpl(adjustment, hit, newRotation);
	for (int32 side = 1; side < 4 && HasValidData() && !isFree(UpdatedComponent->GetComponentLocation()); ++side)
	{
		// The character still overlaps something. Tries the direction of the adjustment, rotated by 90, 180 and 270 degrees.
		const FVector place = start + FRotator(0, side * 90, 0).RotateVector(adjustment);
		if (isFree(place))
		{
			hasMoved |= MoveUpdatedComponent(
				place - UpdatedComponent->GetComponentLocation(), newRotation, false, nullptr, ETeleportType::TeleportPhysics);
		}
	}
	// Without bJustTeleported, the velocity would be computed from the distance of this correction.
	bJustTeleported |= hasMoved;
	return hasMoved;
}

// Slides the character along a surface. Walls do not push walking characters up. Ceilings do not push them into the floor.

float UCharacterMovementComponent::SlideAlongSurface(
	const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact)
{
	FVector level = normal;
	if (IsMovingOnGround() && normal.Z != 0 && !IsWalkable(hit))
	{
		level = normal.GetSafeNormal2D();
		if (level.IsZero() && IsWalkable(CurrentFloor.HitResult))
		{
			// Where a ramp leads to a level ceiling, the character slides along the line in which the two meet.
			level = CurrentFloor.HitResult.ImpactNormal.GetSafeNormal2D();
		}
	}
	else if (IsSwimming() && normal.Z < 0 && FVector::VectorPlaneProject(delta, normal).Z < FMath::Min(delta.Z, 0.))
	{
		level = normal.GetSafeNormal2D();
	}
	return level.IsZero() ? 0.f : Super::SlideAlongSurface(delta, time, level, hit, handleImpact);
}

void UCharacterMovementComponent::TwoWallAdjust(FVector& delta, const FHitResult& hit, const FVector& oldHitNormal) const
{
	const double length = delta.Size() * (1 - hit.Time);
	Super::TwoWallAdjust(delta, hit, oldHitNormal);
	if (IsMovingOnGround() && delta.Z != 0)
	{
		if (delta.Z > 0 && IsWalkable(hit))
		{
			delta = FollowFloor(FVector(delta.X, delta.Y, 0), hit).GetClampedToMaxSize(length);
		}
		else
		{
			delta.Z = 0;
		}
	}
}
