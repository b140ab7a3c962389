#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunState.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"

// Input handling. The player's computer acts immediately; the server does the same when it receives the remote call.

void AQPBuildGun::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (!input)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
	{
		input->BindActionByTag(tags.Equipment_BuildGun_PrimaryFire, event, this, &AQPBuildGun::Input_PrimaryFire);
		input->BindActionByTag(tags.Equipment_BuildGun_SecondaryFire, event, this, &AQPBuildGun::Input_SecondaryFire);
		input->BindActionByTag(tags.Equipment_BuildGun_ModeSelect, event, this, &AQPBuildGun::Input_ModeSelect);
	}
	input->BindActionByTag(tags.Equipment_BuildGun_Scroll, ETriggerEvent::Triggered, this, &AQPBuildGun::Input_ScrollAxis);
	input->BindActionByTag(tags.PlayerActions.SampleBuilding, ETriggerEvent::Triggered, this, &AQPBuildGun::Input_BuildSample);
}

void AQPBuildGun::Input_PrimaryFire(const FInputActionValue& actionValue)
{
	UQPBuildGunState* const state = mCurrentState;
	if (!IsValid(state))
	{
		mIsPrimaryFirePressed = false;
		return;
	}
	const bool isPressed = actionValue.IsNonZero();
	if (Exchange(mIsPrimaryFirePressed, isPressed) == isPressed)
	{
		if (!isPressed)
		{
			state->ResetBuildGunDelay();
		}
		return;
	}
	if (!isPressed)
	{
		if (IsLocalInstigator())
		{
			state->PrimaryFireRelease();
			state->ResetBuildGunDelay();
		}
	}
	else if (!state->HasBuildGunDelay())
	{
		FirePrimary();
	}
	else if (state->CanBeginBuildGunDelay())
	{
		state->BeginBuildGunDelay();
	}
}

void AQPBuildGun::FirePrimary()
{
	if (!HasAuthority())
	{
		Server_PrimaryFire();
	}
	mCurrentState->PrimaryFire();
}

bool AQPBuildGun::Server_PrimaryFire_Validate()
{
	return true;
}

void AQPBuildGun::Server_PrimaryFire_Implementation()
{
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->PrimaryFire();
	}
}

void AQPBuildGun::Input_SecondaryFire(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero() || !IsValid(mCurrentState.Get()))
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SecondaryFire();
	}
	mCurrentState->SecondaryFire();
}

bool AQPBuildGun::Server_SecondaryFire_Validate()
{
	return true;
}

void AQPBuildGun::Server_SecondaryFire_Implementation()
{
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->SecondaryFire();
	}
}

void AQPBuildGun::Input_ScrollAxis(const FInputActionValue& actionValue)
{
	const float value = actionValue.Get<float>();
	if (value == 0 || !IsValid(mCurrentState.Get()))
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_Scroll(int32(value));
	}
	mCurrentState->Scroll(int32(value));
}

QP_SERVER_CALL(AQPBuildGun, Server_Scroll).PerSecond(120);
void AQPBuildGun::Server_Scroll_Implementation(int32 delta)
{
	constexpr int32 fullTurn = 360;
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->Scroll(FMath::Clamp(delta, -fullTurn, fullTurn));
	}
}

void AQPBuildGun::Input_BuildSample(const FInputActionValue& actionValue)
{
	if (IsValid(mCurrentState.Get()))
	{
		actionValue.IsNonZero() ? mCurrentState->BuildSamplePressed() : mCurrentState->BuildSampleRelease();
	}
}

void AQPBuildGun::Input_ModeSelect(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero())
	{
		StopModeSelection();
		return;
	}
	TArray<TSubclassOf<UQPBuildGunModeDescriptor>> modes;
	if (IsValid(mCurrentState.Get()))
	{
		mCurrentState->GetSupportedBuildModes(modes);
	}
	if (!modes.IsEmpty() && mModeSelectHoldTime < 0)
	{
		mModeSelectHoldTime = 0;
	}
}

bool AQPBuildGun::OnShortcutPressed(int32 shortcutIndex)
{
	return IsValid(mCurrentState.Get()) && mCurrentState->OnShortcutPressed(shortcutIndex);
}

bool AQPBuildGun::IsDisabledBy(const UQPInteractWidget& widget) const
{
	return widget.mDisableBuildGunActions;
}

void AQPBuildGun::OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added)
{
	Super::OnInteractWidgetAddedOrRemoved(widget, added);
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (widget && IsDisabledBy(*widget) && input && IsValid(mCurrentState.Get()))
	{
		IsDisabledByWindow() ? mCurrentState->ClearInputActions(input) : mCurrentState->BindInputActions(input);
	}
}
