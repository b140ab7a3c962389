#pragma once

#include "Components/SlateWrapperTypes.h"
#include "SampleListWindow.h"
#include "Templates/UniquePtr.h"
#include "SamplePackingWindow.generated.h"

class FPackingRound;

/** Window of the packing minigame. Each player plays in a box of their own and sees the best results. Keys work like the buttons. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USamplePackingWindow : public USampleListWindow
{
	GENERATED_BODY()
public:
	USamplePackingWindow();
	~USamplePackingWindow() override;
	void NativeConstruct() override;

	void List();

	UFUNCTION()
	FEventReply MoveLeft();
	UFUNCTION()
	FEventReply MoveRight();
	UFUNCTION()
	FEventReply TurnCrate();
	UFUNCTION()
	FEventReply DropCrate();

private:
	void ListBoxes();
	/** Calls `act` for the player's game. Does nothing if no game has begun. */
	FEventReply Play(const TFunction<void(FPackingRound&)>& act);

	/** Null until the player has chosen a box. */
	TUniquePtr<FPackingRound> Round;
	int32 Box = 0;
};
