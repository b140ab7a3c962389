#include "SampleMenu.h"

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPLocalPlayer.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPErrorMessage.h"
#include "Interface/QPGenericListModel.h"
#include "Interface/QPListView.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "Online/QPErrorHandlingSubsystem.h"
#include "Online/QPJoinableGamesViewModel.h"
#include "PressLine.h"
#include "SampleContent.h"
#include "SampleNewGameMenu.h"
#include "SampleOptionsMenu.h"
#include "SampleSaveRow.h"
#include "SampleTextLine.h"
#include "SampleWidgets.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Settings/QPGameUserSettings.h"
#include "View/MVVMView.h"

DEFINE_LOG_CATEGORY_STATIC(LogMenu, Log, All);

void USampleMenu::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
	APlayerController* const player = GetOwningPlayer();
	UQPGameInstance* const game = CastChecked<UQPGameInstance>(player->GetGameInstance());
	player->SetShowMouseCursor(true);
	player->SetInputMode(FInputModeGameAndUI().SetWidgetToFocus(GetWidgetFromName(TEXT("Host"))->GetCachedWidget()));
	AskForSaves();

	if (game->ShouldShowAlphaInfoScreen())
	{
		ShowText(*this, TEXT("Greeting"),
			INVTEXT("Welcome. Host starts a new game. NewGame lets you choose the map and the rules first. Options contains the "
					"settings."));
		game->SetHasSeenAlphaInfoScreen();
	}

	// Shows the errors that ended the last game, and later those that occur while joining one.
	for (FQPGameNetworkErrorMsg error; game->GetLatestNetworkError(error); game->PopLatestNetworkError())
	{
		ShowError(error.errorMsg);
		// After a failure to join, the player stays in the old world. The commands after a later "Press Leave" are meant for this menu.
		if (error.errorType != ENetworkFailure::PendingConnectionFailure)
		{
			GiveUpPressLines();
		}
	}
	HearError();
	game->mOnNewError.AddUniqueDynamic(this, &USampleMenu::HearError);
	game->mOnNetworkErrorRecieved.AddUniqueDynamic(this, &USampleMenu::HearNetworkError);
}

FReply USampleMenu::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("Line")));
	return line && line->OpenKeyboard(event) ? FReply::Handled() : Super::NativeOnKeyDown(geometry, event);
}

void USampleMenu::NativeDestruct()
{
	Super::NativeDestruct();
	if (UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance()))
	{
		game->mOnNewError.RemoveDynamic(this, &USampleMenu::HearError);
		game->mOnNetworkErrorRecieved.RemoveDynamic(this, &USampleMenu::HearNetworkError);
	}
}

void USampleMenu::Load()
{
	LoadGame(ReadLine(*this));
}

void USampleMenu::AskForSaves()
{
	UQPSaveSystem::Get(this)->NativeEnumerateSaveGamesAsync(
		[weak = TWeakObjectPtr<USampleMenu>(this)](const TArray<FSaveHeader>& saves)
		{
			if (USampleMenu* const menu = weak.Get())
			{
				menu->ShowSaves(saves);
			}
		});
}

static bool IsSave(const FSaveHeader& save, const FString& name)
{
	return save.SaveName.Equals(name, ESearchCase::IgnoreCase);
}

/** Returns the name of the save. If a game has the same name, adds ".sav", because "Load Home" loads the newest save of the game "Home". */
static FString GetListedName(const FSaveHeader& save, const TArray<FSaveHeader>& saves)
{
	const bool isGame = saves.ContainsByPredicate([&save](const FSaveHeader& other) { return IsSave(save, other.SessionName); });
	return save.SaveName + (isGame ? TEXT(".sav") : TEXT(""));
}

void USampleMenu::ShowSaves(const TArray<FSaveHeader>& found)
{
	TArray<FSaveHeader> saves = found;
	UQPSaveSystem::SortSaves(saves, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
	TArray<FString> games;
	for (const FSaveHeader& save : saves)
	{
		games.AddUnique(save.SessionName);
	}
	UE_LOG(LogMenu, Display,
		TEXT("Main menu: Host, NewGame, Load, SavedGames, Delete, Join, Options, Quit. Type \"Press Host\" to press a button. "
			 "Saved games: %s"),
		games.IsEmpty() ? TEXT("none") : *FString::Join(games, TEXT(", ")));
	UQPListView* const list = Cast<UQPListView>(GetWidgetFromName(TEXT("Saves")));
	if (!list)
	{
		return;
	}
	list->ClearListItems();
	for (const FSaveHeader& save : saves)
	{
		UQPGenericListEntryModel* const model = NewObject<UQPGenericListEntryModel>(this);
		model->SetTitle(FText::FromString(GetListedName(save, saves)));
		model->SetBody(FText::FromString(TellSave(save)));
		UQPGenericListItemDescriptor* const item = NewObject<UQPGenericListItemDescriptor>(this);
		item->mObject = model;
		list->AddItem(item);
	}
}

void USampleMenu::HearError()
{
	UQPGameInstance* const game = CastChecked<UQPGameInstance>(GetGameInstance());
	while (const UQPErrorMessage* const error = game->GetNextError())
	{
		ShowError(error->GetErrorMessage().ToString());
	}
}

void USampleMenu::HearNetworkError(uint8, FString message)
{
	ShowError(message);
	// The error is shown already, so it is removed from the list for the next menu.
	CastChecked<UQPGameInstance>(GetGameInstance())->PopLatestNetworkError();
}

void USampleMenu::ShowError(const FString& message)
{
	// Empty if the player returned to the menu without an error.
	if (message.IsEmpty())
	{
		return;
	}
	{
		// The popup shows the message to the player.
		const FScopedLogOnly scope;
		UE_LOG(LogMenu, Display, TEXT("Main menu: %s"), *message);
	}
	ShowMessage(*this, FText::FromString(message));
}

// Buttons

void USampleMenu::Host()
{
	UQPSaveSystem* const saves = UQPSaveSystem::Get(this);
	saves->CreateNewGame(
		USampleNewGameMenu::ChooseGameName(FString(), *saves), FSoftObjectPath(), FCreateNewGameParameters(), GetOwningPlayer());
}

void USampleMenu::NewGame()
{
	USampleNewGameMenu::Open(GetOwningPlayer());
}

/** Returns all saves, newest first. */
static TArray<FSaveHeader> ListSaves(const UQPSaveSystem& system)
{
	// The last autosave of the game that the player has just left may not be written yet.
	UQPSaveSession::WaitForFiles();
	TArray<FSaveHeader> saves = system.NativeEnumerateSaveGamesSync();
	UQPSaveSystem::SortSaves(saves, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
	return saves;
}

/**
 * Returns the save with this name, or null. The name may end with ".sav". If the names of several saves differ only in their case, prefers
 * the exact name.
 */
static const FSaveHeader* FindSave(const TArray<FSaveHeader>& saves, const FString& name)
{
	const FSaveHeader* const exact =
		saves.FindByPredicate([&name](const FSaveHeader& save) { return save.SaveName.Equals(name); });
	const FSaveHeader* const found =
		exact ? exact : saves.FindByPredicate([&name](const FSaveHeader& save) { return IsSave(save, name); });
	FString withoutEnding = name;
	return found || !withoutEnding.RemoveFromEnd(TEXT(".sav")) ? found : FindSave(saves, withoutEnding);
}

/** Returns the saves that the name may mean, newest first: all saves of a game, one save, or all whose names begin with `name`. */
static TArray<FSaveHeader> FindSaves(const UQPSaveSystem& system, const FString& name)
{
	const TArray<FSaveHeader> saves = ListSaves(system);
	// The game comes first, because a save that was made in the menu may have the same name and be much older than the last autosave.
	TArray<FSaveHeader> found = saves.FilterByPredicate(
		[&name](const FSaveHeader& save) { return !name.IsEmpty() && save.SessionName.Equals(name, ESearchCase::IgnoreCase); });
	if (const FSaveHeader* const save = found.IsEmpty() ? FindSave(saves, name) : nullptr)
	{
		found.Add(*save);
	}
	return !found.IsEmpty()
			   ? found
			   : saves.FilterByPredicate([&name](const FSaveHeader& save) { return save.SaveName.StartsWith(name); });
}

void USampleMenu::LoadGame(const FString& name)
{
	const TArray<FSaveHeader> saves = FindSaves(*UQPSaveSystem::Get(this), name);
	TArray<FString> games;
	for (const FSaveHeader& save : saves)
	{
		games.AddUnique(save.SessionName);
	}
	if (saves.IsEmpty())
	{
		ShowError(name.IsEmpty()
					  ? FString(TEXT("There are no saved games yet"))
					  : FString::Printf(TEXT("There is no saved game called \"%s\". SavedGames lists all of them"), *name));
	}
	else if (games.Num() > 1 && !name.IsEmpty() && !IsSave(saves[0], name))
	{
		ShowError(FString::Printf(TEXT("The names of %d games begin with \"%s\". Type more of the name: %s"), games.Num(), *name,
			*FString::Join(games, TEXT(", "))));
	}
	else
	{
		LoadSave(saves[0].SaveName);
	}
}

void USampleMenu::LoadSave(const FString& name)
{
	UQPSaveSystem* const system = UQPSaveSystem::Get(this);
	const TArray<FSaveHeader> saves = ListSaves(*system);
	const FSaveHeader* const save = FindSave(saves, name);
	if (!save)
	{
		ShowError(FString::Printf(TEXT("The saved game \"%s\" does not exist any more"), *name));
	}
	else if (!UQPSaveSystem::CanBeNameOfSave(save->SaveName))
	{
		// The player has copied a file with such a name into the folder. Without this check, a new game would begin.
		ShowError(FString::Printf(
			TEXT("The game cannot load \"%s.sav\" because of the special characters in this name. Rename the file"),
			*save->SaveName));
	}
	else
	{
		system->LoadSaveFile(*save, FLoadSaveFileParameters(), GetOwningPlayer());
	}
}

void USampleMenu::Delete()
{
	const FString name = ReadLine(*this);
	UQPSaveSystem* const system = UQPSaveSystem::Get(this);
	const TArray<FSaveHeader> saves = ListSaves(*system);
	const FSaveHeader* const save = FindSave(saves, name);
	if (!save)
	{
		ShowError(name.IsEmpty()
					  ? FString(TEXT("Type the name of the saved game: \"Press Delete NAME\""))
					  : FString::Printf(TEXT("There is no saved game called \"%s\". To delete one, type its whole name"), *name));
		return;
	}
	FOnSaveMgrInterfaceDeleteSaveGameComplete whenDeleted;
	whenDeleted.BindDynamic(this, &USampleMenu::HearDeleted);
	system->DeleteSaveFile(*save, whenDeleted);
}

void USampleMenu::HearDeleted(bool success)
{
	ShowError(success ? FString() : FString(TEXT("The saved game could not be deleted")));
	AskForSaves();
}

void USampleMenu::Join()
{
	ExpectTravel();
	const UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(GetOwningLocalPlayer());
	player->GetJoinableGamesModel()->JoinCustomGame(GetOwningPlayer(), ReadLine(*this));
}

void USampleMenu::SavedGames()
{
	{
		// Reads the folder again, because the player may just have copied a friend's save into it. The window shows the names.
		const FScopedLogOnly scope;
		ShowSaves(ListSaves(*UQPSaveSystem::Get(this)));
	}
	SetShown(*this, TEXT("Entries"), true);
}

void USampleMenu::Options()
{
	USampleOptionsMenu::Open(GetOwningPlayer());
}

void USampleMenu::Quit()
{
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		settings->OnExitToDesktop();
	}
	RequestEngineExit(TEXT("the player quits"));
}

/** Fills the error popup from the error descriptor in its view model. */
static void TellOnlineError(UQPPopupWidgetContent* content, FText& title, FText& text)
{
	const UMVVMView* const view = content->GetExtension<UMVVMView>();
	const UQPErrorDescriptor* const error =
		view ? Cast<UQPErrorDescriptor>(view->GetViewModel(TEXT("ErrorDescriptor")).GetObject()) : nullptr;
	if (error)
	{
		title = error->ErrorDescription;
		text = FText::FromString(error->ErrorDetails);
		// The popup shows the message to the player.
		const FScopedLogOnly scope;
		UE_LOG(LogMenu, Display, TEXT("Main menu: %s"), *error->ErrorDetails);
	}
}

namespace
{
	const FScriptBodyRegistration TellError(TEXT("Menu.TellOnlineError"), MakeScriptBody(&TellOnlineError));
	const FScriptBodyRegistration Show(TEXT("Menu.Show"), MakeScriptBody(
															  [](const AQPMainMenuHUD* hud)
															  {
																  CreateWidget<UQPBaseUI>(hud->GetOwningPlayerController(),
																	  LoadSample<UQPBaseUI>(TEXT("Interface/Screen_Menu")))
																	  ->AddToViewport();
															  }));
}
