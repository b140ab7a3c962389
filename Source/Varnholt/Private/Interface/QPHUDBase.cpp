#include "Interface/QPHUDBase.h"

#include "Cheats/QPDebugOverlayWidget.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPCreateOfflineSessionPrompt.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPUISettings.h"

// Failed creation of an online session

static TSubclassOf<UQPPopupWidgetContent> LoadOfflinePrompt()
{
	return UQPUISettings::Get()->mCreateOfflineSessionPrompt.LoadSynchronous();
}

void AQPHUDBase::ShowSessionCreationFailurePopup(TDelegate<void(EOfflineSessionPromptResult)> onResult)
{
	const TSubclassOf<UQPPopupWidgetContent> type = LoadOfflinePrompt();
	UQPCreateOfflineSessionPrompt* const prompt =
		type ? CreateWidget<UQPCreateOfflineSessionPrompt>(PlayerOwner, type.Get()) : nullptr;
	if (prompt)
	{
		prompt->SetDelegate(MoveTemp(onResult));
		UQPBlueprintFunctionLibrary::AddPopupWithContent(
			PlayerOwner, FText(), FText(), FPopupClosed(), prompt, EPopupId::PID_NONE, this, false);
		return;
	}
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(PlayerOwner,
		FText::FromStringTable(TEXT("Menus_UI"), TEXT("Sessions/Errors/OfflineFallback/aTitle")),
		FText::FromStringTable(TEXT("Menus_UI"), TEXT("Sessions/Errors/OfflineFallback/Body")), FPopupClosed(), EPopupId::PID_OK,
		nullptr, nullptr, false);
	onResult.ExecuteIfBound(EOfflineSessionPromptResult::CreateOfflineSession);
}

void AQPHUDBase::HideSessionCreationFailurePopup()
{
	if (const TSubclassOf<UQPPopupWidgetContent> type = LoadOfflinePrompt())
	{
		UQPBlueprintFunctionLibrary::ClearPopupQueueOfContentClass(PlayerOwner, type);
	}
}

// Console commands

void AQPHUDBase::ToggleDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_Default);
}

void AQPHUDBase::ToggleOptionsDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_Options);
}

void AQPHUDBase::ToggleStatisticsDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_Statistics);
}

void AQPHUDBase::ToggleShoppingListDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_ShoppingList);
}

void AQPHUDBase::ToggleAdvancedGameSettingsDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_AdvancedGameSettings);
}

void AQPHUDBase::ToggleOnlineInfoDebugOverlay()
{
	ToggleDebugOverlayWidget(GetWorld(), EDebugOverlayType::DOT_OnlineInfo);
}

void AQPHUDBase::ToggleDebugOverlayWidget(UWorld* world, EDebugOverlayType type)
{
	UQPGameInstance* const game = world ? Cast<UQPGameInstance>(world->GetGameInstance()) : nullptr;
	UQPDebugOverlayWidget* const overlay = game ? game->GetDebugOverlayWidget() : nullptr;
	if (!overlay)
	{
		return;
	}
	const bool isOpen = overlay->IsInViewport();
	if (isOpen && overlay->GetCurrentDebugOverlayType() == type)
	{
		overlay->RemoveFromParent();
		return;
	}
	overlay->SetDebugOverlayType(type);
	if (!isOpen)
	{
		overlay->AddToViewport(2);
	}
}

void AQPHUDBase::QuickSwitchLanguage()
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->QuickSwitchLanguage();
	}
}
