#pragma once

#include "Blueprint/IUserObjectListEntry.h"
#include "Interface/QPMenuBase.h"
#include "Interface/QPMultiplayerVerticalBox.h"
#include "SampleMenuPages.generated.h"

class ULocalUserInfo;
class UOnlineFriend;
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

/** Page with the player's friends. Those who play come first, with a button to join them. */
UCLASS(Abstract)
class USampleFriendsPage : public UQPMenuBase
{
	GENERATED_BODY()
public:
	void Show(const ULocalUserInfo& user);
};

UCLASS(Abstract)
class USampleFriendRow : public UQPWidgetMultiplayer
{
	GENERATED_BODY()
public:
	void Show(const UOnlineFriend& person);
};
