#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/Controller.h"
#include "GameFramework/PhysicsVolume.h"

// Parts of a step that are the same for all movement modes: control, acceleration and rotation.

namespace
{
	/** Seconds of real time without a message from the client after which the server moves the character itself. */
	constexpr double LongestSilence = 0.5;
}

bool UCharacterMovementComponent::HasValidData() const
{
	return UpdatedComponent && IsValid(CharacterOwner);
}

void UCharacterMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	const FVector input = ConsumeInputVector();
	if (!HasValidData() || ShouldSkipUpdate(deltaTime))
	{
		return;
	}
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	CharacterOwner->CheckStillInWorld();
	if (!HasValidData() || UpdatedComponent->IsSimulatingPhysics())
	{
		return;
	}
	const ENetRole role = CharacterOwner->GetLocalRole();
	const AController* const controller = CharacterOwner->GetController();
	if (role == ROLE_SimulatedProxy)
	{
		SimulateMovement(deltaTime);
		SmoothClientPosition(deltaTime);
	}
	else if (role == ROLE_Authority && controller && !controller->IsLocalController())
	{
		// Collects the forces of all frames until the client sends its next move, because moves arrive irregularly.
		PendingImpulseToApply += PendingForceToApply * deltaTime;
		PendingForceToApply = FVector::ZeroVector;
		if (Exchange(ClientSilence, ClientSilence + GetWorld()->DeltaRealTimeSeconds) > LongestSilence)
		{
			// Without moves from the client, a character on the ground stops until moves arrive again. In the air, it continues to fall.
			if (IsMovingOnGround() && !VelocityBeforeSilence)
			{
				VelocityBeforeSilence = Exchange(Velocity, FVector::ZeroVector);
			}
			Acceleration = FVector::ZeroVector;
			PerformMovement(deltaTime);
		}
		else
		{
			// Otherwise, the character would stay behind a moving vehicle until the next move arrives.
			UpdateBasedMovement(deltaTime);
		}
	}
	else if (controller || bRunPhysicsWithNoController)
	{
		if (role == ROLE_AutonomousProxy)
		{
			ClientUpdatePositionAfterServerUpdate();
		}
		ControlledCharacterMove(input, deltaTime);
	}
}

void UCharacterMovementComponent::ControlledCharacterMove(const FVector& inputVector, float deltaSeconds)
{
	Acceleration = ScaleInputAcceleration(ConstrainInputAcceleration(inputVector));
	UpdateAnalogInput();
	if (CharacterOwner->GetLocalRole() == ROLE_Authority)
	{
		MakeMove(deltaSeconds);
	}
	else
	{
		ReplicateMoveToServer(deltaSeconds, Acceleration);
	}
}

void UCharacterMovementComponent::MakeMove(float deltaTime)
{
	// Divides a long frame into several short moves, because most movement modes calculate a whole move in a single step.
	const int32 steps = FMath::Max(FMath::CeilToInt(deltaTime / MaxSimulationTimeStep - 0.01f), 1);
	const FVector wanted = Acceleration;
	const FVector force = PendingForceToApply;
	for (int32 step = 0; step < steps && HasValidData(); ++step)
	{
		if (step > 0)
		{
			Acceleration = wanted;
			PendingForceToApply += force;
		}
		CharacterOwner->CheckJumpInput(deltaTime / steps);
		PerformMovement(deltaTime / steps);
	}
}

FVector UCharacterMovementComponent::ConstrainInputAcceleration(const FVector& inputAcceleration) const
{
	// A character that walks or falls cannot accelerate up or down.
	const bool isLevel = IsMovingOnGround() || IsFalling();
	return isLevel ? FVector(inputAcceleration.X, inputAcceleration.Y, 0) : inputAcceleration;
}

FVector UCharacterMovementComponent::ScaleInputAcceleration(const FVector& inputAcceleration) const
{
	return inputAcceleration.GetClampedToMaxSize(1) * GetMaxAcceleration();
}

void UCharacterMovementComponent::UpdateAnalogInput()
{
	const float full = GetMaxAcceleration();
	AnalogInputModifier = full > 0 ? FMath::Clamp(float(Acceleration.Size()) / full, 0.f, 1.f) : 0.f;
}

void UCharacterMovementComponent::PerformMovement(float deltaTime)
{
	if (!HasValidData())
	{
		return;
	}
	if (MovementMode == MOVE_None || UpdatedComponent->Mobility != EComponentMobility::Movable)
	{
		ClearAccumulatedForces();
		PendingLaunchVelocity = FVector::ZeroVector;
		return;
	}
	UpdateBasedMovement(deltaTime);

	const FVector oldLocation = UpdatedComponent->GetComponentLocation();
	const FVector oldVelocity = Velocity;
	ApplyAccumulatedForces(deltaTime);
	UpdateCrouch();
	HandlePendingLaunch();

	StartNewPhysics(deltaTime, 0);
	if (!HasValidData())
	{
		return;
	}
	// The step may have changed to a movement mode that does not allow crouching.
	UpdateCrouch();
	CharacterOwner->ClearJumpInput(deltaTime);
	PhysicsRotation(deltaTime);
	OnMovementUpdated(deltaTime, oldLocation, oldVelocity);

	CharacterOwner->SaveBasePlace();
	UpdateComponentVelocity();
	LastUpdateLocation = UpdatedComponent->GetComponentLocation();
}

void UCharacterMovementComponent::StartNewPhysics(float deltaTime, int32 iterations)
{
	if (deltaTime < MIN_TICK_TIME || iterations >= MaxSimulationIterations || !HasValidData())
	{
		return;
	}
	switch (MovementMode)
	{
	case MOVE_Walking:
		PhysWalking(deltaTime, iterations);
		break;
	case MOVE_NavWalking:
		PhysNavWalking(deltaTime, iterations);
		break;
	case MOVE_Falling:
		PhysFalling(deltaTime, iterations);
		break;
	case MOVE_Swimming:
		PhysSwimming(deltaTime, iterations);
		break;
	case MOVE_Flying:
		PhysFlying(deltaTime, iterations);
		break;
	case MOVE_Custom:
		PhysCustom(deltaTime, iterations);
		break;
	default:
		break;
	}
}

void UCharacterMovementComponent::OnMovementUpdated(float, const FVector&, const FVector&) {}

/** Moves a simulated proxy with its last velocity until the next update arrives. The proxy still collides with obstacles. */
void UCharacterMovementComponent::SimulateMovement(float deltaTime)
{
	if (MovementMode == MOVE_None)
	{
		return;
	}
	UpdateBasedMovement(deltaTime);
	const FVector oldLocation = UpdatedComponent->GetComponentLocation();
	const FVector oldVelocity = Velocity;
	// The acceleration is not replicated. Estimates its direction from the velocity. Custom modes get 0, because they would apply the
	// estimate.
	Acceleration = MovementMode == MOVE_Custom ? FVector::ZeroVector : ConstrainInputAcceleration(Velocity).GetSafeNormal();
	if (MovementMode == MOVE_Custom)
	{
		StartNewPhysics(deltaTime, 0);
	}
	else if (IsMovingOnGround())
	{
		if (!Velocity.IsZero())
		{
			MoveAlongFloor(Velocity, deltaTime);
			FindFloor(UpdatedComponent->GetComponentLocation(), CurrentFloor);
			if (CurrentFloor.IsWalkableFloor())
			{
				AdjustFloorHeight();
				SetBase(CurrentFloor.HitResult.GetComponent(), CurrentFloor.HitResult.BoneName);
			}
		}
		else if (!CurrentFloor.IsWalkableFloor())
		{
			// If the character has not moved since it appeared on this client, its floor is still unknown.
			FindFloor(UpdatedComponent->GetComponentLocation(), CurrentFloor);
		}
	}
	else if (!Velocity.IsZero() || IsFalling())
	{
		if (IsFalling())
		{
			Velocity = NewFallVelocity(Velocity, FVector(0, 0, GetGravityZ()), deltaTime);
		}
		const FVector delta = (oldVelocity + Velocity) * (0.5 * deltaTime);
		FHitResult hit;
		SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
		if (hit.IsValidBlockingHit())
		{
			SlideAlongSurface(delta, 1.f - hit.Time, hit.Normal, hit);
		}
	}
	if (HasValidData())
	{
		OnMovementUpdated(deltaTime, oldLocation, oldVelocity);
		CharacterOwner->SaveBasePlace();
		UpdateComponentVelocity();
		LastUpdateLocation = UpdatedComponent->GetComponentLocation();
	}
}

void UCharacterMovementComponent::CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration)
{
	if (deltaTime < MIN_TICK_TIME || !HasValidData())
	{
		return;
	}
	friction = FMath::Max(friction, 0.f);
	const double limit = double(GetMaxSpeed()) * AnalogInputModifier;
	const bool isTooFast = IsExceedingMaxSpeed(float(limit));
	const bool isPushed = !Acceleration.IsZero();
	if (!isPushed || isTooFast)
	{
		const FVector before = Velocity;
		ApplyVelocityBraking(deltaTime, friction, brakingDeceleration);
		if (isTooFast && (Acceleration | before) > 0 && Velocity.SizeSquared() < limit * limit)
		{
			// Braking must not reduce the speed below the limit.
			Velocity = before.GetSafeNormal() * limit;
		}
	}
	else
	{
		// Friction turns the velocity toward the direction of the acceleration.
		const FVector turned = Acceleration.GetSafeNormal() * Velocity.Size();
		Velocity += (turned - Velocity) * FMath::Min(double(deltaTime) * friction, 1.);
	}
	if (fluid)
	{
		Velocity *= 1 - FMath::Min(double(deltaTime) * friction, 1.);
	}
	if (isPushed)
	{
		const double allowed = IsExceedingMaxSpeed(float(limit)) ? Velocity.Size() : limit;
		Velocity = (Velocity + Acceleration * deltaTime).GetClampedToMaxSize(allowed);
	}
}

void UCharacterMovementComponent::ApplyVelocityBraking(float deltaTime, float friction, float brakingDeceleration)
{
	const double speed = Velocity.Size();
	const double drag = FMath::Max(friction, 0.f) * FMath::Max(BrakingFrictionFactor, 0.f);
	const double brake = FMath::Max(brakingDeceleration, 0.f);
	if (speed == 0 || (drag == 0 && brake == 0))
	{
		return;
	}
	// The speed decreases by drag * speed + brake per second. Solved exactly, so that the frame rate does not matter.
	const double slower =
		drag > 0 ? (speed + brake / drag) * FMath::Exp(-drag * deltaTime) - brake / drag : speed - brake * deltaTime;
	constexpr double Standstill = 1;
	Velocity = slower > Standstill ? Velocity * (slower / speed) : FVector::ZeroVector;
}

void UCharacterMovementComponent::PhysicsRotation(float deltaTime)
{
	if (!bOrientRotationToMovement)
	{
		return;
	}
	const auto turn = [](double from, double to, double atMost)
	{
		const double delta = FMath::FindDeltaAngleDegrees(from, to);
		return atMost < 0 ? to : from + FMath::Clamp(delta, -atMost, atMost);
	};
	const FRotator current = UpdatedComponent->GetComponentRotation();
	FRotator step = RotationRate * deltaTime;
	FRotator desired = ComputeOrientToMovementRotation(current, deltaTime, step);
	if (IsMovingOnGround() || IsFalling())
	{
		desired.Pitch = 0;
		desired.Roll = 0;
	}
	const FRotator next(turn(current.Pitch, desired.Pitch, step.Pitch), turn(current.Yaw, desired.Yaw, step.Yaw),
		turn(current.Roll, desired.Roll, step.Roll));
	if (!next.Equals(current, 1e-3))
	{
		MoveUpdatedComponent(FVector::ZeroVector, next, false);
	}
}

FRotator UCharacterMovementComponent::ComputeOrientToMovementRotation(const FRotator& currentRotation, float, FRotator&) const
{
	return Acceleration.IsNearlyZero() ? currentRotation : Acceleration.ToOrientationRotator();
}

void UCharacterMovementComponent::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	const bool wasOnGround = previousMode == MOVE_Walking || previousMode == MOVE_NavWalking;
	if (!IsMovingOnGround())
	{
		CurrentFloor.Clear();
		// Keeps the moving base of a character that jumps above it. The location relative to the base is the same on server and clients.
		if (!IsFalling() || !IsNearBase())
		{
			LeaveBase();
		}
		if (MovementMode == MOVE_None)
		{
			StopMovementImmediately();
		}
	}
	else if (!wasOnGround)
	{
		LeaveBase();
		FindFloor(UpdatedComponent->GetComponentLocation(), CurrentFloor);
		AdjustFloorHeight();
		SetBase(CurrentFloor.HitResult.GetComponent(), CurrentFloor.HitResult.BoneName);
		if (previousMode == MOVE_Falling)
		{
			Velocity -= GetImpartedMovementBaseVelocity();
		}
		Velocity.Z = 0;
	}
	CharacterOwner->OnMovementModeChanged(previousMode, previousCustomMode);
}

void UCharacterMovementComponent::PhysicsVolumeChanged(APhysicsVolume* newVolume)
{
	// Simulated proxies receive their movement mode from the server.
	if (!HasValidData() || CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy || MovementMode == MOVE_None || bCheatFlying)
	{
		return;
	}
	if (newVolume && newVolume->bWaterVolume)
	{
		if (MovementState.bCanSwim)
		{
			SetMovementMode(DefaultWaterMovementMode);
		}
	}
	else if (IsSwimming())
	{
		SetMovementMode(MOVE_Falling);
	}
}

bool UCharacterMovementComponent::CanCrouchInCurrentState() const
{
	return MovementState.bCanCrouch && (IsMovingOnGround() || IsFalling());
}

void UCharacterMovementComponent::UpdateCrouch()
{
	const bool shouldCrouch = bWantsToCrouch && CanCrouchInCurrentState();
	if (shouldCrouch && !IsCrouching())
	{
		Crouch();
	}
	else if (!shouldCrouch && IsCrouching())
	{
		UnCrouch();
	}
}

void UCharacterMovementComponent::Crouch(bool clientSimulation)
{
	if (!HasValidData() || (!clientSimulation && !CanCrouchInCurrentState()))
	{
		return;
	}
	UCapsuleComponent* const capsule = CharacterOwner->GetCapsuleComponent();
	const float radius = capsule->GetUnscaledCapsuleRadius();
	const float standing = capsule->GetUnscaledCapsuleHalfHeight();
	const float adjust = standing - FMath::Max(CrouchedHalfHeight, radius);
	const float scaledAdjust = adjust * float(FMath::Abs(capsule->GetComponentScale().Z));
	capsule->SetCapsuleHalfHeight(standing - adjust);
	if (!clientSimulation)
	{
		CharacterOwner->bIsCrouched = true;
		if (IsMovingOnGround())
		{
			// On the ground the character's feet stay in place, in the air its center does.
			MoveUpdatedComponent(FVector(0, 0, -scaledAdjust), UpdatedComponent->GetComponentQuat(), true);
		}
	}
	SmoothHeightChange(-scaledAdjust);
	CharacterOwner->OnStartCrouch(adjust, scaledAdjust);
}

void UCharacterMovementComponent::UnCrouch(bool clientSimulation)
{
	if (!HasValidData())
	{
		return;
	}
	UCapsuleComponent* const capsule = CharacterOwner->GetCapsuleComponent();
	const float radius = capsule->GetUnscaledCapsuleRadius();
	const float standing =
		GetDefault<ACharacter>(CharacterOwner->GetClass())->GetCapsuleComponent()->GetUnscaledCapsuleHalfHeight();
	const float adjust = standing - capsule->GetUnscaledCapsuleHalfHeight();
	const float scaledAdjust = adjust * float(FMath::Abs(capsule->GetComponentScale().Z));
	if (!clientSimulation)
	{
		const FQuat rotation = UpdatedComponent->GetComponentQuat();
		const FCollisionShape room =
			FCollisionShape::MakeCapsule(capsule->GetScaledCapsuleRadius(), capsule->GetScaledCapsuleHalfHeight() + scaledAdjust);
		const auto fits = [&](float up)
		{
			return !UpdatedComponent->IsCollisionEnabled() ||
				   !OverlapTest(UpdatedComponent->GetComponentLocation() + FVector(0, 0, up), rotation,
					   UpdatedPrimitive->GetCollisionObjectType(), room, CharacterOwner);
		};
		// On the ground, the feet stay in place. In the air, the center does, unless there is too little room.
		float up = scaledAdjust;
		bool isRoom = IsMovingOnGround() ? fits(up) : false;
		for (const float candidate : {0.f, scaledAdjust, -scaledAdjust})
		{
			if (!isRoom && !IsMovingOnGround() && fits(candidate))
			{
				isRoom = true;
				up = candidate;
			}
		}
		if (!isRoom)
		{
			return;
		}
		CharacterOwner->bIsCrouched = false;
		MoveUpdatedComponent(FVector(0, 0, up), rotation, false);
	}
	capsule->SetCapsuleSize(radius, standing);
	SmoothHeightChange(scaledAdjust);
	CharacterOwner->OnEndCrouch(adjust, scaledAdjust);
}
