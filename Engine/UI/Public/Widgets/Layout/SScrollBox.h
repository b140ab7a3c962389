#pragma once

#include "Widgets/SBoxPanel.h"

/** Widgets below each other. Shows as many as fit. */
class SScrollBox : public TPanel<FVerticalBoxSlot>
{
	SLATE_BEGIN_ARGS(SScrollBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }

	/** Only stores the request, because there is no layout. */
	void ScrollToEnd() { bIsAtEnd = true; }

private:
	bool bIsAtEnd = false;
};
