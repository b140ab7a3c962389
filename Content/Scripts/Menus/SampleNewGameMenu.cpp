#include "SampleNewGameMenu.h"

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "Misc/DateTime.h"
#include "Online/QPSessionSettings.h"
#include "SampleChoice.h"
#include "SampleTextLine.h"
#include "SampleWidgets.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "SessionChoice.h"
#include "Settings/QPAdvancedGameSettings.h"

void USampleNewGameMenu::Open(APlayerController* player)
{
	OpenPopup(player, INVTEXT("New game"), TEXT("Menu_NewGame"));
}

FString USampleNewGameMenu::ChooseGameName(const FString& map, UQPSaveSystem& saves)
{
	const FString name = (map.IsEmpty() ? FString(TEXT("Game")) : map) + FDateTime::Now().ToString(TEXT(" %Y-%m-%d %H-%M-%S"));
	return saves.IsSessionNameUsed(name) ? saves.GenerateNewSessionName(saves.GetWorld()) : name;
}

/**
 * Names a new game that was started without a name, for example with `./run Landing`. Players could not tell such games apart in the list of
 * saved games, because their generated names only consist of "SESSION" and a number.
 */
static void NameNewGame(AQPGameMode* mode)
{
	const FString generated = TEXT("SESSION");
	const FString& old = mode->GetSaveSessionName();
	UQPSaveSystem* const saves = UQPSaveSystem::Get(mode->GetWorld());
	if (saves && mode->GetSaveSession() && !mode->GetLoadData().IsLoadingSave &&
		old.StartsWith(generated, ESearchCase::CaseSensitive) && old.Mid(generated.Len()).IsNumeric())
	{
		// This program, or another one, may have started a game on the same map in the same second. Then a number follows the time.
		static TSet<FString> usedNames;
		constexpr int32 MaxTries = 20;
		const FString first = USampleNewGameMenu::ChooseGameName(mode->GetWorld()->GetMapName(), *saves);
		for (int32 number = 1; number <= MaxTries; ++number)
		{
			const FString name = number == 1 ? first : FString::Printf(TEXT("%s-%d"), *first, number);
			if (!usedNames.Contains(name) && UQPSaveSession::IsGameFree(name))
			{
				usedNames.Add(name);
				mode->SetSaveSessionName(name);
				break;
			}
		}
	}
}
static const FScriptBodyRegistration NameNewGameBody(TEXT("Rules.NameNewGame"), MakeScriptBody(&NameNewGame));

void USampleNewGameMenu::ListOptions()
{
	OfferMaps();
	OfferSessions(*this);
	// The rules have no effect in the main menu's own world. Its settings only store the choices until the new game begins.
	AddOptions(GetWorld()->GetSubsystem<UQPAdvancedGameSettings>());
}

FReply USampleNewGameMenu::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleTextLine* const line = Cast<USampleTextLine>(GetWidgetFromName(TEXT("GameName")));
	return line && line->OpenKeyboard(event) ? FReply::Handled() : Super::NativeOnKeyDown(geometry, event);
}

void USampleNewGameMenu::OfferMaps()
{
	USampleChoice* const choice = Cast<USampleChoice>(GetWidgetFromName(TEXT("Map")));
	if (!choice)
	{
		return;
	}
	TArray<FString> names;
	for (const TSoftObjectPtr<UWorld>& map : Maps)
	{
		names.Add(map.GetAssetName());
	}
	choice->Offer(names, [this](int32 index) { ChooseMap(index); });
	choice->Show(ChosenMap);
	ChooseMap(ChosenMap);
}

void USampleNewGameMenu::ChooseMap(int32 index)
{
	ChosenMap = index;
	ShowText(*this, TEXT("MapNote"), MapNotes.IsValidIndex(index) ? MapNotes[index] : FText());
}

void USampleNewGameMenu::Begin()
{
	APlayerController* const player = GetOwningPlayer();
	UQPSaveSystem* const saves = UQPSaveSystem::Get(this);
	const FString written = ReadLine(*this, TEXT("GameName"));
	const bool isUsed = saves->IsSessionNameUsed(written);
	if (!written.IsEmpty() && (isUsed || !UQPSaveSystem::IsValidSaveName(written)))
	{
		ShowText(*this, TEXT("Notice"),
			isUsed ? INVTEXT("There is already a game with this name. Choose another one.")
				   : INVTEXT("This name cannot be used. Use only letters, digits and spaces."));
		return;
	}
	FCreateNewGameParameters parameters;
	UQPAdvancedGameSettings* const rules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	if (rules && rules->HasChangesThatShouldEnableCreativeMode())
	{
		parameters.AdvancedGameSettings = rules;
	}
	const FSoftObjectPath map = Maps.IsValidIndex(ChosenMap) ? Maps[ChosenMap].ToSoftObjectPath() : FSoftObjectPath();
	// Closes this popup first, because errors are shown in a popup too.
	UQPBlueprintFunctionLibrary::ClosePopup(player);
	saves->CreateNewGame(written.IsEmpty() ? ChooseGameName(map.GetAssetName(), *saves) : written, map, parameters, player);
}
