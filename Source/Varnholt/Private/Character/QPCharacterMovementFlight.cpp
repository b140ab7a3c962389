#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Equipment/QPParachute.h"
#include "GameFramework/PhysicsVolume.h"
#include "Settings/QPLocalSettings.h"
#include "VarnholtLog.h"

// Free flight, and its end on the ground

void UQPCharacterMovementComponent::PhysFlying(float deltaTime, int32 iterations)
{
	if (GetPlayer() && CharacterOwner->IsLocallyControlled() && UQPLocalSettings::Get()->mEnableAutoLanding)
	{
		FFindFloorResult floor;
		FindFloor(UpdatedComponent->GetComponentLocation(), floor, Velocity.IsZero());
		if (floor.IsWalkableFloor() && floor.GetDistanceToFloor() <= MIN_FLOOR_DIST)
		{
			LandSafelyFromFlyingState();
			return;
		}
	}
	Super::PhysFlying(deltaTime, iterations);
}

void UQPCharacterMovementComponent::LandSafelyFromFlyingState()
{
	// Ends the flight. On a client, ClientCheatWalk also notifies the server.
	CharacterOwner->ClientCheatWalk();
	Velocity.Z = 0;
}

// Parachute: opens when the player falls fast and holds the jump key

void UQPCharacterMovementComponent::TryUseParachute(float deltaTime)
{
	if (IsParachuting() && CharacterOwner->HasAuthority() && !FindEquipment<AQPParachute>())
	{
		// The player has unequipped the parachute.
		SetMovementMode(MOVE_Falling);
	}
	if (AQPParachute* const parachute = CharacterOwner->bClientUpdating ? nullptr : FindEquipment<AQPParachute>())
	{
		parachute->SetDeployed(IsParachuting());
	}
	/** Shortest time between opening and closing, in seconds. */
	constexpr float ShortestUse = 1.f;
	mStep.mParachuteTime += deltaTime;
	if (mStep.mParachuteTime <= ShortestUse)
	{
		return;
	}
	if (IsParachuting())
	{
		if (bWantsToCrouch)
		{
			SetMovementMode(MOVE_Falling);
		}
	}
	else if (mIsPressingJump && IsFalling())
	{
		const AQPParachute* const parachute = FindEquipment<AQPParachute>();
		const UQPParachuteSettings* const settings = parachute ? parachute->GetParachuteSettings() : nullptr;
		if (settings && Velocity.Z <= settings->mMinimumVelocityForDeploy)
		{
			SetMovementMode(MOVE_Custom, uint8(ECustomMovementMode::CMM_Parachute));
		}
	}
}

static void ShowParachute(AQPParachute& parachute, const UQPCharacterMovementComponent& movement)
{
	// In the air, the player's own computer shows only the result of each frame (see TryUseParachute). A correction from the server repeats
	// earlier moves, in which the parachute may close and open again.
	const bool isInAir = movement.IsFalling() || movement.IsParachuting();
	if (!isInAir || movement.GetOwner()->GetLocalRole() != ROLE_AutonomousProxy)
	{
		parachute.SetDeployed(movement.IsParachuting());
	}
}

void UQPCharacterMovementComponent::OpenParachute()
{
	mStep.mParachuteTime = 0.f;
	AQPParachute* const parachute = FindEquipment<AQPParachute>();
	if (!parachute)
	{
		// Not an error for a remote player, whose movement mode may be replicated before the parachute.
		UE_CLOG(CharacterOwner->GetLocalRole() != ROLE_SimulatedProxy, LogQPCharacterMovement, Error,
			TEXT("CMM_Parachute movement mode entered while not having the QPParachute equipment!"));
		return;
	}
	mParachuteSettings = parachute->GetParachuteSettings();
	if (!mParachuteSettings)
	{
		UE_LOG(LogQPCharacterMovement, Error, TEXT("Parachute equipment %s does not have ParachuteSettings set!"),
			*parachute->GetFullName());
	}
	ShowParachute(*parachute, *this);
}

void UQPCharacterMovementComponent::CloseParachute()
{
	mStep.mParachuteTime = 0.f;
	mParachuteSettings = nullptr;
	if (AQPParachute* const parachute = FindEquipment<AQPParachute>())
	{
		ShowParachute(*parachute, *this);
	}
}

void UQPCharacterMovementComponent::PhysParachute(float deltaTime, int32 iterations)
{
	float remaining = deltaTime;
	while (mParachuteSettings && remaining >= MIN_TICK_TIME && iterations < MaxSimulationIterations && HasValidData())
	{
		++iterations;
		bJustTeleported = false;
		const float time = GetSimulationTimeStep(remaining, iterations);
		remaining -= time;

		const double fall = Velocity.Z;
		Velocity.Z = 0;
		RestorePreAdditiveRootMotionVelocity();
		// Applies half of the braking before CalcVelocity and half after it. So the step length does not change the result.
		const double braking = mIsPressingJump ? FMath::Exp(-0.5 * mParachuteSettings->mBrakingExponent * time) : 1.;
		Velocity *= braking;
		CalcVelocity(time, GetPhysicsVolume()->FluidFriction, false, mParachuteSettings->mBrakingDeceleration);
		Velocity *= braking;
		// The largest falling speed rises with the horizontal speed.
		const double terminal = FMath::Abs(GetPhysicsVolume()->TerminalVelocity);
		const double limit = FMath::Min(terminal, Velocity.Size2D() * mParachuteSettings->mLateralToTerminalConversionRatio +
													  terminal * mParachuteSettings->mTerminalVelocityMultiplier);
		Velocity.Z = FMath::Max(fall + GetGravityZ() * time, -limit);
		ApplyRootMotionToVelocity(time);
		DecayFormerBaseVelocity(time);

		const FVector start = UpdatedComponent->GetComponentLocation();
		const FVector delta = Velocity * time;
		FHitResult hit;
		SafeMoveUpdatedComponent(delta, UpdatedComponent->GetComponentQuat(), true, hit);
		if (hit.bBlockingHit && HasValidData())
		{
			HandleImpact(hit, time * (1 - hit.Time), delta);
			SlideAlongSurface(delta, 1 - hit.Time, hit.Normal, hit, true);
		}
		if (!HasValidData() || !IsParachuting())
		{
			return;
		}
		if (!bJustTeleported)
		{
			Velocity = (UpdatedComponent->GetComponentLocation() - start) / time;
		}
		FFindFloorResult floor;
		FindFloor(UpdatedComponent->GetComponentLocation(), floor, Velocity.IsZero());
		if (Velocity.Z <= 0 && floor.IsWalkableFloor() && floor.GetDistanceToFloor() <= MIN_FLOOR_DIST)
		{
			SetPostLandedPhysics(floor.HitResult);
			StartNewPhysics(remaining, iterations);
			return;
		}
	}
}
