#include "SamplePipeLayer.h"

#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Player/QPEnhancedInputComponent.h"

void ASamplePipeLayer::AddInputBindings(UInputComponent* inputComponent)
{
	Super::AddInputBindings(inputComponent);
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(inputComponent))
	{
		const FQPGameplayTags::FPlayerActionTags& tags = FQPGameplayTags::Input.PlayerActions;
		input->BindActionByTag(
			FQPGameplayTags::Input.PlayerMovement_LookAxis, ETriggerEvent::Triggered, this, &ASamplePipeLayer::Look);
		input->BindActionByTag(tags.PrimaryFire, ETriggerEvent::Triggered, this, &ASamplePipeLayer::Build);
		input->BindActionByTag(tags.SecondaryFire, ETriggerEvent::Triggered, this, &ASamplePipeLayer::GoOn);
		input->BindActionByTag(
			FQPGameplayTags::Input.Equipment_BuildGun_Scroll, ETriggerEvent::Triggered, this, &ASamplePipeLayer::ChooseKind);
	}
}

void ASamplePipeLayer::Build(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		IsReadyToBuild() ? OnPrimaryFirePressed() : SetupSplineAndSupport();
	}
}

void ASamplePipeLayer::GoOn(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		OnSecondaryFirePressed();
	}
}

void ASamplePipeLayer::Look(const FInputActionValue& actionValue)
{
	const FVector2D value = actionValue.Get<FVector2D>();
	AddControllerYawInput(float(value.X));
	AddControllerPitchInput(float(-value.Y));
}

void ASamplePipeLayer::ChooseKind(const FInputActionValue& actionValue)
{
	SetRecipeFromIndex(GetRecipeIndex() + (actionValue.Get<float>() > 0 ? 1 : -1));
}
