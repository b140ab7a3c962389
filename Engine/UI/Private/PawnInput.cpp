#include "Components/InputComponent.h"
#include "GameFramework/InputSettings.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

void APawn::PawnClientRestart()
{
	Restart();
	if (!InputComponent && Controller && Controller->IsLocalPlayerController())
	{
		InputComponent = CreatePlayerInputComponent();
		SetupPlayerInputComponent(InputComponent);
		InputComponent->RegisterComponent();
	}
}

UInputComponent* APawn::CreatePlayerInputComponent()
{
	UClass* const type =
		OverrideInputComponentClass ? OverrideInputComponentClass.Get() : UInputSettings::GetDefaultInputComponentClass();
	return NewObject<UInputComponent>(this, type, TEXT("PawnInputComponent0"));
}

void APawn::DestroyPlayerInputComponent()
{
	if (InputComponent)
	{
		InputComponent->DestroyComponent();
		InputComponent = nullptr;
	}
}

void APawn::AddControllerPitchInput(float value)
{
	if (APlayerController* const player = Cast<APlayerController>(Controller.Get()); player && player->IsLocalController())
	{
		player->AddPitchInput(value);
	}
}

void APawn::AddControllerYawInput(float value)
{
	if (APlayerController* const player = Cast<APlayerController>(Controller.Get()); player && player->IsLocalController())
	{
		player->AddYawInput(value);
	}
}
