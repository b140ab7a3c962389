#pragma once

#include "Widgets/SPanel.h"

class FOverlaySlot : public TSlotBase<FOverlaySlot>
{
};

/** Widgets on top of each other. The last one is in front. */
class SOverlay : public TPanel<FOverlaySlot>
{
	SLATE_BEGIN_ARGS(SOverlay) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};
