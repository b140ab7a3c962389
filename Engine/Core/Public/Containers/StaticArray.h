#pragma once

#include "Containers/Array.h"

/** A plain array that checks its indices and can be copied and compared. */
template <typename T, uint32 NumElements>
class TStaticArray
{
public:
	using ElementType = T;

	constexpr TStaticArray() = default;
	/** Copies one value to every place. */
	explicit TStaticArray(const T& value)
	{
		for (T& item : Items)
		{
			item = value;
		}
	}
	TStaticArray(std::initializer_list<T> items)
	{
		check(items.size() <= NumElements);
		T* place = Items;
		for (const T& item : items)
		{
			*place++ = item;
		}
	}

	FORCEINLINE T& operator[](int32 index)
	{
		CheckIndex(index);
		return Items[index];
	}
	FORCEINLINE const T& operator[](int32 index) const
	{
		CheckIndex(index);
		return Items[index];
	}
	static constexpr int32 Num() { return NumElements; }
	T* GetData() { return Items; }
	const T* GetData() const { return Items; }
	T* begin() { return Items; }
	const T* begin() const { return Items; }
	T* end() { return Items + NumElements; }
	const T* end() const { return Items + NumElements; }

	friend bool operator==(const TStaticArray& a, const TStaticArray& b)
	{
		for (uint32 index = 0; index < NumElements; ++index)
		{
			if (!(a.Items[index] == b.Items[index]))
			{
				return false;
			}
		}
		return true;
	}

private:
	static FORCEINLINE void CheckIndex(int32 index)
	{
		if (UNLIKELY(uint32(index) >= NumElements))
		{
			UE::Containers::ReportBadIndex(index, NumElements);
		}
	}

	T Items[NumElements]{};
};
