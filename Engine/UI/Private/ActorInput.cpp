#include "Components/InputComponent.h"
#include "GameFramework/Actor.h"
#include "GameFramework/InputSettings.h"
#include "GameFramework/PlayerController.h"

void AActor::CreateInputComponent(TSubclassOf<UInputComponent> type)
{
	if (!IsValid(InputComponent) && type)
	{
		InputComponent = NewObject<UInputComponent>(this, type);
		InputComponent->RegisterComponent();
		InputComponent->bBlockInput = bBlockInput;
		InputComponent->Priority = InputPriority;
	}
}

void AActor::EnableInput(APlayerController* controller)
{
	if (controller)
	{
		CreateInputComponent(UInputSettings::GetDefaultInputComponentClass());
		controller->PushInputComponent(InputComponent);
	}
}

void AActor::DisableInput(APlayerController* controller)
{
	if (controller && InputComponent)
	{
		controller->PopInputComponent(InputComponent);
	}
}
