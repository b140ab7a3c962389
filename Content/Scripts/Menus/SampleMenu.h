#pragma once

#include "Interface/QPBaseUI.h"
#include "SampleMenu.generated.h"

struct FSaveHeader;

/**
 * The main menu. It has one line to write in: the name of a saved game, or where somebody else plays.
 *
 * Whoever has no screen presses its buttons on the console: `Press Load Evening`.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleMenu : public UQPBaseUI
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	void NativeDestruct() override;

	/** A new game, which others can join. */
	UFUNCTION()
	void Host();
	/** A new game by other rules, or on another map. */
	UFUNCTION()
	void NewGame();
	/** The saved game whose name is in the line; without a name, the one that was saved last. */
	UFUNCTION()
	void Load();
	void LoadGame(const FString& name);
	void DeleteGame(const FString& name);
	/** The session of that id, or the game at that address. */
	UFUNCTION()
	void Join();
	void JoinGame(const FString& where);
	/** The pages: what is saved, and who plays. */
	UFUNCTION()
	void SavedGames();
	UFUNCTION()
	void Friends();
	UFUNCTION()
	void Online();
	UFUNCTION()
	void Options();
	UFUNCTION()
	void Quit();

private:
	void ShowPage(const TCHAR* name) const;
	void AskForSaves();
	void ShowSaves(const TArray<FSaveHeader>& found);
	UFUNCTION()
	void HearDeleted(bool success);
	void ShowError(const FString& message);
	/** Beside the buttons. */
	void Tell(const FString& words) const;
	UFUNCTION()
	void HearError();
	UFUNCTION()
	void HearNetworkError(uint8 type, FString message);
};
