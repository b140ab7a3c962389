#pragma once

#include "Widgets/SBoxPanel.h"

/** A vertical list of widgets. Shows as many of them as there is space for. */
class SScrollBox : public TPanel<FVerticalBoxSlot>
{
	SLATE_BEGIN_ARGS(SScrollBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }

	/** Only stores the request. This headless engine scrolls nothing. */
	void ScrollToEnd() { bIsAtEnd = true; }

private:
	bool bIsAtEnd = false;
};
