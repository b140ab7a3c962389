#include "InputTriggers.h"

#include "InputMappingContext.h"

ETriggerState UInputTriggerPressed::UpdateState(const FInputActionValue& value, float)
{
	const bool wasActuated = Exchange(bWasActuated, IsActuated(value));
	return !bWasActuated ? ETriggerState::None : wasActuated ? ETriggerState::Held : ETriggerState::Triggered;
}

ETriggerState UInputTriggerHold::UpdateState(const FInputActionValue& value, float deltaTime)
{
	if (!IsActuated(value))
	{
		bWasActuated = false;
		HeldDuration = 0.f;
		return ETriggerState::None;
	}
	const bool wasFull = bWasActuated && HeldDuration >= HoldTimeThreshold;
	HeldDuration += bWasActuated ? deltaTime : 0.f;
	bWasActuated = true;
	return wasFull ? ETriggerState::Held : HeldDuration >= HoldTimeThreshold ? ETriggerState::Triggered : ETriggerState::Ongoing;
}

ETriggerState UInputTriggerChange::UpdateState(const FInputActionValue& value, float)
{
	const FVector now = value.Get<FVector>();
	if (Exchange(LastValue, now) != now)
	{
		return ETriggerState::Triggered;
	}
	return value.IsNonZero() ? ETriggerState::Held : ETriggerState::None;
}

FEnhancedActionKeyMapping& UInputMappingContext::MapKey(const UInputAction* action, const FKey& key)
{
	FEnhancedActionKeyMapping& mapping = Mappings.AddDefaulted_GetRef();
	mapping.Action = action;
	mapping.Key = key;
	return mapping;
}
