#pragma once

#include "Blueprint/IUserObjectListEntry.h"
#include "Interface/QPMenuBase.h"
#include "SampleMenuPages.generated.h"

struct FSaveHeader;

/** Example: "3:05 h played" */
FString TellPlayTime(const FSaveHeader& save);

/** Page with the saved games. Each has a button that loads it. */
UCLASS(Abstract)
class USampleSavesPage : public UQPMenuBase
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void Show(const TArray<FSaveHeader>& saves);
	/** Deletes the save named in the text field of the menu. */
	UFUNCTION()
	void Delete();
};

UCLASS(Abstract)
class USampleSaveRow : public UUserWidget, public IUserObjectListEntry
{
	GENERATED_BODY()
public:
	void NativeOnListItemObjectSet(UObject* item) override;
};
