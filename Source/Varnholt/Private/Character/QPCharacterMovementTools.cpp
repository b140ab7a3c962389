#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Engine/World.h"
#include "Equipment/QPEquipmentZipline.h"
#include "Equipment/QPHookshot.h"
#include "Equipment/QPJetPack.h"
#include "Framework/CollisionChannels.h"

// Effects of equipment on movement: the jet pack lifts the player, the hook pulls.
//
// Before each move, the player's computer decides whether the jet pack is used and whether the hook is held. The server gets both with the
// move, and checks them: there has to be fuel in the tank, and a free path for the hook. Time since the last jump, fuel and hook location
// are part of the state that one step leaves for the next.

// Equipment that affects movement. Client and server have to apply changes in the same movement update (see Push).

static bool MovesItsWearer(const AQPEquipment& tool)
{
	return tool.IsA<AQPJetPack>() || tool.IsA<AQPHookshot>() || tool.GetAdjustedMaxSpeed(1.f) != 1.f ||
		   tool.GetAdjustedZJumpSpeed(1.f) != 1.f;
}

void UQPCharacterMovementComponent::UpdateTools()
{
	uint8 tools = 0;
	ForEachEquipment(
		[&](const AQPEquipment& tool)
		{
			const int32 slot = int32(tool.mEquipmentSlot);
			if (MovesItsWearer(tool))
			{
				mMovingTools.SetNum(int32(EEquipmentSlot::ES_MAX));
				mMovingTools[slot] = tool.GetClass()->GetDefaultObject<AQPEquipment>();
				tools |= 1 << slot;
			}
		});
	if (CharacterOwner->GetLocalRole() == ROLE_AutonomousProxy)
	{
		// The owning client waits for the server, so that both change the equipment in the same movement update.
		return;
	}
	if (!CharacterOwner->HasAuthority() || !CharacterOwner->IsPlayerControlled() || CharacterOwner->IsLocallyControlled())
	{
		mStep.mTools = tools;
		mToldTools.Reset();
	}
	else if (mToldTools != tools)
	{
		mToldTools = tools;
		FQPPush push;
		push.bIsTools = true;
		push.Tools = tools;
		Push(push);
	}
}

void UQPCharacterMovementComponent::ForEachMovingTool(TFunctionRef<void(const AQPEquipment&)> function) const
{
	for (int32 slot = 0; slot < mMovingTools.Num(); ++slot)
	{
		if (mMovingTools[slot] && mStep.mTools & (1 << slot))
		{
			function(*mMovingTools[slot]);
		}
	}
}

void UQPCharacterMovementComponent::DecideOnTools()
{
	const AQPJetPack* const pack = FindMovingTool<AQPJetPack>();
	mUsesPack = pack && mIsPressingJump && CanThrust(*pack);

	AQPHookshot* const hookshot = FindEquipment<AQPHookshot>();
	const AQPEquipmentZipline* const zipline = FindEquipment<AQPEquipmentZipline>();
	mStep.mView = CharacterOwner->GetControlRotation();
	mHoldsOn = (hookshot && hookshot->ShouldHold(mHoldsOn)) || (zipline && zipline->GetWantToGrab());
}

FVector UQPCharacterMovementComponent::GetStepEyes() const
{
	// Does not use the camera, because its location differs between client and server.
	constexpr double EyesAboveMiddle = 64;
	return UpdatedComponent->GetComponentLocation() + FVector(0, 0, EyesAboveMiddle);
}

float UQPCharacterMovementComponent::GetFuel(const AQPJetPack& pack) const
{
	const bool isKnown = CharacterOwner->HasAuthority() && pack.IsEquipped();
	return isKnown || mStep.mFuel < 0.f ? pack.GetCurrentFuel() : mStep.mFuel;
}

bool UQPCharacterMovementComponent::CanThrust(const AQPJetPack& pack) const
{
	const UQPJetPackFuelParameters* const fuel = pack.GetCurrentFuelParameters();
	return fuel && IsFalling() && GetFuel(pack) > 0.f && mStep.mThrustCooldown <= 0.f &&
		   mStep.mTimeSinceJump >= fuel->mJumpBeforeThrustTime;
}

void UQPCharacterMovementComponent::TickJetPack(float deltaTime)
{
	mStep.mTimeSinceJump += deltaTime;
	mStep.mThrustCooldown = FMath::Max(mStep.mThrustCooldown - deltaTime, 0.f);
	if (!IsFalling())
	{
		// A negative value means that GetFuel returns the replicated fuel of the jetpack, which the server refills on the ground.
		mStep.mFuel = -1.f;
	}
	const AQPJetPack* const pack = FindMovingTool<AQPJetPack>();
	AQPJetPack* const worn = FindEquipment<AQPJetPack>();
	mIsThrusting = pack && mUsesPack && CanThrust(*pack);
	if (mIsThrusting)
	{
		const UQPJetPackFuelParameters& fuel = *pack->GetCurrentFuelParameters();
		const float left = FMath::Max(GetFuel(*pack) - fuel.mMaxFuel * fuel.mFuelConsumeRate * deltaTime, 0.f);
		if (left <= 0.f)
		{
			mStep.mThrustCooldown = fuel.mThrustCooldownDefault;
		}
		if (worn && CharacterOwner->HasAuthority())
		{
			worn->SetCurrentFuel(left);
		}
		mStep.mFuel = left;
	}
	if (worn && !CharacterOwner->bClientUpdating)
	{
		worn->SetIsThrusting(mIsThrusting);
	}
}

FVector UQPCharacterMovementComponent::GetThrustVelocity(FVector velocity, const FVector& gravity, float deltaTime) const
{
	// Splits long frames into short steps, because the thrust depends on the current speed.
	constexpr float StepsPerSecond = 60;
	const AQPJetPack* const pack = FindMovingTool<AQPJetPack>();
	const int32 steps = FMath::Max(FMath::CeilToInt(deltaTime * StepsPerSecond - 0.01f), 1);
	for (int32 step = 0; step < steps; ++step)
	{
		velocity = Super::NewFallVelocity(velocity, gravity, deltaTime / steps);
		if (pack)
		{
			pack->CalculateVelocityWhenThrusting(velocity, deltaTime / steps);
		}
	}
	return velocity;
}

float UQPCharacterMovementComponent::BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration)
{
	const float control = Super::BoostAirControl(deltaTime, tickAirControl, fallAcceleration);
	const AQPJetPack* const pack = mIsThrusting ? FindMovingTool<AQPJetPack>() : nullptr;
	return pack ? pack->BoostAirControl(deltaTime, control, fallAcceleration) : control;
}

void UQPCharacterMovementComponent::TickHook(float deltaTime)
{
	const AQPHookshot* const hookshot = FindMovingTool<AQPHookshot>();
	AQPHookshot* const worn = FindEquipment<AQPHookshot>();
	const bool wasHolding = Exchange(mStep.mWasHoldingOn, mHoldsOn);
	if (hookshot && worn && mHoldsOn && !wasHolding)
	{
		ThrowHook(*worn);
	}
	/** Distance from the hook at which the hookshot stops pulling the player, in cm */
	constexpr double NearEnough = 130;
	const FVector way = mStep.mHookLocation - UpdatedComponent->GetComponentLocation();
	if (!hookshot || !mHoldsOn || way.Size() <= NearEnough)
	{
		mStep.mHookLocation = FVector::ZeroVector;
	}
	if (mStep.mHookLocation.IsZero())
	{
		if (worn && !CharacterOwner->bClientUpdating)
		{
			worn->OnReleased();
		}
		return;
	}
	if (IsMovingOnGround())
	{
		SetMovementMode(MOVE_Falling);
	}
	const FVector direction = way.GetSafeNormal();
	const FVector aside = Velocity - direction * (Velocity | direction);
	Velocity +=
		direction * (hookshot->GetAccelRate() * deltaTime) - aside.GetClampedToMaxSize(hookshot->GetBrakeAccelRate() * deltaTime);
}

void UQPCharacterMovementComponent::ThrowHook(AQPHookshot& hookshot)
{
	const bool isFirstTime = !CharacterOwner->bClientUpdating;
	mStep.mHookLocation = FVector::ZeroVector;
	if (CharacterOwner->HasAuthority() && !hookshot.CanAffordUse())
	{
		return;
	}
	const FVector eyes = GetStepEyes();
	const FVector end = eyes + mStep.mView.Vector() * hookshot.GetMaxHookDistance();
	FHitResult hit;
	const bool holds = GetWorld()->LineTraceSingleByChannel(
						   hit, eyes, end, WeaponChannel, FCollisionQueryParams(TEXT("Hook"), false, CharacterOwner)) &&
					   IsValid(hit.GetActor());
	if (holds)
	{
		// Replaces a hit exactly at the origin, because zero means that there is no hook.
		mStep.mHookLocation = hit.ImpactPoint.IsZero() ? FVector::UpVector : hit.ImpactPoint;
		if (CharacterOwner->HasAuthority())
		{
			hookshot.ChargeForUse();
		}
	}
	if (isFirstTime)
	{
		hookshot.OnThrown(holds, hit);
	}
}
