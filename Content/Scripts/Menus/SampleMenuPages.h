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

/** Page with the saved games. Each has buttons that load or delete it. */
UCLASS(Abstract)
class USampleSavesPage : public UQPMenuBase
{
	GENERATED_BODY()
public:
	void Show(const TArray<FSaveHeader>& saves);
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
