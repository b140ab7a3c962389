#include "GameFramework/CharacterMovementComponent.h"

#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"
#include "GameFramework/Controller.h"
#include "GameFramework/PhysicsVolume.h"

UCharacterMovementComponent::UCharacterMovementComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	NavAgentProps.bCanWalk = true;
	NavAgentProps.bCanJump = true;
	NavAgentProps.bCanSwim = true;
	ResetMoveState();
}

UCharacterMovementComponent::~UCharacterMovementComponent()
{
	delete ClientPredictionData;
}

void UCharacterMovementComponent::PostLoad()
{
	Super::PostLoad();
	SetWalkableFloorAngle(WalkableFloorAngle);
}

void UCharacterMovementComponent::SetWalkableFloorAngle(float degrees)
{
	WalkableFloorAngle = FMath::Clamp(degrees, 0.f, 90.f);
	WalkableFloorZ = FMath::Cos(FMath::DegreesToRadians(WalkableFloorAngle));
}

void UCharacterMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	Super::SetUpdatedComponent(component);
	CharacterOwner = Cast<ACharacter>(PawnOwner);
	if (!component)
	{
		StopMovementImmediately();
	}
}

void UCharacterMovementComponent::StopMovementImmediately()
{
	Super::StopMovementImmediately();
	Acceleration = FVector::ZeroVector;
	ClearAccumulatedForces();
	PendingLaunchVelocity = FVector::ZeroVector;
}

void UCharacterMovementComponent::SetMovementMode(EMovementMode newMode, uint8 newCustomMode)
{
	newCustomMode = newMode == MOVE_Custom ? newCustomMode : 0;
	if (MovementMode == newMode && CustomMovementMode == newCustomMode)
	{
		return;
	}
	const EMovementMode previousMode = MovementMode;
	const uint8 previousCustomMode = CustomMovementMode;
	MovementMode = newMode;
	CustomMovementMode = newCustomMode;
	if (CharacterOwner)
	{
		OnMovementModeChanged(previousMode, previousCustomMode);
	}
}

void UCharacterMovementComponent::SetDefaultMovementMode()
{
	if (MovementState.bCanSwim && IsInWater())
	{
		SetMovementMode(DefaultWaterMovementMode);
		return;
	}
	const double fallSpeed = Velocity.Z;
	SetMovementMode(DefaultLandMovementMode);
	if (MovementMode == MOVE_Walking && !CurrentFloor.IsWalkableFloor())
	{
		Velocity.Z = fallSpeed;
		SetMovementMode(MOVE_Falling);
	}
}

bool UCharacterMovementComponent::IsMovingOnGround() const
{
	return (MovementMode == MOVE_Walking || MovementMode == MOVE_NavWalking) && UpdatedComponent;
}

bool UCharacterMovementComponent::IsCrouching() const
{
	return CharacterOwner && CharacterOwner->bIsCrouched;
}

uint8 UCharacterMovementComponent::PackNetworkMovementMode() const
{
	return MovementMode == MOVE_Custom ? uint8(MOVE_MAX + CustomMovementMode) : uint8(MovementMode);
}

void UCharacterMovementComponent::ApplyNetworkMovementMode(uint8 receivedMode)
{
	if (receivedMode < MOVE_MAX)
	{
		SetMovementMode(EMovementMode(receivedMode));
	}
	else
	{
		SetMovementMode(MOVE_Custom, uint8(receivedMode - MOVE_MAX));
	}
}

float UCharacterMovementComponent::GetMaxSpeed() const
{
	switch (MovementMode)
	{
	case MOVE_Walking:
	case MOVE_NavWalking:
		return IsCrouching() ? MaxWalkSpeedCrouched : MaxWalkSpeed;
	case MOVE_Falling:
		return MaxWalkSpeed;
	case MOVE_Swimming:
		return MaxSwimSpeed;
	case MOVE_Flying:
		return MaxFlySpeed;
	case MOVE_Custom:
		return MaxCustomMovementSpeed;
	default:
		return 0.f;
	}
}

float UCharacterMovementComponent::GetMaxBrakingDeceleration() const
{
	switch (MovementMode)
	{
	case MOVE_Walking:
	case MOVE_NavWalking:
		return BrakingDecelerationWalking;
	case MOVE_Falling:
		return BrakingDecelerationFalling;
	case MOVE_Swimming:
		return BrakingDecelerationSwimming;
	case MOVE_Flying:
		return BrakingDecelerationFlying;
	default:
		return 0.f;
	}
}

float UCharacterMovementComponent::GetGravityZ() const
{
	return Super::GetGravityZ() * GravityScale;
}

float UCharacterMovementComponent::GetSimulationTimeStep(float remainingTime, int32 iterations) const
{
	if (remainingTime > MaxSimulationTimeStep && iterations < MaxSimulationIterations)
	{
		// Two equal steps are more accurate than a long and a very short one.
		remainingTime = FMath::Min(MaxSimulationTimeStep, remainingTime * 0.5f);
	}
	return FMath::Max(MIN_TICK_TIME, remainingTime);
}

void UCharacterMovementComponent::AddImpulse(FVector impulse, bool velocityChange)
{
	if (MovementMode != MOVE_None && IsActive() && !impulse.ContainsNaN())
	{
		PendingImpulseToApply += velocityChange ? impulse : impulse / FMath::Max(Mass, 1e-3f);
	}
}

void UCharacterMovementComponent::AddForce(FVector force)
{
	if (MovementMode != MOVE_None && IsActive() && !force.ContainsNaN())
	{
		PendingForceToApply += force / FMath::Max(Mass, 1e-3f);
	}
}

void UCharacterMovementComponent::ApplyAccumulatedForces(float deltaSeconds)
{
	const FVector change = PendingImpulseToApply + PendingForceToApply * deltaSeconds;
	if (IsMovingOnGround() && change.Z + GetGravityZ() * deltaSeconds > 0)
	{
		// The force lifts the character off the ground.
		SetMovementMode(MOVE_Falling);
	}
	Velocity += change;
	ClearAccumulatedForces();
}

void UCharacterMovementComponent::ClearAccumulatedForces()
{
	PendingImpulseToApply = FVector::ZeroVector;
	PendingForceToApply = FVector::ZeroVector;
}

void UCharacterMovementComponent::Launch(const FVector& launchVelocity)
{
	if (MovementMode != MOVE_None && IsActive() && CharacterOwner)
	{
		PendingLaunchVelocity = launchVelocity;
	}
}

bool UCharacterMovementComponent::HandlePendingLaunch()
{
	if (PendingLaunchVelocity.IsZero() || !CharacterOwner)
	{
		return false;
	}
	// Sets the mode first, because this may change Velocity, which the next line overwrites.
	SetMovementMode(MOVE_Falling);
	Velocity = PendingLaunchVelocity;
	PendingLaunchVelocity = FVector::ZeroVector;
	return true;
}

bool UCharacterMovementComponent::CanAttemptJump() const
{
	return MovementState.bCanJump && !bWantsToCrouch && (IsMovingOnGround() || IsFalling());
}

bool UCharacterMovementComponent::DoJump(bool)
{
	// A character that can only move in a horizontal plane cannot jump.
	const bool mayRise = !bConstrainToPlane || FMath::Abs(PlaneConstraintNormal.Z) != 1;
	if (!CharacterOwner || !CharacterOwner->CanJump() || !mayRise)
	{
		return false;
	}
	Velocity.Z = FMath::Max(Velocity.Z, double(GetMaxJumpZVelocity()));
	SetMovementMode(MOVE_Falling);
	return true;
}
