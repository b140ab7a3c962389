#pragma once

#include "Blueprint/UserWidget.h"
#include "Components/VerticalBox.h"
#include "QPMultiplayerVerticalBox.generated.h"

/** Action that is offered for a person in the list. */
UENUM(BlueprintType)
enum class EMultiplayerButtonType : uint8
{
	MBT_Join,
	MBT_SendInvite,
	MBT_JoinInvite,
	MBT_ManagePlayers
};

/** A person in the list of friends and players. The widget's Blueprint sets the members. */
UCLASS(Abstract)
class VARNHOLT_API UQPWidgetMultiplayer : public UUserWidget
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadWrite)
	bool mIsOnline = false;
	/** True if the person is playing this game. */
	UPROPERTY(BlueprintReadWrite)
	bool mIsPlayingQuellmoor = false;
	UPROPERTY(BlueprintReadWrite)
	FString mTitle;
	UPROPERTY(BlueprintReadWrite)
	EMultiplayerButtonType mMultiplayerButtonType = EMultiplayerButtonType::MBT_Join;
};

/** List of friends and players. */
UCLASS()
class VARNHOLT_API UQPMultiplayerVerticalBox : public UVerticalBox
{
	GENERATED_BODY()
public:
	/**
	 * Sorts the people: those in this game, those online, then the others. Within each group by mTitle. Other widgets keep their places.
	 */
	UFUNCTION(BlueprintCallable)
	void Sort();
};
