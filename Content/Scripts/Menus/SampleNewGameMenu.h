#pragma once

#include "SampleOptionsMenu.h"
#include "UObject/SoftObjectPtr.h"
#include "SampleNewGameMenu.generated.h"

class UQPSaveSystem;
class UWorld;

/**
 * Menu for a new game: its name, its map, who may join, and its rules. All of them have defaults.
 *
 * Players without a screen use the console: `Press GameName Our Hills`, `Press Map Hills`, `Press More No power needed`, `Press Begin`.
 */
UCLASS(Abstract)
class USampleNewGameMenu : public USampleOptionsMenu
{
	GENERATED_BODY()
public:
	static void Open(APlayerController* player);
	/** Returns a name for a game that the player has not named, made of map, date and time. */
	static FString ChooseGameName(const FString& map, UQPSaveSystem& saves);

	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

	UFUNCTION()
	void Begin();

protected:
	void ListOptions() override;

private:
	void OfferMaps();
	void ChooseMap(int32 index);

	/** Maps for new games. The first one is the default. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftObjectPtr<UWorld>> Maps;
	/** Descriptions of the maps, in the same order. They say if a map lacks something that the default rules need. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FText> MapNotes;
	int32 ChosenMap = 0;
};
