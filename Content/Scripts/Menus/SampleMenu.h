#pragma once

#include "Interface/QPBaseUI.h"
#include "SampleMenu.generated.h"

struct FSaveHeader;

/**
 * The main menu. Its text field takes the name of a saved game, or the address of a game to join.
 *
 * Players without a screen press its buttons on the console: `Press Load Evening`.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleMenu : public UQPBaseUI
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	void NativeDestruct() override;

	/** Starts a new game that others can join. */
	UFUNCTION()
	void Host();
	/** Opens the menu for a new game with other rules or on another map. */
	UFUNCTION()
	void NewGame();
	/** Loads the game named in the text field. Without a name, loads the last save. */
	UFUNCTION()
	void Load();
	/** Loads the newest save of the game with this name. If there is none, the save whose name is equal or begins with `name`. */
	void LoadGame(const FString& name);
	/** Loads the save with exactly this name. */
	void LoadSave(const FString& name);
	/** Joins the session with the ID, or the game at the address, in the text field. */
	UFUNCTION()
	void Join();
	/** Lists the saved games. */
	UFUNCTION()
	void SavedGames();
	/** Deletes the save with exactly the name in the text field. */
	UFUNCTION()
	void Delete();
	UFUNCTION()
	void Options();
	UFUNCTION()
	void Quit();

private:
	void AskForSaves();
	void ShowSaves(const TArray<FSaveHeader>& found);
	UFUNCTION()
	void HearDeleted(bool success);
	void ShowError(const FString& message);
	UFUNCTION()
	void HearError();
	UFUNCTION()
	void HearNetworkError(uint8 type, FString message);
};
