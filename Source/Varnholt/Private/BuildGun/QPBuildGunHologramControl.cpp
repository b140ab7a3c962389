#include "Blueprints/QPBlueprintDescriptor.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// Keys that lock, nudge and align the preview

void UQPBuildGunStateBuild::BindInputActions(UQPEnhancedInputComponent* inputComponent)
{
	Super::BindInputActions(inputComponent);
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	constexpr ETriggerEvent press = ETriggerEvent::Triggered;
	inputComponent->BindActionByTag(
		tags.Equipment_BuildGun_BuildState_HologramLock, press, this, &UQPBuildGunStateBuild::Input_HologramLock);
	for (const ETriggerEvent event : {press, ETriggerEvent::Completed})
	{
		inputComponent->BindActionByTag(
			tags.Equipment_BuildGun_BuildState_HologramNudgeAxis, event, this, &UQPBuildGunStateBuild::Input_HologramNudgeAxis);
		inputComponent->BindActionByTag(
			tags.Equipment_BuildGun_BuildState_SnapToGuidelines, event, this, &UQPBuildGunStateBuild::Input_SnapToGuideLines);
		inputComponent->BindActionByTag(
			tags.Equipment_BuildGun_BuildState_HotbarSample, event, this, &UQPBuildGunStateBuild::Input_HotbarSample);
	}
}

// Locking

void UQPBuildGunStateBuild::Input_HologramLock(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		ToggleHologramPositionLock();
	}
}

void UQPBuildGunStateBuild::ToggleHologramPositionLock()
{
	if (!HasAuthority())
	{
		Server_ToggleHologramPositionLock();
	}
	if (IsValid(mHologram.Get()))
	{
		mHologram->ToggleHologramPositionLock();
	}
}

void UQPBuildGunStateBuild::Server_ToggleHologramPositionLock_Implementation()
{
	ToggleHologramPositionLock();
}

void UQPBuildGunStateBuild::OnHologramLockStateChanged(AQPHologram* hologram, bool isLocked)
{
	constexpr int32 aboveState = 2;
	AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	if (character && mMappingContextHologram && IsLocal())
	{
		character->SetMappingContextBound(
			mMappingContextHologram, isLocked, GetBuildGun()->GetMappingContextPriority() + aboveState);
	}
	OnHologramLockStateChangedDelegate.Broadcast(hologram, isLocked);
}

// Nudging: moving the preview in small steps

void UQPBuildGunStateBuild::Input_HologramNudgeAxis(const FInputActionValue& actionValue)
{
	// Seconds between two nudges while the key is held.
	constexpr float repeatTime = 0.2f;

	mNudgeInput = actionValue.Get<FVector>();
	FTimerManager& timers = GetWorld()->GetTimerManager();
	timers.ClearTimer(mNudgeTimerHandle);
	if (!mNudgeInput.IsNearlyZero())
	{
		timers.SetTimer(
			mNudgeTimerHandle, FTimerDelegate::CreateUObject(this, &UQPBuildGunStateBuild::NudgeTimerTick), repeatTime, true);
		NudgeTimerTick();
	}
}

void UQPBuildGunStateBuild::NudgeTimerTick()
{
	AQPHologram* const target = IsValid(mHologram.Get()) ? mHologram->GetNudgeHologramTarget() : nullptr;
	ENudgeFailReason result = ENudgeFailReason::NFR_Success;
	if (!IsValid(target))
	{
		result = ENudgeFailReason::NFR_InvalidHologram;
	}
	else if (target->CanNudgeHologram())
	{
		result = target->NudgeHologram(mNudgeInput, GetBuildGun()->GetHitResult());
	}
	else if (target->IsHologramLocked())
	{
		result = ENudgeFailReason::NFR_Disallowed;
	}
	if (result != ENudgeFailReason::NFR_Success)
	{
		OnHologramNudgeFailedDelegate.Broadcast(target, result);
	}
}

void UQPBuildGunStateBuild::OnHologramNudgeOffsetChanged(AQPHologram* hologram, const FVector& newOffset)
{
	OnHologramNudgeOffsetChangedDelegate.Broadcast(hologram, newOffset);
	if (hologram == mHologram && !HasAuthority())
	{
		Server_UpdateNudgeOffset(newOffset);
	}
}

QP_SERVER_CALL(UQPBuildGunStateBuild, Server_UpdateNudgeOffset).PerSecond(120);
void UQPBuildGunStateBuild::Server_UpdateNudgeOffset_Implementation(const FVector& offset)
{
	// AddNudgeOffset limits the offset on the client. An altered client could send more, and some searches never end that far away.
	constexpr double Farthest = 100'000.;
	if (IsValid(mHologram.Get()) && offset.GetAbsMax() <= Farthest)
	{
		mHologram->SetNudgeOffset(offset);
	}
}

// Guidelines

void UQPBuildGunStateBuild::Input_SnapToGuideLines(const FInputActionValue& actionValue)
{
	ChangeGuidelineSnapMode(actionValue.IsNonZero());
}

void UQPBuildGunStateBuild::ChangeGuidelineSnapMode(bool enabled)
{
	if (Exchange(mIsSnappingToGuideLines, enabled) == enabled)
	{
		return;
	}
	if (IsValid(mHologram.Get()))
	{
		mHologram->SetSnapToGuideLines(enabled);
	}
	if (!HasAuthority())
	{
		Server_ChangeGuideLinesSnapMode(enabled);
	}
}

void UQPBuildGunStateBuild::Server_ChangeGuideLinesSnapMode_Implementation(bool enabled)
{
	ChangeGuidelineSnapMode(enabled);
}

void UQPBuildGunStateBuild::OnZoopUpdated_Implementation(float currentZoop, float maxZoop, const FVector& zoopLocation)
{
	OnZoopUpdatedDelegate.Broadcast(currentZoop, maxZoop, zoopLocation);
}

// Hotbar: stores the current recipe or blueprint as a shortcut

void UQPBuildGunStateBuild::Input_HotbarSample(const FInputActionValue& actionValue)
{
	mIsHotbarSampleHeld = actionValue.IsNonZero();
}

bool UQPBuildGunStateBuild::OnShortcutPressed(int32 shortcutIndex)
{
	const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	AQPPlayerController* const player = character ? character->GetController<AQPPlayerController>() : nullptr;
	if (!mIsHotbarSampleHeld || !player || !mActiveRecipe)
	{
		return false;
	}
	if (!IsPlacingBlueprint())
	{
		player->SetRecipeShortcutOnIndex(mActiveRecipe, shortcutIndex, -1);
	}
	else if (mActiveBlueprintDescriptor)
	{
		player->SetBlueprintShortcutOnIndex(mActiveBlueprintDescriptor->GetBlueprintNameAsString(), shortcutIndex);
	}
	UE_LOG(LogInput, VeryVerbose,
		TEXT("UQPBuildGunStateBuild::OnShortcutPressed(%i) - Handled shortcut press due to Hotbar Sample Mode."), shortcutIndex);
	return true;
}
