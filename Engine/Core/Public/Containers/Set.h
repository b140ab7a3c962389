#pragma once

#include "Containers/Array.h"
#include "Containers/HashIndex.h"
#include "Templates/TypeHash.h"

/** The only allocator of sets and maps. It keeps the elements on the heap. */
struct FDefaultSetAllocator
{
};

/**
 * Base class for the functions with which a set gets, compares and hashes keys: GetSetKey, Matches and GetKeyHash. Keys that match must
 * have the same hash.
 */
template <typename ElementType, typename InKeyType, bool AllowDuplicateKeys = false>
struct BaseKeyFuncs
{
	using KeyType = InKeyType;
	using KeyInitType = const InKeyType&;
	using ElementInitType = const ElementType&;
	static constexpr bool bAllowDuplicateKeys = AllowDuplicateKeys;
};

/** Key functions for elements that are their own keys, compared with `==` and hashed with GetTypeHash. */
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

/** Index of an element in a set. Valid until an element is added, or the set is compacted or sorted. */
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
 * Hash set that is iterated in the order in which elements were added.
 *
 * The elements are stored in this order in one memory block, followed by a hash index. Removed elements leave gaps, so elements can be
 * removed during an iteration. Adding an element may move all others.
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
	~TSet()
	{
		DestructAll();
		FMemory::Free(static_cast<void*>(Items));
	}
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

	// Access and search

	FORCEINLINE int32 Num() const { return Places.Num(); }
	FORCEINLINE bool IsEmpty() const { return Num() == 0; }

	bool Contains(const KeyType& key) const { return FindIndex(KeyFuncs::GetKeyHash(key), key) != INDEX_NONE; }
	T* Find(const KeyType& key) { return FindByHash(KeyFuncs::GetKeyHash(key), key); }
	const T* Find(const KeyType& key) const { return FindByHash(KeyFuncs::GetKeyHash(key), key); }
	FSetElementId FindId(const KeyType& key) const
	{
		return FSetElementId::FromInteger(FindIndex(KeyFuncs::GetKeyHash(key), key));
	}
	/** Finds an element by a precomputed hash. The key may have another type, such as FStringView for FString. */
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
	/** Calls the function with the id of each element that has this key, in insertion order. */
	template <typename ComparableKey, typename Function>
	void ForEachMatch(uint32 hash, const ComparableKey& key, Function&& function) const
	{
		for (const FHashIndex::FSlot* slot = Places.GetFirst(hash); slot->Place != INDEX_NONE; slot = Places.GetNext(slot))
		{
			if (slot->Hash == hash && KeyFuncs::Matches(KeyFuncs::GetSetKey(Items[slot->Place]), key))
			{
				function(FSetElementId::FromInteger(slot->Place));
			}
		}
	}

	/** Returns a number that is greater than all valid ids. Some smaller ids are invalid if elements were removed. */
	int32 GetMaxIndex() const { return Places.GetEnd(); }
	bool IsValidId(FSetElementId id) const { return Places.IsTaken(id.AsInteger()); }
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

	// Adding elements

	/** Adds an element, or replaces the one with the same key at its position. */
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
	/** Constructs an element from `args`. `key` must be the key of the new element, and `hash` its hash. */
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
	/** Returns the element with this key, or constructs one from `args`. The new element's key must equal `key`. */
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

	// Removing elements

	/** Returns the number of removed elements. */
	int32 Remove(const KeyType& key) { return RemoveByHash(KeyFuncs::GetKeyHash(key), key); }
	template <typename ComparableKey>
	int32 RemoveByHash(uint32 hash, const ComparableKey& key)
	{
		if constexpr (KeyFuncs::bAllowDuplicateKeys)
		{
			// Finds all matches first, because `key` may be part of an element that is removed.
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
	/** Removes all elements and keeps the memory. */
	void Reset()
	{
		DestructAll();
		Places.Reset();
	}
	/** Removes all elements and frees the memory, except for room for `slack` elements. */
	void Empty(int32 slack = 0)
	{
		*this = TSet();
		Reserve(slack);
	}

	// Size and order

	void Reserve(int32 num)
	{
		if (num > Places.GetMax())
		{
			Rebuild(num);
		}
	}
	void Shrink()
	{
		if (IsEmpty())
		{
			Empty();
		}
		else if (Places.CanShrink())
		{
			Rebuild(Num());
		}
	}
	/** Closes the gaps that removed elements have left in memory. */
	void Compact()
	{
		if (Places.HasHoles())
		{
			Rebuild(Places.GetMax());
		}
	}

	/** Sorts the elements. If they are pointers, `before` receives the objects to which they point. Later iterations use the new order. */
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
	/** Passes the elements to `function` as a plain array, so that the function can change their order. */
	template <typename Function>
	void Reorder(Function&& function)
	{
		Compact();
		if (Num() > 1)
		{
			// Rebuilds the hash index in a destructor, so that this also happens if the function throws an exception.
			struct FReindex
			{
				TSet& Set;
				~FReindex() { Set.Reindex(); }
			} reindex{*this};
			function(Items, Num());
		}
	}

	/** Rebuilds the hash index after elements were changed in place. */
	void Rehash()
	{
		Compact();
		Reindex();
	}
	/** Adds an element even if its key exists. Needed for references to deleted objects: all these keys are null. */
	FSetElementId AddDuplicate(T&& item)
	{
		const uint32 hash = KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(item));
		return FSetElementId::FromInteger(EmplaceNew(hash, static_cast<T&&>(item)));
	}

	// Set operations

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
	/** Returns the elements of this set that are not in `other`. */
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

	// Iteration

	template <typename SetType, typename ItemType>
	class TBaseIterator
	{
	public:
		explicit TBaseIterator(SetType& set, int32 place = 0) : Set(set), Place(set.Places.SkipHoles(place)) {}

		explicit operator bool() const { return Place < Set.Places.GetEnd(); }
		ItemType& operator*() const { return Set.Items[Place]; }
		ItemType* operator->() const { return Set.Items + Place; }
		TBaseIterator& operator++()
		{
			Place = Set.Places.SkipHoles(Place + 1);
			return *this;
		}
		/** Tests for the end in range-based for loops. Ignores the argument, because removing elements moves the end. */
		bool operator!=(const TBaseIterator&) const { return bool(*this); }
		FSetElementId GetId() const { return FSetElementId::FromInteger(Place); }
		/** Removes the current element. The iterator can still be incremented to reach the next element. */
		void RemoveCurrent() { Set.Remove(GetId()); }

	private:
		SetType& Set;
		int32 Place;
	};
	using TIterator = TBaseIterator<TSet, T>;
	using TConstIterator = TBaseIterator<const TSet, const T>;
	TIterator CreateIterator() { return TIterator(*this); }
	TConstIterator CreateConstIterator() const { return TConstIterator(*this); }
	TIterator begin() { return TIterator(*this); }
	TConstIterator begin() const { return TConstIterator(*this); }
	TIterator end() { return TIterator(*this, Places.GetEnd()); }
	TConstIterator end() const { return TConstIterator(*this, Places.GetEnd()); }

private:
	template <typename ComparableKey>
	int32 FindIndex(uint32 hash, const ComparableKey& key) const
	{
		for (const FHashIndex::FSlot* slot = Places.GetFirst(hash);; slot = Places.GetNext(slot))
		{
			if (slot->Place == INDEX_NONE ||
				(slot->Hash == hash && KeyFuncs::Matches(KeyFuncs::GetSetKey(Items[slot->Place]), key)))
			{
				return slot->Place;
			}
		}
	}

	template <typename... Args>
	int32 EmplaceNew(uint32 hash, Args&&... args)
	{
		if (UNLIKELY(Places.IsFull()))
		{
			if constexpr (std::is_move_constructible_v<T>)
			{
				// Constructs the element before the set grows, because the arguments may refer to elements that are about to move.
				return AddGrowing(hash, T(static_cast<Args&&>(args)...));
			}
			Rebuild(Places.GetMaxToGrowTo());
		}
		const int32 place = Places.GetEnd();
		::new (static_cast<void*>(Items + place)) T(static_cast<Args&&>(args)...);
		Places.Take(hash);
		return place;
	}
	FORCENOINLINE int32 AddGrowing(uint32 hash, T&& item)
	{
		Rebuild(Places.GetMaxToGrowTo());
		const int32 place = Places.GetEnd();
		::new (static_cast<void*>(Items + place)) T(static_cast<T&&>(item));
		Places.Take(hash);
		return place;
	}
	/** Replaces an element. Destroys the old element last, because its destructor may use the set. */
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
			Places.Vacate(index, hash);
		}
		else
		{
			// Keeps the element in `old` until the set is updated, because the element's destructor may use the set.
			T old(static_cast<T&&>(Items[index]));
			Items[index].~T();
			Places.Vacate(index, hash);
		}
	}

	/** Moves all elements to a new block for at least `max` elements, without the unused places of removed elements. */
	void Rebuild(int32 max)
	{
		TSet old(static_cast<TSet&&>(*this));
		T* to = Items = static_cast<T*>(Places.Allocate(max, sizeof(T), alignof(T)));
		for (int32 begin = 0, end; old.Places.FindRun(begin, end); begin = end)
		{
			RelocateItems(to, old.Items + begin, end - begin);
			to += end - begin;
		}
		Places.TakeFrom(old.Places);
		old.Places = FHashIndex();
	}
	void CopyFrom(const TSet& other)
	{
		if (!other.IsEmpty())
		{
			T* to = Items = static_cast<T*>(Places.Allocate(other.Num(), sizeof(T), alignof(T)));
			for (int32 begin = 0, end; other.Places.FindRun(begin, end); begin = end)
			{
				ConstructItems(to, other.Items + begin, end - begin);
				to += end - begin;
			}
			Places.TakeFrom(other.Places);
		}
	}
	/** Rebuilds the hash index from the keys. Call Compact first, because there must be no gaps. */
	void Reindex()
	{
		const int32 num = Num();
		Places.Reset();
		for (int32 place = 0; place < num; ++place)
		{
			Places.Take(KeyFuncs::GetKeyHash(KeyFuncs::GetSetKey(Items[place])));
		}
	}

	/** Takes over the memory block of `other`, which is empty afterwards. This set must not own a block. */
	void TakeFrom(TSet& other)
	{
		Items = Exchange(other.Items, nullptr);
		Places = Exchange(other.Places, FHashIndex());
	}
	void DestructAll()
	{
		if constexpr (!std::is_trivially_destructible_v<T>)
		{
			for (int32 begin = 0, end; Places.FindRun(begin, end); begin = end)
			{
				DestructItems(Items + begin, end - begin);
			}
		}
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
	FHashIndex Places;
};

template <typename T, typename KeyFuncs, typename Allocator>
struct TIsTriviallyRelocatable<TSet<T, KeyFuncs, Allocator>> : std::true_type
{
};
