#pragma once

#include "Containers/Array.h"

namespace UE::Containers
{
	/** Any range whose elements can be viewed as consecutive elements of type T. */
	template <typename Range, typename T>
	concept CRangeOf = std::is_convertible_v < std::remove_pointer_t<decltype(::GetData(std::declval<Range&>()))>(*)
	[], T (*)[] > ;
}

/**
 * View of consecutive elements that another container owns. Used as the parameter type of functions that read the elements, or change them
 * in place.
 */
template <typename T, typename SizeType>
class TArrayView
{
public:
	using ElementType = T;

	TArrayView() = default;
	TArrayView(T* items, SizeType count) : Items(items), Count(count) { check(count >= 0); }
	/** Creates a view of a TArray, a C array or another view. */
	template <UE::Containers::CRangeOf<T> Range>
	TArrayView(Range&& range) : Items(::GetData(range)), Count(SizeType(::GetNum(range)))
	{
	}
	/** Allows calls such as Sum({1, 2, 3}). The view is valid only during the call. */
	TArrayView(std::initializer_list<std::remove_const_t<T>> items) : Items(items.begin()), Count(SizeType(items.size())) {}

	FORCEINLINE T* GetData() const { return Items; }
	FORCEINLINE SizeType Num() const { return Count; }
	bool IsEmpty() const { return Count == 0; }
	bool IsValidIndex(SizeType index) const { return index >= 0 && index < Count; }
	FORCEINLINE T& operator[](SizeType index) const
	{
		if (UNLIKELY(!IsValidIndex(index)))
		{
			UE::Containers::ReportBadIndex(index, Count);
		}
		return Items[index];
	}
	T& Last(SizeType indexFromEnd = 0) const { return (*this)[Count - indexFromEnd - 1]; }
	T* begin() const { return Items; }
	T* end() const { return Items + Count; }

	/** The range must lie within this view. */
	TArrayView Slice(SizeType index, SizeType count) const
	{
		check(index >= 0 && count >= 0 && count <= Count - index);
		return TArrayView(Items + index, count);
	}
	/** Left returns the first `count` elements, LeftChop all except the last `count`. Right and RightChop count from the other end. */
	TArrayView Left(SizeType count) const { return Slice(0, Clamp(count)); }
	TArrayView Right(SizeType count) const { return Slice(Count - Clamp(count), Clamp(count)); }
	TArrayView LeftChop(SizeType count) const { return Left(Count - Clamp(count)); }
	TArrayView RightChop(SizeType count) const { return Right(Count - Clamp(count)); }

	template <typename Key>
	SizeType Find(const Key& key) const
	{
		for (SizeType index = 0; index < Count; ++index)
		{
			if (Items[index] == key)
			{
				return index;
			}
		}
		return INDEX_NONE;
	}
	template <typename Key>
	bool Contains(const Key& key) const
	{
		return Find(key) != INDEX_NONE;
	}
	template <typename Predicate>
	T* FindByPredicate(Predicate&& predicate) const
	{
		for (T& item : *this)
		{
			if (Invoke(predicate, item))
			{
				return &item;
			}
		}
		return nullptr;
	}
	template <typename Predicate>
	bool ContainsByPredicate(Predicate&& predicate) const
	{
		return FindByPredicate(predicate) != nullptr;
	}

private:
	SizeType Clamp(SizeType count) const { return count < 0 ? 0 : count < Count ? count : Count; }

	T* Items = nullptr;
	SizeType Count = 0;
};

template <typename Range>
auto MakeArrayView(Range&& range)
{
	return TArrayView<std::remove_pointer_t<decltype(::GetData(range))>>(range);
}
template <typename T, typename SizeType>
TArrayView<T> MakeArrayView(T* items, SizeType count)
{
	return TArrayView<T>(items, count);
}
