#pragma once

#include "Widgets/SBoxPanel.h"

/** Widgets one below the other, of which as many are seen as there is room for. */
class SScrollBox : public TPanel<FVerticalBoxSlot>
{
	SLATE_BEGIN_ARGS(SScrollBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }

	/** There is no layout that would scroll: only what was last asked for is known. */
	void ScrollToEnd() { bIsAtEnd = true; }
	bool IsAtEnd() const { return bIsAtEnd; }

private:
	bool bIsAtEnd = false;
};
