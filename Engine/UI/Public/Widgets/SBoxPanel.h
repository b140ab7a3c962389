#pragma once

#include "Widgets/SPanel.h"

/** A slot of a vertical box. The size settings are ignored, because there is no layout. */
class FVerticalBoxSlot : public TSlotBase<FVerticalBoxSlot>
{
public:
	FVerticalBoxSlot& AutoHeight() { return *this; }
	FVerticalBoxSlot& FillHeight(float share) { return *this; }
	FVerticalBoxSlot& MaxHeight(float height) { return *this; }
};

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

class SHorizontalBox : public TPanel<FHorizontalBoxSlot>
{
	SLATE_BEGIN_ARGS(SHorizontalBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};
