#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"

/** Queue in one block of memory. Items are added at the end and taken from the front. */
template <typename T>
class TFifo
{
public:
	int32 Num() const { return Items.Num() - First; }
	bool IsEmpty() const { return Num() == 0; }
	T* GetData() { return Items.GetData() + First; }
	T& operator[](int32 index) { return Items[First + index]; }
	const T& operator[](int32 index) const { return Items[First + index]; }
	T* begin() { return GetData(); }
	T* end() { return Items.GetData() + Items.Num(); }

	T& Add(T&& item) { return Items.Add_GetRef(MoveTemp(item)); }
	/** Grows the queue to `count` items. The new items are zero. */
	void GrowTo(int32 count) { Items.SetNumZeroed(First + FMath::Max(count, Num()), false); }
	void Append(const T* items, int32 count) { Items.Append(items, count); }
	/** Removes items from the front. The remaining items are moved in memory only occasionally. */
	void Remove(int32 count)
	{
		First += count;
		if (First * 2 > Items.Num())
		{
			Items.RemoveAt(0, First, false);
			First = 0;
		}
	}

private:
	TArray<T> Items;
	int32 First = 0;
};
