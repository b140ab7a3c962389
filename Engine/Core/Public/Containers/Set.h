#pragma once

#include "Containers/Array.h"
#include "Templates/TypeHash.h"

/** Elements on the heap: the only way that sets and maps keep them. */
struct FDefaultSetAllocator
{
};

/** What a set asks about its elements: their key, whether two keys match, and their hash. Keys that match must hash alike. */
template <typename ElementType, typename InKeyType, bool AllowDuplicateKeys = false>
struct BaseKeyFuncs
{
	using KeyType = InKeyType;
	using KeyInitType = const InKeyType&;
	using ElementInitType = const ElementType&;
	static constexpr bool bAllowDuplicateKeys = AllowDuplicateKeys;
};

/** Elements that are their own keys, by `==` and GetTypeHash. */
template <typename T, bool AllowDuplicateKeys>
struct DefaultKeyFuncs : BaseKeyFuncs<T, T, AllowDuplicateKeys>
{
	static FORCEINLINE const T& GetSetKey(const T& element) { return element; }
	template <typename ComparableKey>
	static FORCEINLINE bool Matches(const T& a, const ComparableKey& b)
	{
		return a == b;
	}
	template <typename ComparableKey>
	static FORCEINLINE uint32 GetKeyHash(const ComparableKey& key)
	{
		return GetTypeHash(key);
	}
};

/** The place of an element in a set. It stays good until something is added. */
class FSetElementId
{
public:
	FSetElementId() = default;

	bool IsValidId() const { return Index != INDEX_NONE; }
	int32 AsInteger() const { return Index; }
	static FSetElementId FromInteger(int32 index)
	{
		FSetElementId id;
		id.Index = index;
		return id;
	}
	friend bool operator==(FSetElementId a, FSetElementId b) { return a.Index == b.Index; }

private:
	int32 Index = INDEX_NONE;
};

/**
 * Elements found by their key, and walked in the order in which they were added.
 *
 * They lie in one block in that order, with an index of their hashes behind them. Removing leaves a hole that walks step over,
 * so neither order nor address of the others changes, and elements may be removed during a walk. Adding may move everything; it
 * also closes the holes, when the block is full.
 */
template <typename T, typename KeyFuncs, typename Allocator>
class TSet
{
	static_assert(std::is_same_v<Allocator, FDefaultSetAllocator>);

public:
	using ElementType = T;
	using KeyType = typename KeyFuncs::KeyType;

	TSet() = default;
	TSet(std::initializer_list<T> items) { Append(items); }
	explicit TSet(const TArray<T>& items) { Append(items); }
	TSet(const TSet& other) { CopyFrom(other); }
	TSet(TSet&& other) noexcept { TakeFrom(other); }
	~TSet() { Discard(); }
	TSet& operator=(const TSet& other)
	{
		if (this != &other)
		{
			*this = TSet(other);
		}
		return *this;
	}
	TSet& operator=(TSet&& other) noexcept
	{
		if (this != &other)
		{
			TSet old(static_cast<TSet&&>(*this));
			TakeFrom(other);
		}
		return *this;
	}
	TSet& operator=(std::initializer_list<T> items) { return *this = TSet(items); }

	// Looking.

	FORCEINLINE int32 Num() const { return End - NumHoles; }
	FORCEINLINE bool IsEmpty() const { return Num() == 0; }
	SIZE_T GetAllocatedSize() const { return Max ? GetBlockSize(Max, GetNumSlots()) : 0; }

	bool Contains(const KeyType& key) const { return FindIndex(KeyFuncs::GetKeyHash(key), key) != INDEX_NONE; }
	T* Find(const KeyType& key) { return FindByHash(KeyFuncs::GetKeyHash(key), key); }
	const T* Find(const KeyType& key) const { return FindByHash(KeyFuncs::GetKeyHash(key), key); }
	FSetElementId FindId(const KeyType& key) const
	{
		return FSetElementId::FromInteger(FindIndex(KeyFuncs::GetKeyHash(key), key));
	}
	/** With a hash made before, and a key of any type that matches alike: finds a string by a view of one, for example. */
	template <typename ComparableKey>
	T* FindByHash(uint32 hash, const ComparableKey& key)
	{
		const int32 index = FindIndex(hash, key);
		return index == INDEX_NONE ? nullptr : Items + index;
	}
	template <typename ComparableKey>
	const T* FindByHash(uint32 hash, const ComparableKey& key) const
	{
		return const_cast<TSet*>(this)->FindByHash(hash, key);
	}
	template <typename ComparableKey>
	bool ContainsByHash(uint32 hash, const ComparableKey& key) const
	{
		return FindIndex(hash, key) != INDEX_NONE;
	}
	/** Calls the function with the id of every element that has this key, in the order in which they were added. */
	template <typename ComparableKey, typename Function>
	void ForEachMatch(uint32 hash, const ComparableKey& key, Function&& function) const
	{
		if (End == 0)
		{
			return;
		}
		const uint32 mask = GetMask();
		for (uint32 slot = GetHome(hash); Slots[slot].Index != INDEX_NONE; slot = (slot + 1) & mask)
		{
			if (Slots[slot].Hash == hash && KeyFuncs::Matches(KeyFuncs::GetSetKey(Items[Slots[slot].Index]), key))
			{
				function(FSetElementId::FromInteger(Slots[slot].Index));
			}
		}
	}

	/** Ids run from 0 to below this; some may be holes. */
	int32 GetMaxIndex() const { return End; }
	bool IsValidId(FSetElementId id) const { return id.AsInteger() >= 0 && id.AsInteger() < End && !IsHole(id.AsInteger()); }
	T& operator[](FSetElementId id)
	{
		check(IsValidId(id));
		return Items[id.AsInteger()];
	}
	const T& operator[](FSetElementId id) const { return const_cast<TSet&>(*this)[id]; }

	TArray<T> Array() const
	{
		TArray<T> result;
		result.Reserve(Num());
		for (const T& item : *this)
		{
			result.Add(item);
		}
		return result;
	}

	// Adding.

	/** An element with the same key is replaced, and keeps its place. */
	FSetElementId Add(const T& item, bool* wasThere = nullptr) { return Emplace(item, wasThere); }
	FSetElementId Add(T&& item, bool* wasThere = nullptr) { return Emplace(static_cast<T&&>(item), wasThere); }
	template <typename Source = T>
	FSetElementId Emplace(Source&& source, bool* wasThere = nullptr)
	{
		if constexpr (std::is_same_v<std::remove_cvref_t<Source>, T>)
		{
			const uint32 hash = KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(source));
			return EmplaceByHash(hash, KeyFuncs::GetSetKey(source), wasThere, static_cast<Source&&>(source));
		}
		else
		{
			return Emplace(T(static_cast<Source&&>(source)), wasThere);
		}
	}
	/** The same with a hash made before. The arguments make the element; the key must be what they give it. */
	template <typename ComparableKey, typename... Args>
	FSetElementId EmplaceByHash(uint32 hash, const ComparableKey& key, bool* wasThere, Args&&... args)
	{
		int32 index = KeyFuncs::bAllowDuplicateKeys ? int32(INDEX_NONE) : FindIndex(hash, key);
		if (wasThere)
		{
			*wasThere = index != INDEX_NONE;
		}
		if (index == INDEX_NONE)
		{
			return FSetElementId::FromInteger(EmplaceNew(hash, static_cast<Args&&>(args)...));
		}
		Replace(Items[index], T(static_cast<Args&&>(args)...));
		return FSetElementId::FromInteger(index);
	}
	T& FindOrAdd(const T& item, bool* wasThere = nullptr) { return FindOrEmplace(item, wasThere); }
	T& FindOrAdd(T&& item, bool* wasThere = nullptr) { return FindOrEmplace(static_cast<T&&>(item), wasThere); }
	/** The element with this key; when there is none, one made of the arguments, which must have the key. */
	template <typename ComparableKey, typename... Args>
	T& FindOrEmplaceByHash(uint32 hash, const ComparableKey& key, Args&&... args)
	{
		int32 index = FindIndex(hash, key);
		if (index == INDEX_NONE)
		{
			index = EmplaceNew(hash, static_cast<Args&&>(args)...);
		}
		return Items[index];
	}
	/** Appends the elements of any range. */
	template <typename Range>
	void Append(const Range& range)
	{
		for (const auto& item : range)
		{
			Emplace(item);
		}
	}
	void Append(std::initializer_list<T> items)
	{
		Reserve(Num() + int32(items.size()));
		for (const T& item : items)
		{
			Emplace(item);
		}
	}

	// Removing.

	/** Returns how many there were. */
	int32 Remove(const KeyType& key) { return RemoveByHash(KeyFuncs::GetKeyHash(key), key); }
	template <typename ComparableKey>
	int32 RemoveByHash(uint32 hash, const ComparableKey& key)
	{
		if constexpr (KeyFuncs::bAllowDuplicateKeys)
		{
			// All are found first: the key may end together with one of them.
			TArray<int32, TInlineAllocator<16>> found;
			ForEachMatch(hash, key, [&found](FSetElementId id) { found.Add(id.AsInteger()); });
			for (const int32 index : found)
			{
				RemoveIndex(index, hash);
			}
			return found.Num();
		}
		else
		{
			const int32 index = FindIndex(hash, key);
			if (index == INDEX_NONE)
			{
				return 0;
			}
			RemoveIndex(index, hash);
			return 1;
		}
	}
	void Remove(FSetElementId id)
	{
		check(IsValidId(id));
		RemoveIndex(id.AsInteger(), KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(Items[id.AsInteger()])));
	}
	/** Removes everything and keeps the memory. */
	void Reset()
	{
		if (End)
		{
			DestructAll();
			End = 0;
			NumHoles = 0;
			ClearSlots();
		}
	}
	/** Removes everything and frees the memory, except for what `slack` elements need. */
	void Empty(int32 slack = 0)
	{
		*this = TSet();
		Reserve(slack);
	}

	// Size and order.

	void Reserve(int32 num)
	{
		if (num > Max)
		{
			Rebuild(num);
		}
	}
	/** Gives back the memory that no element uses. */
	void Shrink()
	{
		if (IsEmpty())
		{
			Empty();
		}
		else if (GetNumSlotsFor(Num()) < GetNumSlots() || NumHoles)
		{
			Rebuild(Num());
		}
	}
	/** Closes the holes that removed elements left. */
	void Compact()
	{
		if (NumHoles)
		{
			Rebuild(Max);
		}
	}
	void CompactStable() { Compact(); }

	/** Changes the order of all later walks. Pointers are sorted by what they point to. */
	template <typename Predicate>
	void Sort(const Predicate& before)
	{
		Reorder(
			[&before](T* items, int32 num) { Algo::Private::Sort(items, num, TDereferenceWrapper<T, const Predicate>{before}); });
	}
	template <typename Predicate>
	void StableSort(const Predicate& before)
	{
		Reorder([&before](T* items, int32 num)
			{ Algo::Private::StableSort(items, num, TDereferenceWrapper<T, const Predicate>{before}); });
	}
	/** Lets a function put the elements in another order: it gets them as a plain array. */
	template <typename Function>
	void Reorder(Function&& function)
	{
		Compact();
		if (End > 1)
		{
			// The index is put right also when the function throws.
			struct FReindex
			{
				TSet& Set;
				~FReindex() { Set.Reindex(); }
			} reindex{*this};
			function(Items, End);
		}
	}

	/** Finds everything again after elements were changed in place. */
	void Rehash()
	{
		Compact();
		if (End)
		{
			Reindex();
		}
	}
	/** Adds an element next to one with the same key: for keys that have lost their meaning, like references to what is gone. */
	FSetElementId AddDuplicate(T&& item)
	{
		const uint32 hash = KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(item));
		return FSetElementId::FromInteger(EmplaceNew(hash, static_cast<T&&>(item)));
	}

	// Sets as such.

	TSet Intersect(const TSet& other) const
	{
		const bool otherIsSmaller = other.Num() < Num();
		const TSet& smaller = otherIsSmaller ? other : *this;
		const TSet& larger = otherIsSmaller ? *this : other;
		TSet result;
		for (const T& item : smaller)
		{
			if (larger.Contains(KeyFuncs::GetSetKey(item)))
			{
				result.Add(item);
			}
		}
		return result;
	}
	TSet Union(const TSet& other) const
	{
		TSet result(*this);
		result.Append(other);
		return result;
	}
	/** What is here and not there. */
	TSet Difference(const TSet& other) const
	{
		TSet result;
		for (const T& item : *this)
		{
			if (!other.Contains(KeyFuncs::GetSetKey(item)))
			{
				result.Add(item);
			}
		}
		return result;
	}
	/** Whether everything there is here too. */
	bool Includes(const TSet& other) const
	{
		if (other.Num() > Num())
		{
			return false;
		}
		for (const T& item : other)
		{
			if (!Contains(KeyFuncs::GetSetKey(item)))
			{
				return false;
			}
		}
		return true;
	}

	// Walking.

	template <typename SetType, typename ItemType>
	class TBaseIterator
	{
	public:
		FORCEINLINE explicit TBaseIterator(SetType& set, int32 index = 0) : Set(set), Index(index) { SkipHoles(); }

		FORCEINLINE explicit operator bool() const { return Index < Set.End; }
		FORCEINLINE ItemType& operator*() const { return Set.Items[Index]; }
		FORCEINLINE ItemType* operator->() const { return Set.Items + Index; }
		FORCEINLINE TBaseIterator& operator++()
		{
			++Index;
			SkipHoles();
			return *this;
		}
		/** For range-for, which compares with the end only. */
		FORCEINLINE bool operator!=(const TBaseIterator&) const { return Index < Set.End; }
		FSetElementId GetId() const { return FSetElementId::FromInteger(Index); }
		/** The next step leads to the element behind the removed one. */
		void RemoveCurrent() { Set.Remove(GetId()); }

	private:
		FORCEINLINE void SkipHoles()
		{
			if (UNLIKELY(Set.NumHoles))
			{
				while (Index < Set.End && Set.IsHole(Index))
				{
					++Index;
				}
			}
		}

		SetType& Set;
		int32 Index;
	};
	using TIterator = TBaseIterator<TSet, T>;
	using TConstIterator = TBaseIterator<const TSet, const T>;
	TIterator CreateIterator() { return TIterator(*this); }
	TConstIterator CreateConstIterator() const { return TConstIterator(*this); }
	FORCEINLINE TIterator begin() { return TIterator(*this); }
	FORCEINLINE TConstIterator begin() const { return TConstIterator(*this); }
	FORCEINLINE TIterator end() { return TIterator(*this, End); }
	FORCEINLINE TConstIterator end() const { return TConstIterator(*this, End); }

private:
	/** An entry of the index. An element stands in the first free slot from its home on. */
	struct FSlot
	{
		uint32 Hash;
		int32 Index;
	};

	template <typename ComparableKey>
	FORCEINLINE int32 FindIndex(uint32 hash, const ComparableKey& key) const
	{
		if (End == 0)
		{
			return INDEX_NONE;
		}
		const uint32 mask = GetMask();
		for (uint32 slot = GetHome(hash);; slot = (slot + 1) & mask)
		{
			const FSlot found = Slots[slot];
			if (found.Index == INDEX_NONE)
			{
				return INDEX_NONE;
			}
			if (found.Hash == hash && KeyFuncs::Matches(KeyFuncs::GetSetKey(Items[found.Index]), key))
			{
				return found.Index;
			}
		}
	}

	template <typename... Args>
	FORCEINLINE int32 EmplaceNew(uint32 hash, Args&&... args)
	{
		if (UNLIKELY(End == Max))
		{
			if constexpr (std::is_move_constructible_v<T>)
			{
				// The arguments may refer to elements that are about to move.
				T item(static_cast<Args&&>(args)...);
				Grow();
				return Place(hash, static_cast<T&&>(item));
			}
			else
			{
				Grow();
			}
		}
		return Place(hash, static_cast<Args&&>(args)...);
	}
	template <typename... Args>
	FORCEINLINE int32 Place(uint32 hash, Args&&... args)
	{
		::new (static_cast<void*>(Items + End)) T(static_cast<Args&&>(args)...);
		if (UNLIKELY(NumHoles))
		{
			SetHole(End, false);
		}
		Enter(hash, End);
		return End++;
	}
	FORCEINLINE void Enter(uint32 hash, int32 index)
	{
		const uint32 mask = GetMask();
		uint32 slot = GetHome(hash);
		while (Slots[slot].Index != INDEX_NONE)
		{
			slot = (slot + 1) & mask;
		}
		Slots[slot] = {hash, index};
	}

	/** The old element ends last, when the set is whole again: its destructor may use the set. */
	static void Replace(T& item, T&& next)
	{
		[[maybe_unused]] T old(static_cast<T&&>(item));
		item.~T();
		::new (static_cast<void*>(&item)) T(static_cast<T&&>(next));
	}

	void RemoveIndex(int32 index, uint32 hash)
	{
		if constexpr (std::is_trivially_destructible_v<T> || !std::is_move_constructible_v<T>)
		{
			Items[index].~T();
			Vacate(index, hash);
		}
		else
		{
			// As above.
			T old(static_cast<T&&>(Items[index]));
			Items[index].~T();
			Vacate(index, hash);
		}
	}

	/** Takes an element that has ended out of the books. */
	void Vacate(int32 index, uint32 hash)
	{
		const uint32 mask = GetMask();
		uint32 gap = GetHome(hash);
		while (Slots[gap].Index != index)
		{
			gap = (gap + 1) & mask;
		}
		// Whoever stands behind the gap and would rather stand in it moves up.
		for (uint32 slot = (gap + 1) & mask; Slots[slot].Index != INDEX_NONE; slot = (slot + 1) & mask)
		{
			if (((slot - GetHome(Slots[slot].Hash)) & mask) >= ((slot - gap) & mask))
			{
				Slots[gap] = Slots[slot];
				gap = slot;
			}
		}
		Slots[gap].Index = INDEX_NONE;

		if (index == End - 1)
		{
			for (--End; IsHole(End - 1); --End)
			{
				--NumHoles;
			}
		}
		else
		{
			if (NumHoles == 0)
			{
				FMemory::Memzero(GetHoles(), GetHoleBytes(Max));
			}
			SetHole(index, true);
			++NumHoles;
		}
	}

	// The block: elements, slots, and a bit for each element that tells a hole. The bits count only while there are holes.

	uint32 GetMask() const { return 0xffffffffu >> Shift; }
	uint32 GetNumSlots() const { return GetMask() + 1; }
	/** Multiplying by the golden ratio spreads hashes that differ only in a few bits. */
	FORCEINLINE uint32 GetHome(uint32 hash) const { return (hash * 0x9e3779b9u) >> Shift; }
	uint32* GetHoles() const { return reinterpret_cast<uint32*>(Slots + GetNumSlots()); }
	static SIZE_T GetHoleBytes(int32 max) { return SIZE_T(max + 31) / 32 * 4; }
	FORCEINLINE bool IsHole(int32 index) const { return NumHoles && (GetHoles()[index / 32] >> (index % 32) & 1); }
	void SetHole(int32 index, bool isHole)
	{
		uint32& bits = GetHoles()[index / 32];
		bits = isHole ? bits | 1u << (index % 32) : bits & ~(1u << (index % 32));
	}
	static SIZE_T GetSlotOffset(int32 max) { return (SIZE_T(max) * sizeof(T) + alignof(FSlot) - 1) & ~(alignof(FSlot) - 1); }
	static SIZE_T GetBlockSize(int32 max, uint32 numSlots)
	{
		return GetSlotOffset(max) + SIZE_T(numSlots) * sizeof(FSlot) + GetHoleBytes(max);
	}
	/** A quarter of the slots stays free, so that searches end soon. */
	static int32 GetMaxFor(uint32 numSlots) { return int32(numSlots / 4 * 3); }
	static uint32 GetNumSlotsFor(int32 num)
	{
		if (UNLIKELY(num < 0 || num > GetMaxFor(1u << 31)))
		{
			UE::Containers::ReportBadNum(num);
		}
		uint32 numSlots = 4;
		while (GetMaxFor(numSlots) < num)
		{
			numSlots *= 2;
		}
		return numSlots;
	}
	/** Makes an empty block for at least so many elements. */
	void Allocate(int32 num)
	{
		const uint32 numSlots = GetNumSlotsFor(num);
		Max = GetMaxFor(numSlots);
		Shift = uint8(__builtin_clz(numSlots) + 1);
		Items = static_cast<T*>(
			FMemory::Malloc(GetBlockSize(Max, numSlots), alignof(T) > alignof(FSlot) ? alignof(T) : alignof(FSlot)));
		Slots = reinterpret_cast<FSlot*>(reinterpret_cast<uint8*>(Items) + GetSlotOffset(Max));
		ClearSlots();
	}
	void ClearSlots() { FMemory::Memset(Slots, 0xff, SIZE_T(GetNumSlots()) * sizeof(FSlot)); }

	FORCENOINLINE void Grow()
	{
		// With many holes, closing them is enough.
		Rebuild(NumHoles > Max / 4 ? Max : Max + 1);
	}
	/** Moves everything to a new block for at least so many elements, without holes. */
	void Rebuild(int32 max)
	{
		TSet old(static_cast<TSet&&>(*this));
		Allocate(max);
		FillFrom(old, [](T* to, T* from, int32 count) { RelocateItems(to, from, count); });
		old.End = 0;
	}
	void CopyFrom(const TSet& other)
	{
		if (!other.IsEmpty())
		{
			Allocate(other.Num());
			FillFrom(other, [](T* to, T* from, int32 count) { ConstructItems(to, from, count); });
		}
	}
	/** Takes elements in their order, and their hashes from the other's index: asking the keys again would cost more. */
	template <typename Transfer>
	void FillFrom(const TSet& other, Transfer transfer)
	{
		if (other.End == 0)
		{
			return;
		}
		TArray<int32> newIndices;
		if (other.NumHoles)
		{
			newIndices.SetNumUninitialized(other.End);
			for (int32 index = 0; index < other.End; ++index)
			{
				if (!other.IsHole(index))
				{
					transfer(Items + End, other.Items + index, 1);
					newIndices.GetData()[index] = End++;
				}
			}
		}
		else
		{
			transfer(Items, other.Items, other.End);
			End = other.End;
		}

		// From a free slot once around, so that elements with the same key keep their order.
		const uint32 mask = other.GetMask();
		uint32 start = 0;
		while (other.Slots[start].Index != INDEX_NONE)
		{
			++start;
		}
		for (uint32 step = 1; step <= mask; ++step)
		{
			const FSlot slot = other.Slots[(start + step) & mask];
			if (slot.Index != INDEX_NONE)
			{
				Enter(slot.Hash, other.NumHoles ? newIndices.GetData()[slot.Index] : slot.Index);
			}
		}
	}
	/** Makes the index anew from the keys. There must be no holes. */
	void Reindex()
	{
		ClearSlots();
		for (int32 index = 0; index < End; ++index)
		{
			Enter(KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(Items[index])), index);
		}
	}

	void TakeFrom(TSet& other)
	{
		Items = Exchange(other.Items, nullptr);
		Slots = Exchange(other.Slots, nullptr);
		End = Exchange(other.End, 0);
		Max = Exchange(other.Max, 0);
		NumHoles = Exchange(other.NumHoles, 0);
		Shift = other.Shift;
	}
	void DestructAll()
	{
		if constexpr (!std::is_trivially_destructible_v<T>)
		{
			for (T& item : *this)
			{
				item.~T();
			}
		}
	}
	void Discard()
	{
		DestructAll();
		FMemory::Free(static_cast<void*>(Items));
	}

	template <typename Source>
	T& FindOrEmplace(Source&& source, bool* wasThere)
	{
		const auto& key = KeyFuncs::GetSetKey(source);
		const uint32 hash = KeyFuncs::GetKeyHash(key);
		int32 index = FindIndex(hash, key);
		if (wasThere)
		{
			*wasThere = index != INDEX_NONE;
		}
		if (index == INDEX_NONE)
		{
			index = EmplaceNew(hash, static_cast<Source&&>(source));
		}
		return Items[index];
	}

	T* Items = nullptr;
	FSlot* Slots = nullptr;
	/** Elements and holes. The last one is never a hole. */
	int32 End = 0;
	int32 Max = 0;
	int32 NumHoles = 0;
	/** How far a spread hash is shifted to give its home: 32 less the bits of the number of slots. */
	uint8 Shift = 0;
};

template <typename T, typename KeyFuncs, typename Allocator>
struct TIsTriviallyRelocatable<TSet<T, KeyFuncs, Allocator>> : std::true_type
{
};
