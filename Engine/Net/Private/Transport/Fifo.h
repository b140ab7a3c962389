#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"

/** A queue in one piece of memory: added to at the end, taken from the front. */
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
	/** The new ones are zero. */
	void GrowTo(int32 count) { Items.SetNumZeroed(First + FMath::Max(count, Num()), false); }
	void Append(const T* items, int32 count) { Items.Append(items, count); }
	/** From the front. The memory behind them moves up only now and then. */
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
