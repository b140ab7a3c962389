#pragma once

#include "Layout/Margin.h"
#include "Widgets/SWidget.h"

/** A place for one widget inside another. Lies in its owner, at an address that does not change. */
class ENGINE_API FSlotBase
{
public:
	FSlotBase() = default;
	explicit FSlotBase(SWidget* owner) : Owner(owner) {}
	/** From a declaration to where it stays. */
	FSlotBase(FSlotBase&& other) noexcept;
	FSlotBase& operator=(FSlotBase&&) = delete;
	~FSlotBase();

	/** The null widget when it is empty. */
	const TSharedRef<SWidget>& GetWidget() const { return Widget; }
	void AttachWidget(const TSharedRef<SWidget>& widget);
	/** Returns who was there. */
	TSharedRef<SWidget> DetachWidget();
	/** Once it lies where it stays. */
	void SetOwner(SWidget* owner);

private:
	void TakeIn();
	void LetGo(const TSharedRef<SWidget>& widget) const;

	SWidget* Owner = nullptr;
	TSharedRef<SWidget> Widget = SNullWidget::NullWidget;
};

/** A slot with what a layout would ask, set in chains: SVerticalBox::Slot().AutoHeight().Padding(4)[widget]. */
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

	/** All sides, horizontal and vertical, or left, top, right, bottom. */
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
	/** Lets somebody know where the slot will lie. */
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
