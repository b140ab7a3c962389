#include "Character/QPCharacterMovementComponent.h"

#include "Buildables/QPLadderComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Curves/CurveFloat.h"
#include "Engine/World.h"
#include "Environment/QPRiver.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHoverPack.h"
#include "Equipment/QPParachute.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Misc/CoreGlobals.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "Player/QPPlayerCinematicDriver.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPTutorialIntroManager.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

UQPCharacterMovementComponent::UQPCharacterMovementComponent()
{
	NavAgentProps.bCanCrouch = true;
	ResetMoveState();
}

AQPCharacterPlayer* UQPCharacterMovementComponent::GetPlayer() const
{
	return Cast<AQPCharacterPlayer>(CharacterOwner);
}

void UQPCharacterMovementComponent::ForEachEquipment(TFunctionRef<void(AQPEquipment&)> function) const
{
	if (const AQPCharacterPlayer* const player = GetPlayer())
	{
		for (AQPEquipment* const equipment : player->GetActiveEquipments())
		{
			if (IsValid(equipment) && equipment->IsEquipped())
			{
				function(*equipment);
			}
		}
	}
}

void UQPCharacterMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	const AQPCharacterPlayer* const player = GetPlayer();
	if (player && player->HasAuthority() && !player->GetController() && !player->GetCinematicDriver())
	{
		WaitForPlayer();
	}
	UpdateTools();
	/** Maximum time that a client may take to apply a push (FQPPush), in seconds. */
	constexpr double LongestWait = 2;
	if (CharacterOwner->HasAuthority() && !mPushes.IsEmpty() && GetWorld()->GetTimeSeconds() > mLastPushTime + LongestWait)
	{
		TakeNextPush();
	}
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	ExecuteDeferredCollisionChange();
	if (mIsSliding && CharacterOwner->IsLocallyControlled())
	{
		CharacterOwner->AddMovementInput(CharacterOwner->GetActorForwardVector());
	}
	if (mAutoReleaseSprint && !mHoldSprint && GetWantsToSprint() && GetVelocityOnFloor().Size2D() <= 0.0001)
	{
		SetWantsToSprintAndHoldSprint(false, false, mAutoReleaseSprint);
	}
}

void UQPCharacterMovementComponent::WaitForPlayer()
{
	// Without a player, the character still falls if its floor disappears. A character inside a new building stays there. Searches for the
	// floor only once per second, because hundreds of characters may wait where players start, and each search has to skip all others.
	constexpr uint64 framesBetween = 30;
	FFindFloorResult floor;
	const bool isSearching = IsWalking() && (GFrameCounter + GetUniqueID()) % framesBetween == 0;
	if (isSearching)
	{
		FindFloor(UpdatedComponent->GetComponentLocation(), floor);
	}
	const bool hasNoFloor = isSearching && !floor.IsWalkableFloor() && !floor.HitResult.bStartPenetrating;
	const bool isInAir = (hasNoFloor || IsFalling() || IsParachuting() || IsHovering() || IsOnZipline()) &&
						 !CharacterOwner->GetAttachParentActor();
	if (!isInAir && !Velocity.IsZero())
	{
		// A character without a player stands still. With a velocity other than zero, clients would continue to move it.
		StopMovementImmediately();
		mStep = {};
		mPushes.Reset();
		UpdateSlideHeight();
	}
	// Lets the character fall only if the world below it is loaded.
	FWorldPartitionStreamingQuerySource below(UpdatedComponent->GetComponentLocation());
	below.Radius = 2000.f;
	bRunPhysicsWithNoController = isInAir && GetWorld()->GetSubsystem<UWorldPartitionSubsystem>()->IsStreamingCompleted(
												 EWorldPartitionRuntimeCellState::Activated, {below}, false);
}

void UQPCharacterMovementComponent::ControlledCharacterMove(const FVector& inputVector, float deltaSeconds)
{
	TakeNextPush();
	UpdateSprintAndSlide();
	DecideOnTools();
	Super::ControlledCharacterMove(inputVector, deltaSeconds);
}

void UQPCharacterMovementComponent::PerformMovement(float deltaTime)
{
	if (HasValidData() && MovementMode != MOVE_None)
	{
		BeginPush();
		TryGrabLadder();
		TryUseParachute(deltaTime);
		TickHoverPack(deltaTime);
		TickJetPack(deltaTime);
		TickHook(deltaTime);
		TickZipline(deltaTime);
	}
	Super::PerformMovement(deltaTime);
}

void UQPCharacterMovementComponent::StartNewPhysics(float deltaTime, int32 iterations)
{
	if (MovementMode == MOVE_Swimming && CharacterOwner)
	{
		Velocity += AQPRiver::GetPushOn(*CharacterOwner) * deltaTime;
	}
	Super::StartNewPhysics(deltaTime, iterations);
	ExecuteDeferredCollisionChange();
}

void UQPCharacterMovementComponent::OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity)
{
	Super::OnMovementUpdated(deltaSeconds, oldLocation, oldVelocity);
	TickLedgeClimb(deltaSeconds);
	TickSlide(deltaSeconds);
	UpdateZiplineEffects();
}

// Movement modes

/** Returns true if the standing character would overlap an obstacle. Ignores tubes, because the character may be traveling through one. */
bool UQPCharacterMovementComponent::HasNoRoomToStand() const
{
	TArray<FOverlapResult> found;
	FCollisionQueryParams params;
	params.AddIgnoredActor(CharacterOwner);
	GetWorld()->OverlapMultiByChannel(found, UpdatedComponent->GetComponentLocation(), UpdatedComponent->GetComponentQuat(),
		UpdatedPrimitive->GetCollisionObjectType(), UpdatedPrimitive->GetCollisionShape(), params);
	return found.ContainsByPredicate(
		[](const FOverlapResult& one) { return one.bBlockingHit && !Cast<IQPPipeHyperInterface>(one.GetActor()); });
}

void UQPCharacterMovementComponent::SetDefaultMovementMode()
{
	const AQPCharacterPlayer* const player = GetPlayer();
	const AQPPlayerController* const controller = player ? player->GetQPPlayerController() : nullptr;
	// After Hold(), the character cannot move until Release() is called.
	const bool isHeld = player && player->IsHeld();
	if (isHeld || (controller && controller->IsRespawning()))
	{
		return;
	}
	if (!IsCrouching() && HasNoRoomToStand())
	{
		// Crouches, because there is no room to stand. Crouch only works while walking or falling.
		SetMovementMode(MOVE_Falling);
		Crouch();
	}
	Super::SetDefaultMovementMode();
}

static FString GetModeName(int32 mode)
{
	return StaticEnum<EMovementMode>()->GetNameStringByValue(mode);
}

static FString GetCustomModeName(uint8 mode)
{
	return StaticEnum<ECustomMovementMode>()->GetNameStringByValue(mode);
}

void UQPCharacterMovementComponent::OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode)
{
	if (previousCustomMode == 0 && CustomMovementMode == 0)
	{
		UE_LOG(LogQPCharacterMovement, Log, TEXT("-> On Movement mode changed: %s -> %s (%s)"), *GetModeName(previousMode),
			*GetModeName(MovementMode), ToString(GetWorld()->GetNetMode()));
	}
	else
	{
		UE_LOG(LogQPCharacterMovement, Log, TEXT("-> On Movement mode changed: %s:%s -> %s:%s (%s)"), *GetModeName(previousMode),
			*GetCustomModeName(previousCustomMode), *GetModeName(MovementMode), *GetCustomModeName(CustomMovementMode),
			ToString(GetWorld()->GetNetMode()));
	}
	Super::OnMovementModeChanged(previousMode, previousCustomMode);
	if (previousMode == MOVE_Falling)
	{
		mStep.mLedgeClimbTime = 0.f;
	}
	if (IsWalking() && GetConveyorVelocity().IsZero())
	{
		// Limits mConveyorBaseVelocity to the part that Velocity still contains, for example after a jump.
		const FVector direction = mStep.mConveyorBaseVelocity.GetSafeNormal();
		mStep.mConveyorBaseVelocity = direction * FMath::Clamp(Velocity | direction, 0., mStep.mConveyorBaseVelocity.Size());
	}
	if (AQPCharacterPlayer* const player = GetPlayer())
	{
		player->UpdateEquipmentVisibility();
		ForEachEquipment([&](AQPEquipment& equipment)
			{ equipment.OnCharacterMovementModeChanged(previousMode, previousCustomMode, MovementMode, CustomMovementMode); });
		LeaveMode(*player, previousMode, ECustomMovementMode(previousCustomMode));
		EnterMode(*player);
	}
}

bool UQPCharacterMovementComponent::HasFreeHands() const
{
	return MovementMode != MOVE_Swimming && CustomMovementMode != uint8(ECustomMovementMode::CMM_PipeHyper);
}

/** Returns the input that is disabled while swimming or in a tube. During the tutorial, adds input that the tutorial disables. */
static FDisabledInputGate GetGate(const AQPPlayerController& controller, bool isSwimming)
{
	FDisabledInputGate gate;
	if (controller.IsInTutorialMode())
	{
		gate = AQPTutorialIntroManager::Get(&controller)->GetInputGatesFromTutorialLevel();
		gate.mCrouch = gate.mChat = gate.mUse = gate.mVehicleRecording = gate.mPhotoMode = false;
	}
	else if (!isSwimming)
	{
		gate.mInventory = gate.mFlashLight = true;
	}
	gate.mDismantle = gate.mResourceScanner = gate.mBuildGun = true;
	if (isSwimming)
	{
		gate.mHotbar = true;
	}
	else
	{
		gate.mJump = gate.mUse = true;
	}
	return gate;
}

void UQPCharacterMovementComponent::LeaveMode(AQPCharacterPlayer& player, EMovementMode mode, ECustomMovementMode customMode)
{
	const bool wasInTube = customMode == ECustomMovementMode::CMM_PipeHyper;
	if (wasInTube)
	{
		MovementState.bCanSwim = true;
		mPendingCollisionChange = ECollisionChange::Enable;
		ForgetPipe();
	}
	else if (customMode == ECustomMovementMode::CMM_Ladder)
	{
		mOnLadder = nullptr;
	}
	else if (customMode == ECustomMovementMode::CMM_Parachute)
	{
		CloseParachute();
	}
	else if (customMode == ECustomMovementMode::CMM_Zipline)
	{
		LeaveZipline();
		player.OnZiplineEnded();
	}
	if (mode == MOVE_Swimming || wasInTube)
	{
		player.ReEquipExistingEquipment();
		if (AQPPlayerController* const controller = player.GetQPPlayerController(); controller && player.IsLocallyControlled())
		{
			controller->ResetDisabledInputGate();
		}
	}
}

void UQPCharacterMovementComponent::EnterMode(AQPCharacterPlayer& player)
{
	const bool isSwimming = MovementMode == MOVE_Swimming;
	const bool isInTube = CustomMovementMode == uint8(ECustomMovementMode::CMM_PipeHyper);
	if (isSwimming || isInTube)
	{
		if (player.HasAuthority())
		{
			// Other equipment is equipped again afterwards, but the build gun would open its menu.
			player.UnequipBuildGun();
		}
		AQPEquipment* const tool = player.GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetEquipmentInInventory();
		if (player.GetActiveEquipments().Contains(tool))
		{
			player.UnequipEquipment(tool);
		}
		if (AQPPlayerController* const controller = player.GetQPPlayerController(); controller && player.IsLocallyControlled())
		{
			controller->SetDisabledInputGate(GetGate(*controller, isSwimming));
		}
	}
	if (MovementMode == MOVE_Custom)
	{
		switch (ECustomMovementMode(CustomMovementMode))
		{
		case ECustomMovementMode::CMM_PipeHyper:
			MovementState.bCanSwim = false;
			mPendingCollisionChange = ECollisionChange::Disable;
			break;
		case ECustomMovementMode::CMM_Zipline:
			player.OnZiplineStarted();
			break;
		case ECustomMovementMode::CMM_Hover:
		case ECustomMovementMode::CMM_HoverSlowFall:
			break;
		case ECustomMovementMode::CMM_Parachute:
			OpenParachute();
			break;
		default:
			Velocity = FVector::ZeroVector;
		}
	}
}

void UQPCharacterMovementComponent::ExecuteDeferredCollisionChange()
{
	if (mPendingCollisionChange == ECollisionChange::None)
	{
		return;
	}
	const bool isEnabled = mPendingCollisionChange == ECollisionChange::Enable;
	mPendingCollisionChange = ECollisionChange::None;
	AQPCharacterPlayer* const player = GetPlayer();
	if (player && player->GetActorEnableCollision() != isEnabled)
	{
		player->SetActorEnableCollision(isEnabled);
		if (AQPPlayerController* const controller = player->GetQPPlayerController())
		{
			controller->SetActorEnableCollision(isEnabled);
		}
	}
}

void UQPCharacterMovementComponent::PhysCustom(float deltaTime, int32 iterations)
{
	Super::PhysCustom(deltaTime, iterations);
	const AQPCharacterPlayer* const player = GetPlayer();
	// Clients calculate the trips of other players through hypertubes, but only while a player controls the character.
	const bool isTravelling = IsInHyperPipe() && player && player->IsPossessed();
	if (CharacterOwner->GetLocalRole() == ROLE_SimulatedProxy && !isTravelling)
	{
		GoOnAsSeen(deltaTime);
		return;
	}
	switch (ECustomMovementMode(CustomMovementMode))
	{
	case ECustomMovementMode::CMM_Ladder:
		PhysLadder(deltaTime, iterations);
		break;
	case ECustomMovementMode::CMM_PipeHyper:
		PhysPipe(deltaTime);
		break;
	case ECustomMovementMode::CMM_Zipline:
		PhysZipline(deltaTime);
		break;
	case ECustomMovementMode::CMM_Hover:
	case ECustomMovementMode::CMM_HoverSlowFall:
		PhysHover(deltaTime);
		break;
	case ECustomMovementMode::CMM_Parachute:
		PhysParachute(deltaTime, iterations);
		break;
	case ECustomMovementMode::CMM_Cinematic:
		PhysCinematic(deltaTime, iterations);
		break;
	default:
		break;
	}
}

/** Moves a remote player. Replication sends the movement mode and the velocity, but not the ladder, the parachute or the wire. */
void UQPCharacterMovementComponent::GoOnAsSeen(float deltaTime)
{
	if (IsClimbingOnLadder() && !IsValid(mOnLadder))
	{
		mOnLadder = FindLadderInReach();
	}
	if (IsParachuting() && !mParachuteSettings)
	{
		OpenParachute();
	}
	if (IsOnZipline())
	{
		ShowZipline();
	}
	FHitResult hit;
	SafeMoveUpdatedComponent(Velocity * deltaTime, UpdatedComponent->GetComponentQuat(), true, hit);
}

/** Moves a player in a cut scene with the velocity that the cinematic driver has set, without gravity or floor. */
void UQPCharacterMovementComponent::PhysCinematic(float deltaTime, int32 iterations)
{
	float remaining = deltaTime;
	while (remaining >= MIN_TICK_TIME && iterations < MaxSimulationIterations)
	{
		++iterations;
		const float time = GetSimulationTimeStep(remaining, iterations);
		remaining -= time;
		bJustTeleported = false;
		const FVector before = Velocity;
		RestorePreAdditiveRootMotionVelocity();
		ApplyRootMotionToVelocity(time);
		DecayFormerBaseVelocity(time);
		FHitResult hit;
		SafeMoveUpdatedComponent((before + Velocity) * (0.5 * time), UpdatedComponent->GetComponentQuat(), true, hit);
	}
}

FRotator UQPCharacterMovementComponent::ComputeOrientToMovementRotation(
	const FRotator& currentRotation, float deltaTime, FRotator& deltaRotation) const
{
	const AQPCharacterPlayer* const player = GetPlayer();
	const UQPPlayerCinematicDriver* const driver = player ? player->GetCinematicDriver() : nullptr;
	return driver ? driver->GetDesiredRotation(currentRotation)
				  : Super::ComputeOrientToMovementRotation(currentRotation, deltaTime, deltaRotation);
}

float UQPCharacterMovementComponent::GetMaxSpeed() const
{
	if (IsParachuting() && mParachuteSettings)
	{
		return mIsSprinting ? mParachuteSettings->mShiftStrafeMaxSpeed : mParachuteSettings->mStrafeMaxSpeed;
	}
	if (IsHovering())
	{
		const AQPHoverPack* const pack = FindEquipment<AQPHoverPack>();
		return (pack ? pack : GetDefault<AQPHoverPack>())->GetMaxSpeed(mIsSprinting);
	}
	if (mIsSliding && mSlideCurve)
	{
		return mSlideCurve->GetFloatValue(mStep.mSlideTime) * GetSprintSpeed();
	}
	return mIsSprinting ? GetSprintSpeed() : Super::GetMaxSpeed();
}

float UQPCharacterMovementComponent::GetSprintSpeed() const
{
	float speed = mMaxSprintSpeed;
	ForEachMovingTool([&speed](const AQPEquipment& tool) { speed = tool.GetAdjustedMaxSpeed(speed); });
	return speed;
}

void UQPCharacterMovementComponent::CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration)
{
	if (IsFlying())
	{
		const float rise = mIsSprinting ? mVerticalFlyingSprintSpeed : mVerticalFlyingSpeed;
		Velocity = Acceleration.GetSafeNormal2D() * (mIsSprinting ? mMaxFlySprintSpeed : MaxFlySpeed);
		Velocity.Z = (mIsPressingJump ? rise : 0.f) - (bWantsToCrouch ? rise : 0.f);
		return;
	}
	if (IsWalking())
	{
		// Removes the velocity of the belt first, so that friction and acceleration do not act on it.
		Velocity -= mStep.mConveyorBaseVelocity;
	}
	Super::CalcVelocity(deltaTime, friction, fluid, brakingDeceleration);
	if (IsSwimming())
	{
		Super::CalcVelocity(deltaTime, friction, fluid, brakingDeceleration);
	}
	HoldSlideVelocity();
	mBaseVelocity = Velocity;
	if (IsWalking())
	{
		mStep.mConveyorBaseVelocity = GetConveyorVelocity();
		Velocity += mStep.mConveyorBaseVelocity;
	}
	else if (IsClimbingOnLadder() && mOnLadder)
	{
		const FVector up = mOnLadder->GetCachedUpVector();
		const double speed = Velocity | up;
		Velocity += up * (FMath::Clamp(speed, -double(mClimbSpeed), double(mClimbSpeed)) - speed);
	}
}

FVector UQPCharacterMovementComponent::GetConveyorVelocity() const
{
	const UPrimitiveComponent* const base = GetMovementBase();
	const AQPBuildableConveyorBelt* const belt = base ? Cast<AQPBuildableConveyorBelt>(base->GetOwner()) : nullptr;
	// Horizontal only, because walking follows the slope by itself.
	return belt ? belt->GetVelocityForBase(CharacterOwner, base) * FVector(1, 1, 0) : FVector::ZeroVector;
}

FVector UQPCharacterMovementComponent::GetVelocityOnFloor() const
{
	return IsWalking() ? Velocity - mStep.mConveyorBaseVelocity : Velocity;
}

bool UQPCharacterMovementComponent::CanCrouchInCurrentState() const
{
	return !IsOnZipline() && Super::CanCrouchInCurrentState();
}

float UQPCharacterMovementComponent::GetMaxJumpZVelocity() const
{
	float speed = JumpZVelocity * (IsBoostJump() ? mBoostJumpZMultiplier : 1.f);
	ForEachMovingTool([&speed](const AQPEquipment& tool) { speed = tool.GetAdjustedZJumpSpeed(speed); });
	return speed;
}

bool UQPCharacterMovementComponent::DoJump(bool replayingMoves)
{
	if (IsClimbingOnLadder())
	{
		JumpOffLadder();
		return true;
	}
	// A player who can only move in a horizontal plane cannot jump.
	const bool mayRise = !bConstrainToPlane || FMath::Abs(PlaneConstraintNormal.Z) != 1;
	if (!CharacterOwner || !CharacterOwner->CanJump() || !mayRise)
	{
		return false;
	}
	Velocity.Z = FMath::Max(Velocity.Z, double(GetMaxJumpZVelocity()));
	if (!IsSwimming())
	{
		SetMovementMode(MOVE_Falling);
	}
	mStep.mTimeSinceJump = 0.f;
	mLastJumpTimeStamp = replayingMoves ? mLastJumpTimeStamp : float(GetWorld()->GetTimeSeconds());
	return true;
}
