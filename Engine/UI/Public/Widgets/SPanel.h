#pragma once

#include "Widgets/DeclarativeSyntaxSupport.h"

/** A widget with any number of slots. */
template <typename SlotType>
class TPanel : public SWidget
{
public:
	using FSlot = SlotType;
	static FSlot Slot() { return FSlot(); }

	/** Adds a slot before the slot with this index. By default, adds it at the end. */
	FSlot& AddSlot(int32 index = INDEX_NONE)
	{
		const TSharedRef<FSlot> slot = MakeShared<FSlot>();
		Slots.Insert(slot, index == INDEX_NONE ? Slots.Num() : index);
		slot->SetOwner(this);
		return *slot;
	}
	/** Returns the index of the removed widget, or -1. */
	int32 RemoveSlot(const TSharedRef<SWidget>& widget)
	{
		const int32 index = Slots.IndexOfByPredicate([&widget](const auto& slot) { return slot->GetWidget() == widget; });
		if (index != INDEX_NONE)
		{
			RemoveSlotAt(index);
		}
		return index;
	}
	void ClearChildren()
	{
		while (!Slots.IsEmpty())
		{
			RemoveSlotAt(Slots.Num() - 1);
		}
	}
	int32 NumSlots() const { return Slots.Num(); }
	FSlot& GetSlot(int32 index) const { return *Slots[index]; }

	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override
	{
		for (const TSharedPtr<FSlot>& slot : Slots)
		{
			visit(slot->GetWidget());
		}
	}

protected:
	void AddSlots(const TArray<TSharedPtr<FSlot>>& slots)
	{
		for (const TSharedPtr<FSlot>& slot : slots)
		{
			Slots.Add(slot);
			slot->SetOwner(this);
		}
	}

private:
	void RemoveSlotAt(int32 index)
	{
		// Removes the slot from the list before it calls DetachWidget, because DetachWidget may call code that uses the list.
		const TSharedPtr<FSlot> removed = Slots[index];
		Slots.RemoveAt(index);
		removed->DetachWidget();
	}

	TArray<TSharedPtr<FSlot>> Slots;
};
