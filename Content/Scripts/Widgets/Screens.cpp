// Opens and closes windows, popups and messages on the game's screen.

#include "Character/QPCharacterPlayer.h"
#include "Components/NamedSlot.h"
#include "Components/VerticalBox.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "GameFramework/InputMode.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPPopupWidget.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPAudioMessage.h"
#include "Progression/QPMessageSender.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleContent.h"
#include "SampleNewsDisplay.h"
#include "SamplePopup.h"
#include "SampleScreen.h"
#include "SampleWidgets.h"

namespace
{
	TSubclassOf<UUserWidget> FindScreen(const TCHAR* name)
	{
		return LoadSample<UUserWidget>(TEXT("Interface"), name);
	}

	void Fill(const UQPBaseUI* screen, const TCHAR* name, UWidget* widget)
	{
		if (UNamedSlot* const place = Cast<UNamedSlot>(screen->GetWidgetFromName(name)))
		{
			place->ClearChildren();
			if (widget)
			{
				place->AddChild(widget);
			}
		}
	}

	/**
	 * Tells the character whether gamepad buttons control a menu. Ignores windows without mouse and keyboard input, such as radial menus.
	 */
	void NoteMenu(const UQPBaseUI* screen, UQPInteractWidget* window, bool isOpen)
	{
		const APlayerController* const player = screen->GetOwningPlayer();
		AQPCharacterPlayer* const body = player ? AQPCharacterPlayer::FindBody(player->GetPawn()) : nullptr;
		if (body && window && (window->mUseMouse || window->mUseKeyboard))
		{
			body->SetMenuActive(isOpen, window);
		}
	}

	/** Gives keyboard and mouse to the topmost popup or window, or else to the game. */
	void GiveInput(const UQPBaseUI* screen)
	{
		const UQPGameUI* const game = Cast<UQPGameUI>(screen);
		const TArray<UQPInteractWidget*> windows = game ? game->GetInteractWidgetStack() : TArray<UQPInteractWidget*>();
		UQPInteractWidget* const window = screen->GetPopup() ? screen->GetPopup() : windows.IsEmpty() ? nullptr : windows.Last();
		APlayerController* const player = screen->GetOwningPlayer();
		if (window)
		{
			window->SetupDefaultFocus();
			window->SetInputMode();
			// Keeps the focus if a widget in the window already has it, for example after a popup was closed.
			if (!window->HasFocusedDescendants())
			{
				window->OnPushedToGameUI();
			}
			NoteMenu(screen, window, true);
		}
		else if (player && game)
		{
			player->SetInputMode(FInputModeGameOnly());
			player->SetShowMouseCursor(false);
		}
	}

	void Push(UQPGameUI* screen, UQPInteractWidget* window)
	{
		UVerticalBox* const place = Cast<UVerticalBox>(screen->GetWidgetFromName(TEXT("Windows")));
		if (!window || !place || place->HasChild(window))
		{
			return;
		}
		if (!window->GetSupportsStacking())
		{
			screen->PopAllWidgets();
		}
		place->AddChild(window);
		screen->AddInteractWidget(window);
		GiveInput(screen);
	}

	bool Pop(UQPGameUI* screen, UQPInteractWidget* window)
	{
		if (!window || !screen->GetInteractWidgetStack().Contains(window))
		{
			return false;
		}
		window->RemoveFromParent();
		screen->RemoveInteractWidget(window);
		NoteMenu(screen, window, false);
		GiveInput(screen);
		return true;
	}

	void PopAll(UQPGameUI* screen)
	{
		for (UQPInteractWidget* const window : screen->GetInteractWidgetStack())
		{
			screen->PopWidget(window);
		}
	}

	void Open(AQPHUD* hud, TSubclassOf<UQPInteractWidget> type, UObject* thing)
	{
		UQPGameUI* const screen = hud->GetGameUI();
		if (UQPInteractWidget* const window = screen ? hud->RequestInteractWidget(type, thing) : nullptr)
		{
			screen->PushWidget(window);
		}
	}

	void Toggle(UQPGameUI* screen, TSubclassOf<UQPInteractWidget> type, UObject* thing)
	{
		const APlayerController* const player = screen->GetOwningPlayer();
		AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
		if (hud && !screen->PopWidget(screen->GetInteractWidgetOfClass(type)))
		{
			Open(hud, type, thing);
		}
	}

	const FScriptBodyRegistration PushWidget(TEXT("Screens.Push"), MakeScriptBody(&Push));
	const FScriptBodyRegistration PopWidget(TEXT("Screens.Pop"), MakeScriptBody(&Pop));
	const FScriptBodyRegistration PopAllWidgets(TEXT("Screens.PopAll"), MakeScriptBody(&PopAll));
	const FScriptBodyRegistration OpenWindow(TEXT("Screens.OpenWindow"), MakeScriptBody(&Open));
	const FScriptBodyRegistration ToggleWindow(TEXT("Screens.Toggle"), MakeScriptBody(&Toggle));

	/** Opens the window, or closes it if it is open. Does nothing if the player may not use it now. */
	void ToggleFor(const AQPPlayerController* player, const TCHAR* window, uint8 isForbidden)
	{
		UQPGameUI* const screen = player && !isForbidden ? player->GetGameUI() : nullptr;
		// Does nothing while a popup is open. The tab key, which opens the inventory, also moves the focus in popups.
		if (screen && !screen->GetPopup())
		{
			screen->OnToggleInteractWidget(FindScreen(window).Get(), nullptr);
		}
	}

	/** Tells the player which upgrade or milestone unlocks the map. */
	void TellOfMap(const AQPPlayerController* player)
	{
		TArray<TSubclassOf<UQPSchematic>> schematics;
		if (const AQPSchematicManager* const manager = AQPSchematicManager::Get(player))
		{
			manager->GetAllSchematicsOfType(ESchematicType::EST_Tutorial, schematics);
			manager->GetAllSchematicsOfType(ESchematicType::EST_Milestone, schematics);
		}
		const auto isMap = [](const UQPUnlock* unlock) { return unlock && unlock->IsA<UQPUnlockMap>(); };
		const TSubclassOf<UQPSchematic>* const found =
			schematics.FindByPredicate([&isMap](const TSubclassOf<UQPSchematic>& schematic)
				{ return UQPSchematic::GetUnlocks(schematic).ContainsByPredicate(isMap); });
		USampleNewsDisplay::Tell(
			player, found ? FString::Printf(TEXT("You do not have a map yet. Buy \"%s\" at the terminal of the Base Center"),
								*UQPSchematic::GetSchematicDisplayName(*found).ToString())
						  : FString(TEXT("You do not have a map")));
	}

	const FScriptBodyRegistration ToggleInventory(TEXT("Screens.ToggleInventory"),
		MakeScriptBody(
			[](const AQPCharacterPlayer* body)
			{
				const AQPPlayerController* const player = body->GetQPPlayerController();
				ToggleFor(player, TEXT("Window_Inventory"), player && player->GetDisabledInputGate().mInventory);
			}));
	const FScriptBodyRegistration ToggleCodex(TEXT("Screens.ToggleCodex"),
		MakeScriptBody(
			[](const AQPCharacterPlayer* body)
			{
				// Photo mode uses the same key for something else.
				const AQPPlayerController* const player = body->GetQPPlayerController();
				ToggleFor(player, TEXT("Window_Codex"),
					player && (player->GetIsPhotoMode() || player->GetDisabledInputGate().mOpenCodex));
			}));
	const FScriptBodyRegistration ToggleSearch(TEXT("Screens.ToggleSearch"),
		MakeScriptBody(
			[](const AQPCharacterPlayer* body)
			{
				const AQPPlayerController* const player = body->GetQPPlayerController();
				const FDisabledInputGate gate = player ? player->GetDisabledInputGate() : FDisabledInputGate();
				// The search selects something for the build gun, so players cannot open it while the build gun is disabled.
				ToggleFor(player, TEXT("Window_Search"), gate.mOpenSearch || gate.mBuildGun);
			}));
	/** Opens or closes the map. If it is not unlocked yet, tells the player how to unlock it. */
	const FScriptBodyRegistration ToggleMap(TEXT("Screens.ToggleMap"),
		MakeScriptBody(
			[](const AQPPlayerController* player)
			{
				const AQPUnlockSubsystem* const progress = AQPUnlockSubsystem::Get(player);
				const bool isThere = progress && progress->GetIsMapUnlocked();
				if (progress && !isThere)
				{
					TellOfMap(player);
				}
				ToggleFor(player, TEXT("Window_Map"), !isThere || player->GetDisabledInputGate().mToggleMap);
			}));
	const FScriptBodyRegistration OpenChat(
		TEXT("Screens.OpenChat"), MakeScriptBody([](const AQPPlayerController* player)
									  { ToggleFor(player, TEXT("Window_Chat"), player->GetDisabledInputGate().mChat); }));

	const FScriptBodyRegistration CreatePopup(
		TEXT("Screens.CreatePopup"), MakeScriptBody(
										 [](UQPBaseUI* screen, const FPopupData& data) -> UQPPopupWidget*
										 {
											 const bool isOther = data.PopupClass && data.PopupClass->IsChildOf<UQPPopupWidget>();
											 UQPPopupWidget* const popup = CreateWidget<UQPPopupWidget>(screen->GetOwningPlayer(),
												 isOther ? data.PopupClass : FindScreen(TEXT("Popup_Message")));
											 screen->SetPopup(popup);
											 if (USamplePopup* const message = Cast<USamplePopup>(popup))
											 {
												 message->Show(data);
											 }
											 Fill(screen, TEXT("Popup"), popup);
											 GiveInput(screen);
											 return popup;
										 }));
	const FScriptBodyRegistration ClosePopup(TEXT("Screens.ClosePopup"), MakeScriptBody(
																			 [](UQPBaseUI* screen)
																			 {
																				 Fill(screen, TEXT("Popup"), nullptr);
																				 NoteMenu(screen, screen->GetPopup(), false);
																				 screen->SetPopup(nullptr);
																				 GiveInput(screen);
																			 }));

	// Pause menu. The same key opens and closes it.

	const FScriptBodyRegistration Pause(TEXT("Screens.Pause"),
		MakeScriptBody(
			[](UQPGameUI* screen) {
				screen->PushWidget(CreateWidget<UQPInteractWidget>(screen->GetOwningPlayer(), FindScreen(TEXT("Window_Pause"))));
			}));
	const FScriptBodyRegistration EndPause(TEXT("Screens.EndPause"), MakeScriptBody(
																		 [](UQPGameUI* screen)
																		 {
																			 const bool wasPaused = screen->IsPauseMenuOpen();
																			 if (wasPaused)
																			 {
																				 screen->PopAllWidgets();
																			 }
																			 return wasPaused;
																		 }));

	/** Ends the pause when the pause menu is removed, no matter how it was closed. */
	const FScriptBodyRegistration Resume(
		TEXT("Screens.Resume"), MakeScriptBody(
									[](const UQPInteractWidget* window)
									{
										const AQPPlayerController* const player = window->GetOwningPlayer<AQPPlayerController>();
										UQPGameUI* const screen = player ? player->GetGameUI() : nullptr;
										if (screen && screen->IsPauseMenuOpen())
										{
											screen->ResumeGame();
										}
									}));

	const FScriptBodyRegistration ShowLines(
		TEXT("Screens.ShowLines"), MakeScriptBody([](UUserWidget* screen, const TArray<FString>& lines)
									   { ShowText(*screen, TEXT("Lines"), FString::Join(lines, TEXT("\n"))); }));

	// Character HUD and story messages

	const FScriptBodyRegistration AddBody(
		TEXT("Screens.AddBody"), MakeScriptBody(
									 [](USampleScreen* screen, UUserWidget* content)
									 {
										 Fill(screen, TEXT("Body"), content);
										 screen->FollowHUD();
										 // Closes all windows when the player dies.
										 if (AQPCharacterPlayer* const body = screen->GetQPCharacter())
										 {
											 body->mOnDeathGameUIDelegate.AddUniqueDynamic(screen, &UQPGameUI::PopAllWidgets);
										 }
									 }));
	const FScriptBodyRegistration ShowRadiation(TEXT("Screens.ShowRadiation"),
		MakeScriptBody([](UQPGameUI* screen, float intensity, float)
			{ ShowText(*screen, TEXT("Radiation"), FText::AsNumber(FMath::CeilToInt(100 * intensity))); }));
	const FScriptBodyRegistration HideRadiation(
		TEXT("Screens.HideRadiation"), MakeScriptBody([](UQPGameUI* screen) { ShowText(*screen, TEXT("Radiation"), FText()); }));
	const FScriptBodyRegistration RemoveBody(
		TEXT("Screens.RemoveBody"), MakeScriptBody([](UQPGameUI* screen) { Fill(screen, TEXT("Body"), nullptr); }));
	const FScriptBodyRegistration GetMessageSlot(TEXT("Screens.GetMessageSlot"),
		MakeScriptBody([](UQPGameUI* screen) { return Cast<UNamedSlot>(screen->GetWidgetFromName(TEXT("Message"))); }));
	const FScriptBodyRegistration PlayMessage(
		TEXT("Screens.PlayMessage"), MakeScriptBody([](UQPAudioMessage* message) { message->StartPlayback(); }));
	/** Shows the sender and the current line of a story message, for example "Mara: You made it." */
	const FScriptBodyRegistration ShowSubtitle(TEXT("Screens.ShowSubtitle"),
		MakeScriptBody(
			[](const UQPAudioMessage* message, FGeometry, float)
			{
				const FMessageSubtitle line = message->GetCurrentSubtitle();
				if (!line.Subtitle.IsEmpty())
				{
					const UQPMessageSender* const sender = UQPMessageSender::GetSenderDefaultObject(line.SenderClass);
					const FString name = sender ? sender->mSenderName.ToString() + TEXT(": ") : FString();
					ShowText(*message, TEXT("Subtitle"), name + line.Subtitle.ToString());
				}
			}));
}
