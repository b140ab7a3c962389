#pragma once

#include "Blueprint/UserWidget.h"
#include "Components/VerticalBox.h"
#include "QPMultiplayerVerticalBox.generated.h"

/** What can be done with somebody on the list. */
UENUM(BlueprintType)
enum class EMultiplayerButtonType : uint8
{
	MBT_Join,
	MBT_SendInvite,
	MBT_JoinInvite,
	MBT_ManagePlayers
};

/** Somebody on a list of friends and players. Content fills it. */
UCLASS(Abstract)
class VARNHOLT_API UQPWidgetMultiplayer : public UUserWidget
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	bool mIsOnline = false;
	/** This game, and no other. */
	UPROPERTY(BlueprintReadWrite)
	bool mIsPlayingQuellmoor = false;
	UPROPERTY(BlueprintReadWrite)
	FString mTitle;
	UPROPERTY(BlueprintReadWrite)
	EMultiplayerButtonType mMultiplayerButtonType = EMultiplayerButtonType::MBT_Join;
};

/** The list of them. */
UCLASS()
class VARNHOLT_API UQPMultiplayerVerticalBox : public UVerticalBox
{
	GENERATED_BODY()
public:
	/** Those who play come first, then those who are online, each by title. Whatever else is in the box stays where it is. */
	UFUNCTION(BlueprintCallable)
	void Sort();
};
