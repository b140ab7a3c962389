#include "Components/InputComponent.h"

#include "EnhancedInputComponent.h"
#include "EnhancedPlayerInput.h"
#include "GameFramework/InputSettings.h"

void UInputComponent::ClearBindingsForObject(UObject* owner)
{
	ActionBindings.RemoveAll(
		[owner](const FInputActionBinding& binding) { return binding.ActionDelegate.IsBoundToObject(owner); });
	KeyBindings.RemoveAll([owner](const FInputKeyBinding& binding) { return binding.KeyDelegate.IsBoundToObject(owner); });
}

UInputSettings* UInputSettings::GetInputSettings()
{
	return GetMutableDefault<UInputSettings>();
}

UClass* UInputSettings::GetDefaultPlayerInputClass()
{
	UClass* const type = GetDefault<UInputSettings>()->DefaultPlayerInputClass.LoadSynchronous();
	return type ? type : UEnhancedPlayerInput::StaticClass();
}

UClass* UInputSettings::GetDefaultInputComponentClass()
{
	UClass* const type = GetDefault<UInputSettings>()->DefaultInputComponentClass.LoadSynchronous();
	return type ? type : UEnhancedInputComponent::StaticClass();
}
