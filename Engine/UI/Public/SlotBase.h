#pragma once

#include "Layout/Margin.h"
#include "Widgets/SWidget.h"

/** A place for a child widget. It is part of the parent widget and must not move in memory. */
class ENGINE_API FSlotBase
{
public:
	FSlotBase() = default;
	explicit FSlotBase(SWidget* owner) : Owner(owner) {}
	/** Moves a slot from its declaration to its final address. */
	FSlotBase(FSlotBase&& other) noexcept;
	FSlotBase& operator=(FSlotBase&&) = delete;
	~FSlotBase();

	/** Returns SNullWidget::NullWidget if the slot is empty. */
	const TSharedRef<SWidget>& GetWidget() const { return Widget; }
	void AttachWidget(const TSharedRef<SWidget>& widget);
	/** Returns the removed widget. */
	TSharedRef<SWidget> DetachWidget();
	/** Has to be called when the slot is at its final address. */
	void SetOwner(SWidget* owner);

private:
	void TakeIn();
	void LetGo(const TSharedRef<SWidget>& widget) const;

	SWidget* Owner = nullptr;
	TSharedRef<SWidget> Widget = SNullWidget::NullWidget;
};

/** A slot with layout settings, which can be set in a chain: SVerticalBox::Slot().AutoHeight().Padding(4)[widget]. */
template <typename SlotType>
class TSlotBase : public FSlotBase
{
public:
	TSlotBase() = default;
	explicit TSlotBase(SWidget* owner) : FSlotBase(owner) {}
	TSlotBase(TSlotBase&& other) noexcept
		: FSlotBase(static_cast<FSlotBase&&>(other))
		, SlotPadding(other.SlotPadding)
		, HorizontalAlignment(other.HorizontalAlignment)
		, VerticalAlignment(other.VerticalAlignment)
		, Pointer(Exchange(other.Pointer, nullptr))
	{
		if (Pointer)
		{
			*Pointer = Self();
		}
	}

	/** Takes one value for all sides, two for horizontal and vertical, or four for left, top, right and bottom. */
	template <typename... Sides>
	SlotType& Padding(Sides... sides)
	{
		SlotPadding = FMargin(sides...);
		return *Self();
	}
	SlotType& HAlign(EHorizontalAlignment alignment)
	{
		HorizontalAlignment = alignment;
		return *Self();
	}
	SlotType& VAlign(EVerticalAlignment alignment)
	{
		VerticalAlignment = alignment;
		return *Self();
	}
	/** Stores the slot's address in `pointer`, and updates it when the slot is moved. */
	SlotType& Expose(SlotType*& pointer)
	{
		Pointer = &pointer;
		pointer = Self();
		return *Self();
	}
	SlotType& operator[](const TSharedRef<SWidget>& widget)
	{
		AttachWidget(widget);
		return *Self();
	}

	const FMargin& GetPadding() const { return SlotPadding; }

private:
	SlotType* Self() { return static_cast<SlotType*>(this); }

	FMargin SlotPadding;
	EHorizontalAlignment HorizontalAlignment = HAlign_Fill;
	EVerticalAlignment VerticalAlignment = VAlign_Fill;
	SlotType** Pointer = nullptr;
};
