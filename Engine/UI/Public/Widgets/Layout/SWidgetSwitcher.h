#pragma once

#include "Widgets/SOverlay.h"

/** Contains several pages, and shows only one of them. */
class SWidgetSwitcher : public TPanel<FOverlaySlot>
{
	SLATE_BEGIN_ARGS(SWidgetSwitcher) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }

	void SetActiveWidgetIndex(int32 index) { ActiveIndex = index; }
	bool ValidatePathToChild(const SWidget* child) const override
	{
		return ActiveIndex >= 0 && ActiveIndex < NumSlots() && &GetSlot(ActiveIndex).GetWidget().Get() == child;
	}

private:
	int32 ActiveIndex = 0;
};
