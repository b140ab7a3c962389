#pragma once

#include "Blueprint/IUserObjectListEntry.h"
#include "Interface/QPMenuBase.h"
#include "Interface/QPMultiplayerVerticalBox.h"
#include "SampleMenuPages.generated.h"

class ULocalUserInfo;
class UOnlineFriend;
struct FSaveHeader;

/** "3:05 h played" */
FString TellPlayTime(const FSaveHeader& save);

/** The saved games, each with buttons that go on with it, or delete it. */
UCLASS(Abstract)
class USampleSavesPage : public UQPMenuBase
{
	GENERATED_BODY()
public:
	void Show(const TArray<FSaveHeader>& saves);
};

/** A row in the list of saved games. */
UCLASS(Abstract)
class USampleSaveRow : public UUserWidget, public IUserObjectListEntry
{
	GENERATED_BODY()
public:
	void NativeOnListItemObjectSet(UObject* item) override;
};

/** Friends: those who play come first, and can be joined. */
UCLASS(Abstract)
class USampleFriendsPage : public UQPMenuBase
{
	GENERATED_BODY()
public:
	void Show(const ULocalUserInfo& user);
};

/** A row in the list of friends. */
UCLASS(Abstract)
class USampleFriendRow : public UQPWidgetMultiplayer
{
	GENERATED_BODY()
public:
	void Show(const UOnlineFriend& person);
};
