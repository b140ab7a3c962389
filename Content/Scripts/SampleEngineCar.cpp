#include "SampleEngineCar.h"

#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Player/QPEnhancedInputComponent.h"

void ASampleEngineCar::AddInputBindings(UInputComponent* inputComponent)
{
	Super::AddInputBindings(inputComponent);
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(inputComponent))
	{
		input->BindActionByTag(
			FQPGameplayTags::Input.PlayerMovement_LookAxis, ETriggerEvent::Triggered, this, &ASampleEngineCar::Look);
	}
}

void ASampleEngineCar::Look(const FInputActionValue& actionValue)
{
	const FVector2D value = actionValue.Get<FVector2D>();
	AddControllerYawInput(float(value.X));
	AddControllerPitchInput(float(-value.Y));
}
