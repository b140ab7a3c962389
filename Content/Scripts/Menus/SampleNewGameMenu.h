#pragma once

#include "SampleOptionsMenu.h"
#include "UObject/SoftObjectPtr.h"
#include "SampleNewGameMenu.generated.h"

class UQPSaveSystem;
class UWorld;

/**
 * What a new game shall be like: its name, its map, who may join, and its rules. All of it may stay as it is.
 *
 * Whoever has no screen chooses on the console: `Press GameName Our Hills`, `Press Map Hills`, `Press More No power needed`, `Press Begin`.
 */
UCLASS(Abstract)
class USampleNewGameMenu : public USampleOptionsMenu
{
	GENERATED_BODY()
public:
	static void Open(APlayerController* player);
	/** For a game that its player gave none: where and when it began, by which people can tell it from others. */
	static FString ChooseGameName(const FString& map, UQPSaveSystem& saves);

	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;

	UFUNCTION()
	void Begin();

protected:
	void ListOptions() override;

private:
	void OfferMaps();
	void ChooseMap(int32 index);

	/** In which a game can begin; the usual one first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftObjectPtr<UWorld>> Maps;
	/** What there is on each of them: not every map has all that the usual rules need. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FText> MapNotes;
	int32 ChosenMap = 0;
};
