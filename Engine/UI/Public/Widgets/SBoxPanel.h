#pragma once

#include "Widgets/SPanel.h"

/** A slot beside others: how much of the room it would get. */
template <typename SlotType>
class TBoxSlot : public TSlotBase<SlotType>
{
public:
	/** Its part of what is left over; 0 = as much as it needs. */
	float GetFillShare() const { return FillShare; }
	/** 0 = as long as it likes. */
	float GetMaxSize() const { return MaxSize; }

protected:
	SlotType& SetFillShare(float share)
	{
		FillShare = share;
		return static_cast<SlotType&>(*this);
	}
	SlotType& SetMaxSize(float size)
	{
		MaxSize = size;
		return static_cast<SlotType&>(*this);
	}

private:
	float FillShare = 1.f;
	float MaxSize = 0.f;
};

class FVerticalBoxSlot : public TBoxSlot<FVerticalBoxSlot>
{
public:
	FVerticalBoxSlot& AutoHeight() { return SetFillShare(0.f); }
	FVerticalBoxSlot& FillHeight(float share) { return SetFillShare(share); }
	FVerticalBoxSlot& MaxHeight(float height) { return SetMaxSize(height); }
};

/** Widgets one below the other. */
class SVerticalBox : public TPanel<FVerticalBoxSlot>
{
	SLATE_BEGIN_ARGS(SVerticalBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};

class FHorizontalBoxSlot : public TBoxSlot<FHorizontalBoxSlot>
{
public:
	FHorizontalBoxSlot& AutoWidth() { return SetFillShare(0.f); }
	FHorizontalBoxSlot& FillWidth(float share) { return SetFillShare(share); }
	FHorizontalBoxSlot& MaxWidth(float width) { return SetMaxSize(width); }
};

/** Widgets side by side. */
class SHorizontalBox : public TPanel<FHorizontalBoxSlot>
{
	SLATE_BEGIN_ARGS(SHorizontalBox) {}
	SLATE_SLOT_ARGUMENT(FSlot, Slots)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments) { AddSlots(arguments._Slots); }
};
