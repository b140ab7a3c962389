#pragma once

#include "Layout/Margin.h"
#include "Widgets/SWidget.h"

/** Holds a child widget. A slot is a part of its parent widget, and must not move in memory after SetOwner was called. */
class ENGINE_API FSlotBase
{
public:
	FSlotBase() = default;
	explicit FSlotBase(SWidget* owner) : Owner(owner) {}
	/** Moves a slot to its final address in memory. Needed because slots are created before their parent widget. */
	FSlotBase(FSlotBase&& other) noexcept;
	FSlotBase& operator=(FSlotBase&&) = delete;
	~FSlotBase();

	/** Returns SNullWidget::NullWidget if the slot is empty. */
	const TSharedRef<SWidget>& GetWidget() const { return Widget; }
	void AttachWidget(const TSharedRef<SWidget>& widget);
	TSharedRef<SWidget> DetachWidget();
	/** Sets the parent widget. The slot must not move in memory afterwards. */
	void SetOwner(SWidget* owner);

private:
	void TakeIn();
	void LetGo(const TSharedRef<SWidget>& widget) const;

	SWidget* Owner = nullptr;
	TSharedRef<SWidget> Widget = SNullWidget::NullWidget;
};

/** A slot with layout settings. Several settings can be set in one expression: SVerticalBox::Slot().AutoHeight().Padding(4)[widget]. */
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

	/** Sets the padding: one number for all sides, two for left/right and top/bottom, or left, top, right, bottom. */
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
	/** Stores the address of the slot in `pointer`. If the slot moves in memory, `pointer` is updated. */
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
