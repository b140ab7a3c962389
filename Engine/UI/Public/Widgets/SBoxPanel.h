#pragma once

#include "Widgets/SPanel.h"

/** There is no layout, so nobody keeps how much of the room a slot would get. */
class FVerticalBoxSlot : public TSlotBase<FVerticalBoxSlot>
{
public:
	FVerticalBoxSlot& AutoHeight() { return *this; }
	FVerticalBoxSlot& FillHeight(float share) { return *this; }
	FVerticalBoxSlot& MaxHeight(float height) { return *this; }
};

/** Widgets one below the other. */
class SVerticalBox : public TPanel<FVerticalBoxSlot>
{
	SLATE_BEGIN_ARGS(SVerticalBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};

class FHorizontalBoxSlot : public TSlotBase<FHorizontalBoxSlot>
{
public:
	FHorizontalBoxSlot& AutoWidth() { return *this; }
	FHorizontalBoxSlot& MaxWidth(float width) { return *this; }
};

/** Widgets side by side. */
class SHorizontalBox : public TPanel<FHorizontalBoxSlot>
{
	SLATE_BEGIN_ARGS(SHorizontalBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};
