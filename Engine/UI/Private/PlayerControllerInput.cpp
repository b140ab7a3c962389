#include "Components/InputComponent.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EnhancedInputSubsystems.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/HUD.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/InputSettings.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerInput.h"

// The controller's own input component is at the bottom of the input stack. All other components receive input first.

void APlayerController::InitInputSystem()
{
	if (!PlayerInput)
	{
		PlayerInput = NewObject<UPlayerInput>(this, UInputSettings::GetDefaultPlayerInputClass());
		SetupInputComponent();
		// The player's mapping contexts stay active when the controller changes. Applies them to the new player input.
		if (UEnhancedInputLocalPlayerSubsystem* const actions =
				ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer()))
		{
			actions->RequestRebuildControlMappings();
		}
	}
}

void APlayerController::SetupInputComponent()
{
	CreateInputComponent(UInputSettings::GetDefaultInputComponentClass());
}

void APlayerController::PushInputComponent(UInputComponent* component)
{
	if (component)
	{
		CurrentInputStack.Remove(component);
		const int32 above = CurrentInputStack.IndexOfByPredicate([component](const TWeakObjectPtr<UInputComponent>& other)
			{ return other.IsValid() && other->Priority > component->Priority; });
		CurrentInputStack.Insert(component, above == INDEX_NONE ? CurrentInputStack.Num() : above);
	}
}

bool APlayerController::PopInputComponent(UInputComponent* component)
{
	return component && CurrentInputStack.Remove(component) > 0;
}

void APlayerController::BuildInputStack(TArray<UInputComponent*>& stack)
{
	if (const APawn* const pawn = GetPawnOrSpectator(); pawn && pawn->InputComponent)
	{
		stack.Add(pawn->InputComponent);
	}
	if (InputComponent)
	{
		stack.Add(InputComponent);
	}
	for (const TWeakObjectPtr<UInputComponent>& component : CurrentInputStack)
	{
		if (component.IsValid())
		{
			stack.Add(component.Get());
		}
	}
}

void APlayerController::TickPlayerInput(float deltaTime, bool gamePaused)
{
	if (UEnhancedInputLocalPlayerSubsystem* const actions =
			ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer()))
	{
		actions->RebuildIfRequested();
	}
	PreProcessInput(deltaTime, gamePaused);
	if (PlayerInput)
	{
		TArray<UInputComponent*> stack;
		BuildInputStack(stack);
		PlayerInput->ProcessInputStack(stack, deltaTime, gamePaused);
	}
	PostProcessInput(deltaTime, gamePaused);
}

bool APlayerController::InputKey(const FInputKeyParams& params)
{
	return PlayerInput && PlayerInput->InputKey(params);
}

void APlayerController::FlushPressedKeys()
{
	if (PlayerInput)
	{
		PlayerInput->FlushPressedKeys();
	}
}

bool APlayerController::IsInputKeyDown(const FKey& key) const
{
	return PlayerInput && PlayerInput->IsPressed(key);
}

void APlayerController::SetInputMode(const FInputModeDataBase& mode)
{
	const ULocalPlayer* const player = GetLocalPlayer();
	if (player && player->ViewportClient)
	{
		mode.Apply(*player->ViewportClient);
		if (mode.FlushInput)
		{
			FlushPressedKeys();
		}
	}
}

TSharedPtr<FSlateUser> ULocalPlayer::GetSlateUser() const
{
	return FSlateApplication::IsInitialized() ? FSlateApplication::Get().GetUser(ControllerId) : nullptr;
}

void APlayerController::AddPitchInput(float value)
{
	RotationInput.Pitch += IsLookInputIgnored() ? 0.f : value;
}

void APlayerController::AddYawInput(float value)
{
	RotationInput.Yaw += IsLookInputIgnored() ? 0.f : value;
}

void APlayerController::ClientSetHUD_Implementation(TSubclassOf<AHUD> NewHUDClass)
{
	if (MyHUD)
	{
		MyHUD->Destroy();
		MyHUD = nullptr;
	}
	if (NewHUDClass && IsLocalController())
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		parameters.Instigator = GetInstigator();
		// Sets the player before the HUD is initialized, because the initialization needs it.
		parameters.CustomPreSpawnInitalization = [this](AActor* hud) { static_cast<AHUD*>(hud)->PlayerOwner = this; };
		MyHUD = GetWorld()->SpawnActor<AHUD>(NewHUDClass.Get(), parameters);
	}
}
