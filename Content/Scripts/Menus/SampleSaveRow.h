#pragma once

#include "Blueprint/IUserObjectListEntry.h"
#include "Blueprint/UserWidget.h"
#include "SampleSaveRow.generated.h"

struct FSaveHeader;

/** Example: "3:05 h played" */
FString TellPlayTime(const FSaveHeader& save);
/**
 * Example: "saved 2026-12-29 17:14, 3:05 h played", in the player's time zone. Adds the name of the game if the save's name does not begin
 * with it.
 */
FString TellSave(const FSaveHeader& save);

/** Saved game in the main menu, with a button that loads it. */
UCLASS(Abstract)
class USampleSaveRow : public UUserWidget, public IUserObjectListEntry
{
	GENERATED_BODY()
public:
	void NativeOnListItemObjectSet(UObject* item) override;
};
