#include "Framework/QPGameViewportClient.h"

#include "Blueprint/UserWidget.h"
#include "Engine/World.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Kismet/GameplayStatics.h"
#include "Settings/QPGameUserSettings.h"
#include "UObject/ObjectIterator.h"
#include "Widgets/SWidget.h"

void UQPGameViewportClient::Tick(float deltaTime)
{
	Super::Tick(deltaTime);
	UQPSignificanceManager* const manager = UQPBlueprintFunctionLibrary::GetSignificanceManager(GetWorld());
	if (!manager || !manager->mIsEnabled)
	{
		return;
	}
	if (GetWorld()->GetNetMode() == NM_ListenServer)
	{
		// An empty list stands for the viewpoints of all players.
		manager->Update({});
	}
	else if (const APawn* const pawn = UGameplayStatics::GetPlayerPawn(GetWorld(), 0); IsValid(pawn))
	{
		const FTransform viewpoint = pawn->GetActorTransform();
		manager->Update(MakeArrayView(&viewpoint, 1));
	}
}

/** Gives the focus to the first visible widget that accepts it. */
static bool FocusFirstWidget()
{
	for (TObjectIterator<UUserWidget> it; it; ++it)
	{
		if (it->IsFocusable() && it->GetVisibility() == ESlateVisibility::Visible)
		{
			it->SetKeyboardFocus();
			if (it->HasKeyboardFocus())
			{
				return true;
			}
		}
	}
	return false;
}

bool UQPGameViewportClient::InputKey(const FInputKeyEventArgs& event)
{
	if (Super::InputKey(event))
	{
		return true;
	}
	const FSlateApplication& slate = FSlateApplication::Get();
	const TSharedPtr<SWidget> focus = slate.GetKeyboardFocusedWidget();
	const FKeyEvent key(event.Key, FModifierKeysState(), event.ControllerId, event.Event == IE_Repeat);
	return (!focus || focus->GetType() == TEXT("SViewport")) &&
		   slate.GetNavigationDirectionFromKey(key) != EUINavigation::Invalid && FocusFirstWidget();
}

void UQPGameViewportClient::LostFocus(FViewport* viewport)
{
	const UWorld* const world = GetWorld();
	if (!world || world->bIsTearingDown || viewport->HasFocus())
	{
		return;
	}
	for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
	{
		if (APlayerController* const controller = it->Get())
		{
			controller->FlushPressedKeys();
		}
	}
}

bool UQPGameViewportClient::HandleToggleFullscreenCommand()
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->ToggleFullscreenMode();
	}
	return true;
}
