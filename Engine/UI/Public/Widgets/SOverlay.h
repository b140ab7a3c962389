#pragma once

#include "Widgets/SPanel.h"

class FOverlaySlot : public TSlotBase<FOverlaySlot>
{
};

/** Shows several widgets at the same position. The last one is in front of the others. */
class SOverlay : public TPanel<FOverlaySlot>
{
	SLATE_BEGIN_ARGS(SOverlay) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};
