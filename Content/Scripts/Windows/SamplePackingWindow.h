#pragma once

#include "Components/SlateWrapperTypes.h"
#include "SampleListWindow.h"
#include "Templates/UniquePtr.h"
#include "SamplePackingWindow.generated.h"

class FPackingRound;

/** The packing game: each player has a box of their own, and reads who was best so far. Keys do what its buttons do. */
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
	/** Whatever the player does with the crate, and nothing while there is none. */
	FEventReply Play(const TFunction<void(FPackingRound&)>& act);

	/** Null until the player has chosen a box. */
	TUniquePtr<FPackingRound> Round;
	int32 Box = 0;
};
