#pragma once

#include "Algo/Sort.h"
#include "Algo/StableSort.h"
#include "Containers/ContainerAllocationPolicies.h"
#include "Misc/AssertionMacros.h"

#include <initializer_list>

namespace UE::Containers
{
	[[noreturn]] ENGINE_API void ReportBadIndex(int64 index, int64 num);
	[[noreturn]] ENGINE_API void ReportBadNum(int64 num);

	// Parts of TArray that do not depend on the element type, so that they are compiled only once.

	/** Returns the new capacity for `count` more elements. Fatal if the array would get more than `most` elements. */
	ENGINE_API int64 GetMaxToGrowTo(int64 num, int64 count, int64 most, SIZE_T elementSize);
	/** Returns true if much of the array's memory is unused. */
	inline bool IsSparse(int64 num, int64 max)
	{
		return max - num > 64 && num < max / 3;
	}
	inline bool IsWithin(const void* address, const void* begin, const void* end)
	{
		return address >= begin && address < end;
	}
	inline void CheckRange(int64 index, int64 count, int64 num)
	{
		if (UNLIKELY(index < 0 || count < 0 || count > num - index))
		{
			ReportBadIndex(index, num);
		}
	}
}

/**
 * Dynamic array.
 *
 * Elements keep their addresses until an element is added or removed. Removing keeps the order, except in functions with Swap in their
 * name. `Reset`, and removals with `allowShrinking` = false, do not free memory. Parameters may refer to elements of the array itself.
 */
template <typename T, typename Allocator>
class TArray
{
public:
	using ElementType = T;
	using AllocatorType = Allocator;
	using SizeType = typename Allocator::SizeType;

	TArray() = default;
	TArray(std::initializer_list<T> items) { Append(items.begin(), SizeType(items.size())); }
	TArray(const T* items, SizeType count) { Append(items, count); }
	TArray(const TArray& other) { Append(other.GetData(), other.Num()); }
	TArray(TArray&& other) noexcept { TakeFrom(other); }
	template <typename OtherT, typename OtherAllocator>
	explicit TArray(const TArray<OtherT, OtherAllocator>& other)
	{
		Append(other);
	}
	template <typename OtherT, typename OtherSizeType>
	explicit TArray(const TArrayView<OtherT, OtherSizeType>& view)
	{
		Append(view);
	}
	~TArray()
	{
		DestructItems(GetData(), ArrayNum);
		Storage.Free();
	}

	TArray& operator=(const TArray& other)
	{
		if (this != &other)
		{
			if constexpr (std::is_trivially_destructible_v<T>)
			{
				Reset();
				Append(other.GetData(), other.Num());
			}
			else
			{
				// Copies `other` before the elements of this array are destroyed, because `other` may be a member of one of them.
				*this = TArray(other);
			}
		}
		return *this;
	}
	TArray& operator=(TArray&& other) noexcept
	{
		if (this != &other)
		{
			TArray old(static_cast<TArray&&>(*this));
			TakeFrom(other);
		}
		return *this;
	}
	TArray& operator=(std::initializer_list<T> items) { return *this = TArray(items); }
	template <typename OtherAllocator>
	TArray& operator=(const TArray<T, OtherAllocator>& other)
	{
		return *this = TArray(other);
	}

	// Access

	FORCEINLINE SizeType Num() const { return ArrayNum; }
	bool IsEmpty() const { return ArrayNum == 0; }
	SizeType Max() const { return ArrayMax; }
	SizeType GetSlack() const { return ArrayMax - ArrayNum; }
	bool IsValidIndex(SizeType index) const { return index >= 0 && index < ArrayNum; }
	FORCEINLINE T* GetData() { return Storage.GetData(); }
	FORCEINLINE const T* GetData() const { return Storage.GetData(); }

	FORCEINLINE T& operator[](SizeType index)
	{
		CheckIndex(index);
		return Storage.GetData()[Unsigned(index)];
	}
	FORCEINLINE const T& operator[](SizeType index) const
	{
		CheckIndex(index);
		return Storage.GetData()[Unsigned(index)];
	}
	T& Last(SizeType indexFromEnd = 0) { return (*this)[ArrayNum - indexFromEnd - 1]; }
	const T& Last(SizeType indexFromEnd = 0) const { return (*this)[ArrayNum - indexFromEnd - 1]; }
	T& Top() { return Last(); }
	const T& Top() const { return Last(); }

	FORCEINLINE T* begin() { return Storage.GetData(); }
	FORCEINLINE const T* begin() const { return Storage.GetData(); }
	FORCEINLINE T* end() { return Storage.GetData() + ArrayNum; }
	FORCEINLINE const T* end() const { return Storage.GetData() + ArrayNum; }

	friend bool operator==(const TArray& a, const TArray& b)
	{
		if (a.ArrayNum != b.ArrayNum)
		{
			return false;
		}
		for (SizeType index = 0; index < a.ArrayNum; ++index)
		{
			if (!(a.GetData()[index] == b.GetData()[index]))
			{
				return false;
			}
		}
		return true;
	}

	// Search. Keys may have any type that can be compared with an element.

	template <typename Key>
	SizeType IndexOfByKey(const Key& key) const
	{
		return IndexOfByPredicate([&key](const T& item) { return item == key; });
	}
	template <typename Predicate>
	SizeType IndexOfByPredicate(Predicate&& predicate) const
	{
		const T* const items = GetData();
		for (SizeType index = 0; index < ArrayNum; ++index)
		{
			if (Invoke(predicate, items[index]))
			{
				return index;
			}
		}
		return INDEX_NONE;
	}
	template <typename Predicate>
	SizeType FindLastByPredicate(Predicate&& predicate, SizeType startIndex) const
	{
		const T* const items = GetData();
		for (SizeType index = startIndex < ArrayNum ? startIndex : ArrayNum; index-- > 0;)
		{
			if (Invoke(predicate, items[index]))
			{
				return index;
			}
		}
		return INDEX_NONE;
	}
	template <typename Predicate>
	SizeType FindLastByPredicate(Predicate&& predicate) const
	{
		return FindLastByPredicate(predicate, ArrayNum);
	}

	SizeType Find(const T& item) const { return IndexOfByKey(item); }
	bool Find(const T& item, SizeType& outIndex) const { return (outIndex = Find(item)) != INDEX_NONE; }
	SizeType FindLast(const T& item) const
	{
		return FindLastByPredicate([&item](const T& other) { return other == item; });
	}
	bool FindLast(const T& item, SizeType& outIndex) const { return (outIndex = FindLast(item)) != INDEX_NONE; }
	template <typename Predicate>
	T* FindByPredicate(Predicate&& predicate)
	{
		return AtOrNull(IndexOfByPredicate(predicate));
	}
	template <typename Predicate>
	const T* FindByPredicate(Predicate&& predicate) const
	{
		return AtOrNull(IndexOfByPredicate(predicate));
	}
	template <typename Key>
	bool Contains(const Key& key) const
	{
		return IndexOfByKey(key) != INDEX_NONE;
	}
	template <typename Predicate>
	bool ContainsByPredicate(Predicate&& predicate) const
	{
		return IndexOfByPredicate(predicate) != INDEX_NONE;
	}
	template <typename Predicate>
	TArray FilterByPredicate(Predicate&& predicate) const
	{
		TArray result;
		for (const T& item : *this)
		{
			if (Invoke(predicate, item))
			{
				result.Add(item);
			}
		}
		return result;
	}

	// Adding elements. Functions return the index of the new element, or of the first of several.

	template <typename... Args>
	SizeType Emplace(Args&&... args)
	{
		if (UNLIKELY(ArrayNum == ArrayMax))
		{
			if constexpr (std::is_move_constructible_v<T>)
			{
				// Constructs the element before the array grows, because the arguments may refer to elements that are about to move.
				return AddGrowing(T(static_cast<Args&&>(args)...));
			}
			GrowFor(1);
		}
		::new (static_cast<void*>(GetData() + Unsigned(ArrayNum))) T(static_cast<Args&&>(args)...);
		return ArrayNum++;
	}
	template <typename... Args>
	T& Emplace_GetRef(Args&&... args)
	{
		return At(Emplace(static_cast<Args&&>(args)...));
	}
	SizeType Add(const T& item) { return Emplace(item); }
	SizeType Add(T&& item) { return Emplace(static_cast<T&&>(item)); }
	T& Add_GetRef(const T& item) { return Emplace_GetRef(item); }
	T& Add_GetRef(T&& item) { return Emplace_GetRef(static_cast<T&&>(item)); }
	void Push(const T& item) { Emplace(item); }
	void Push(T&& item) { Emplace(static_cast<T&&>(item)); }
	/** Adds the element unless there is an equal one. Returns the index of the new or the equal element. */
	SizeType AddUnique(const T& item)
	{
		const SizeType index = Find(item);
		return index != INDEX_NONE ? index : Add(item);
	}
	SizeType AddUnique(T&& item)
	{
		const SizeType index = Find(item);
		return index != INDEX_NONE ? index : Add(static_cast<T&&>(item));
	}

	/** Adds elements without constructing them. The caller has to construct them before anything reads them. */
	SizeType AddUninitialized(SizeType count = 1)
	{
		const SizeType index = ArrayNum;
		if (Unsigned(count) > Unsigned(ArrayMax - ArrayNum))
		{
			GrowFor(count);
		}
		ArrayNum += count;
		return index;
	}
	SizeType AddZeroed(SizeType count = 1)
	{
		const SizeType index = AddUninitialized(count);
		FMemory::Memzero(static_cast<void*>(GetData() + index), SIZE_T(count) * sizeof(T));
		return index;
	}
	SizeType AddDefaulted(SizeType count = 1)
	{
		const SizeType index = AddUninitialized(count);
		DefaultConstructItems(GetData() + index, count);
		return index;
	}
	T& AddDefaulted_GetRef() { return At(AddDefaulted()); }

	template <typename Source>
	void Append(const Source* items, SizeType count)
	{
		if (Unsigned(count) > Unsigned(ArrayMax - ArrayNum))
		{
			// If the items are part of this array, they move when it grows. The offset leads to their new address.
			const bool isOwn = Owns(items);
			const UPTRINT offset = reinterpret_cast<UPTRINT>(items) - reinterpret_cast<UPTRINT>(GetData());
			GrowFor(count);
			if (isOwn)
			{
				items = reinterpret_cast<const Source*>(reinterpret_cast<UPTRINT>(GetData()) + offset);
			}
		}
		ConstructItems(GetData() + ArrayNum, items, count);
		ArrayNum += count;
	}
	void Append(std::initializer_list<T> items) { Append(items.begin(), SizeType(items.size())); }
	template <CHasData Range>
	void Append(const Range& range)
	{
		Append(::GetData(range), SizeType(::GetNum(range)));
	}
	template <typename OtherAllocator>
	void Append(TArray<T, OtherAllocator>&& other)
	{
		const SizeType count = SizeType(other.Num());
		const SizeType index = AddUninitialized(count);
		RelocateItems(GetData() + index, other.GetData(), count);
		other.SetNumUnsafeInternal(0);
	}
	TArray& operator+=(const TArray& other)
	{
		Append(other);
		return *this;
	}
	TArray& operator+=(TArray&& other)
	{
		Append(static_cast<TArray&&>(other));
		return *this;
	}
	TArray& operator+=(std::initializer_list<T> items)
	{
		Append(items);
		return *this;
	}

	SizeType Insert(const T& item, SizeType index) { return Insert(T(item), index); }
	SizeType Insert(T&& item, SizeType index)
	{
		T moved(static_cast<T&&>(item));
		InsertUninitialized(index);
		::new (static_cast<void*>(GetData() + index)) T(static_cast<T&&>(moved));
		return index;
	}
	SizeType Insert(std::initializer_list<T> items, SizeType index)
	{
		return Insert(items.begin(), SizeType(items.size()), index);
	}
	template <typename OtherAllocator>
	SizeType Insert(const TArray<T, OtherAllocator>& items, SizeType index)
	{
		if constexpr (std::is_same_v<Allocator, OtherAllocator>)
		{
			if (this == &items)
			{
				return Insert(TArray(items), index);
			}
		}
		return Insert(items.GetData(), SizeType(items.Num()), index);
	}
	/** `items` must not point into this array, because the elements may move in memory before `items` is read. */
	SizeType Insert(const T* items, SizeType count, SizeType index)
	{
		InsertUninitialized(index, count);
		ConstructItems(GetData() + index, items, count);
		return index;
	}
	template <typename... Args>
	SizeType EmplaceAt(SizeType index, Args&&... args)
	{
		return Insert(T(static_cast<Args&&>(args)...), index);
	}
	void InsertUninitialized(SizeType index, SizeType count = 1)
	{
		UE::Containers::CheckRange(index, 0, ArrayNum);
		const SizeType tail = ArrayNum - index;
		AddUninitialized(count);
		RelocateItems(GetData() + index + count, GetData() + index, tail);
	}
	void InsertZeroed(SizeType index, SizeType count = 1)
	{
		InsertUninitialized(index, count);
		FMemory::Memzero(static_cast<void*>(GetData() + index), SIZE_T(count) * sizeof(T));
	}
	void InsertDefaulted(SizeType index, SizeType count = 1)
	{
		InsertUninitialized(index, count);
		DefaultConstructItems(GetData() + index, count);
	}

	// Removing elements

	void RemoveAt(SizeType index) { RemoveAt(index, 1); }
	void RemoveAt(SizeType index, SizeType count, bool allowShrinking = true)
	{
		UE::Containers::CheckRange(index, count, ArrayNum);
		T* const items = GetData() + index;
		DestructItems(items, count);
		RelocateItems(items, items + count, ArrayNum - index - count);
		ArrayNum -= count;
		ShrinkIfSparse(allowShrinking);
	}
	void RemoveAtSwap(SizeType index) { RemoveAtSwap(index, 1); }
	void RemoveAtSwap(SizeType index, SizeType count, bool allowShrinking = true)
	{
		UE::Containers::CheckRange(index, count, ArrayNum);
		T* const items = GetData() + index;
		DestructItems(items, count);
		const SizeType behind = ArrayNum - index - count;
		const SizeType moved = behind < count ? behind : count;
		RelocateItems(items, GetData() + ArrayNum - moved, moved);
		ArrayNum -= count;
		ShrinkIfSparse(allowShrinking);
	}
	T Pop(bool allowShrinking = true)
	{
		T result(static_cast<T&&>(Last()));
		RemoveAt(ArrayNum - 1, 1, allowShrinking);
		return result;
	}

	/** Removes all elements that equal `item`, and returns their number. */
	SizeType Remove(const T& item)
	{
		return WithSafeItem(item, [this](const T& safe) { return RemoveAll([&safe](const T& other) { return other == safe; }); });
	}
	SizeType RemoveSwap(const T& item, bool allowShrinking = true)
	{
		return WithSafeItem(item, [this, allowShrinking](const T& safe)
			{ return RemoveAllSwap([&safe](const T& other) { return other == safe; }, allowShrinking); });
	}
	/** Removes the first element that equals `item`. Returns the number of removed elements, 0 or 1. */
	SizeType RemoveSingle(const T& item)
	{
		const SizeType index = Find(item);
		if (index == INDEX_NONE)
		{
			return 0;
		}
		RemoveAt(index);
		return 1;
	}
	SizeType RemoveSingleSwap(const T& item, bool allowShrinking = true)
	{
		const SizeType index = Find(item);
		if (index == INDEX_NONE)
		{
			return 0;
		}
		RemoveAtSwap(index, 1, allowShrinking);
		return 1;
	}
	/** Removes the elements that the predicate accepts. Calls the predicate once for each element, in order. */
	template <typename Predicate>
	SizeType RemoveAll(const Predicate& predicate)
	{
		// Closes the gap that removed elements leave, even if the predicate throws.
		struct FGap
		{
			TArray& Array;
			SizeType Kept = 0;
			SizeType Seen = 0;

			~FGap()
			{
				T* const items = Array.GetData();
				if (Kept != Seen)
				{
					RelocateItems(items + Kept, items + Seen, Array.ArrayNum - Seen);
					Array.ArrayNum -= Seen - Kept;
				}
			}
		};

		const SizeType before = ArrayNum;
		{
			FGap gap{*this};
			for (T* const items = GetData(); gap.Seen < ArrayNum;)
			{
				T* const item = items + gap.Seen;
				if (Invoke(predicate, *item))
				{
					++gap.Seen;
					DestructItems(item, 1);
				}
				else
				{
					if (gap.Kept != gap.Seen)
					{
						RelocateItems(items + gap.Kept, item, 1);
					}
					++gap.Kept, ++gap.Seen;
				}
			}
		}
		const SizeType removed = before - ArrayNum;
		ShrinkIfSparse(removed != 0);
		return removed;
	}
	/** Fills each gap with the last element, which changes the order. */
	template <typename Predicate>
	SizeType RemoveAllSwap(const Predicate& predicate, bool allowShrinking = true)
	{
		const SizeType before = ArrayNum;
		for (SizeType index = 0; index < ArrayNum;)
		{
			if (Invoke(predicate, GetData()[index]))
			{
				RemoveAtSwap(index, 1, false);
			}
			else
			{
				++index;
			}
		}
		const SizeType removed = before - ArrayNum;
		ShrinkIfSparse(allowShrinking && removed != 0);
		return removed;
	}

	/** Removes all elements and keeps the memory. Allocates more memory if there is not enough for `newMax` elements. */
	void Reset(SizeType newMax = 0)
	{
		const SizeType old = ArrayNum;
		ArrayNum = 0;
		DestructItems(GetData(), old);
		Reserve(newMax);
	}
	/** Removes all elements and frees the memory, except for room for `slack` elements. */
	void Empty(SizeType slack = 0)
	{
		const SizeType old = ArrayNum;
		ArrayNum = 0;
		DestructItems(GetData(), old);
		Resize(slack);
	}

	// Size

	/** New elements are default-constructed. */
	void SetNum(SizeType newNum, bool allowShrinking = true)
	{
		if (newNum > ArrayNum)
		{
			AddDefaulted(newNum - ArrayNum);
		}
		else
		{
			RemoveAt(newNum, ArrayNum - newNum, allowShrinking);
		}
	}
	void SetNumZeroed(SizeType newNum, bool allowShrinking = true)
	{
		if (newNum > ArrayNum)
		{
			AddZeroed(newNum - ArrayNum);
		}
		else
		{
			RemoveAt(newNum, ArrayNum - newNum, allowShrinking);
		}
	}
	void SetNumUninitialized(SizeType newNum, bool allowShrinking = true)
	{
		if (newNum > ArrayNum)
		{
			AddUninitialized(newNum - ArrayNum);
		}
		else
		{
			RemoveAt(newNum, ArrayNum - newNum, allowShrinking);
		}
	}
	/** Changes only the count. Constructs and destroys no elements. */
	void SetNumUnsafeInternal(SizeType newNum)
	{
		checkSlow(newNum >= 0 && newNum <= ArrayMax);
		ArrayNum = newNum;
	}
	/** Replaces the contents by `count` copies of `item`. */
	void Init(const T& item, SizeType count)
	{
		const T copy(item);
		Reset(count);
		for (; count > 0; --count)
		{
			Add(copy);
		}
	}
	void Reserve(SizeType newMax)
	{
		if (newMax > ArrayMax)
		{
			Resize(newMax);
		}
	}
	void Shrink() { Resize(ArrayNum); }

	// Sorting. Arrays of pointers are sorted by the objects they point to.

	/** The order of equal elements is not kept. An inconsistent predicate gives an undefined order and does no other harm. */
	template <typename Predicate>
	void Sort(const Predicate& before)
	{
		Algo::Private::Sort(GetData(), ArrayNum, TDereferenceWrapper<T, const Predicate>{before});
	}
	void Sort() { Sort(TLess<>()); }
	template <typename Predicate>
	void StableSort(const Predicate& before)
	{
		Algo::Private::StableSort(GetData(), ArrayNum, TDereferenceWrapper<T, const Predicate>{before});
	}
	void StableSort() { StableSort(TLess<>()); }
	void Swap(SizeType first, SizeType second)
	{
		CheckIndex(first);
		CheckIndex(second);
		if (first != second)
		{
			::Swap(GetData()[first], GetData()[second]);
		}
	}

	// Heap functions. The top is the element that comes before all others.

	template <typename Predicate>
	void Heapify(const Predicate& before)
	{
		const TDereferenceWrapper<T, const Predicate> wrapper{before};
		Algo::Private::Heapify(GetData(), ArrayNum, wrapper);
	}
	void Heapify() { Heapify(TLess<>()); }
	template <typename Predicate>
	SizeType HeapPush(T item, const Predicate& before)
	{
		Add(static_cast<T&&>(item));
		const TDereferenceWrapper<T, const Predicate> wrapper{before};
		return Algo::Private::SiftUp(GetData(), ArrayNum - 1, wrapper);
	}
	SizeType HeapPush(T item) { return HeapPush(static_cast<T&&>(item), TLess<>()); }
	const T& HeapTop() const { return (*this)[0]; }
	template <typename Predicate>
	void HeapPopDiscard(const Predicate& before, bool allowShrinking = true)
	{
		HeapRemoveAt(0, before, allowShrinking);
	}
	void HeapPopDiscard(bool allowShrinking = true) { HeapRemoveAt(0, TLess<>(), allowShrinking); }
	template <typename Predicate>
	void HeapPop(T& outItem, const Predicate& before, bool allowShrinking = true)
	{
		outItem = static_cast<T&&>((*this)[0]);
		HeapRemoveAt(0, before, allowShrinking);
	}
	void HeapPop(T& outItem, bool allowShrinking = true) { HeapPop(outItem, TLess<>(), allowShrinking); }
	template <typename Predicate>
	void HeapRemoveAt(SizeType index, const Predicate& before, bool allowShrinking = true)
	{
		RemoveAtSwap(index, 1, allowShrinking);
		if (index < ArrayNum)
		{
			const TDereferenceWrapper<T, const Predicate> wrapper{before};
			Algo::Private::SiftDown(GetData(), Algo::Private::SiftUp(GetData(), index, wrapper), ArrayNum, wrapper);
		}
	}
	void HeapRemoveAt(SizeType index, bool allowShrinking = true) { HeapRemoveAt(index, TLess<>(), allowShrinking); }

	// Iterators that can remove elements: `for (auto It = array.CreateIterator(); It; ++It)`.

	template <typename ArrayType, typename ItemType>
	class TBaseIterator
	{
	public:
		explicit TBaseIterator(ArrayType& array, SizeType index = 0) : Array(array), Index(index) {}

		explicit operator bool() const { return Array.IsValidIndex(Index); }
		ItemType& operator*() const { return Array[Index]; }
		ItemType* operator->() const { return &Array[Index]; }
		TBaseIterator& operator++()
		{
			++Index;
			return *this;
		}
		TBaseIterator& operator--()
		{
			--Index;
			return *this;
		}
		SizeType GetIndex() const { return Index; }
		void Reset() { Index = 0; }
		/** Removes the current element. The next ++ moves to the element that followed it. */
		void RemoveCurrent() { Array.RemoveAt(Index--); }

	private:
		ArrayType& Array;
		SizeType Index;
	};
	using TIterator = TBaseIterator<TArray, T>;
	using TConstIterator = TBaseIterator<const TArray, const T>;
	TIterator CreateIterator() { return TIterator(*this); }
	TConstIterator CreateConstIterator() const { return TConstIterator(*this); }

private:
	/** Unsigned index type. One unsigned comparison also catches negative indices, and address computations need no sign extension. */
	using Unsigned = std::make_unsigned_t<SizeType>;

	FORCEINLINE void CheckIndex(SizeType index) const
	{
		if (UNLIKELY(Unsigned(index) >= Unsigned(ArrayNum)))
		{
			UE::Containers::ReportBadIndex(index, ArrayNum);
		}
	}
	bool Owns(const void* address) const { return UE::Containers::IsWithin(address, GetData(), GetData() + ArrayNum); }
	/** Calls the function with `item`. Uses a copy if `item` is in this array, because the function may move the elements. */
	template <typename Function>
	SizeType WithSafeItem(const T& item, const Function& function)
	{
		if constexpr (std::is_copy_constructible_v<T>)
		{
			if (Owns(&item))
			{
				return function(T(item));
			}
		}
		return function(item);
	}

	/** Returns an element without checking the index. In At(Add(...)), GetData() runs after Add, which may move the array. */
	FORCEINLINE T& At(SizeType index) { return GetData()[index]; }
	T* AtOrNull(SizeType index) { return index == INDEX_NONE ? nullptr : GetData() + index; }
	const T* AtOrNull(SizeType index) const { return index == INDEX_NONE ? nullptr : GetData() + index; }

	FORCENOINLINE SizeType AddGrowing(T&& item)
	{
		GrowFor(1);
		::new (static_cast<void*>(GetData() + ArrayNum)) T(static_cast<T&&>(item));
		return ArrayNum++;
	}
	FORCENOINLINE void GrowFor(SizeType count)
	{
		Resize(SizeType(UE::Containers::GetMaxToGrowTo(ArrayNum, count, TNumericLimits<SizeType>::Max(), sizeof(T))));
	}
	void ShrinkIfSparse(bool allowShrinking)
	{
		if (allowShrinking && UE::Containers::IsSparse(ArrayNum, ArrayMax))
		{
			Resize(ArrayNum + ArrayNum / 2);
		}
	}
	void Resize(SizeType newMax)
	{
		if (UNLIKELY(newMax < 0))
		{
			UE::Containers::ReportBadNum(newMax);
		}
		newMax = newMax > StorageType::InlineMax ? newMax : StorageType::InlineMax;
		if (newMax != ArrayMax)
		{
			Storage.Resize(ArrayNum, newMax);
			ArrayMax = newMax;
		}
	}
	/** Moves the elements of `other` to this array, which must be empty and own no memory. */
	void TakeFrom(TArray& other)
	{
		Storage.TakeFrom(other.Storage, other.ArrayNum);
		ArrayNum = other.ArrayNum;
		ArrayMax = other.ArrayMax;
		other.ArrayNum = 0;
		other.ArrayMax = StorageType::InlineMax;
	}
	using StorageType = typename Allocator::template ForElementType<T>;
	StorageType Storage;
	SizeType ArrayNum = 0;
	SizeType ArrayMax = StorageType::InlineMax;
};

template <typename T>
struct TIsTriviallyRelocatable<TArray<T, FDefaultAllocator>> : std::true_type
{
};
template <typename T>
struct TIsTriviallyRelocatable<TArray<T, FDefaultAllocator64>> : std::true_type
{
};
template <typename T, uint32 NumInlineElements>
struct TIsTriviallyRelocatable<TArray<T, TInlineAllocator<NumInlineElements>>> : TIsTriviallyRelocatable<T>
{
};
