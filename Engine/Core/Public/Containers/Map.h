#pragma once

#include "Containers/Set.h"
#include "Templates/Pair.h"

/**
 * Functions with which a map gets, compares and hashes the keys of its pairs. To compare keys differently, derive from this struct and
 * replace Matches and GetKeyHash.
 */
template <typename KeyType, typename ValueType, bool AllowDuplicateKeys>
struct TDefaultMapHashableKeyFuncs : BaseKeyFuncs<TPair<KeyType, ValueType>, KeyType, AllowDuplicateKeys>
{
	static FORCEINLINE const KeyType& GetSetKey(const TPair<KeyType, ValueType>& pair) { return pair.Key; }
	template <typename ComparableKey>
	static FORCEINLINE bool Matches(const KeyType& a, const ComparableKey& b)
	{
		return a == b;
	}
	template <typename ComparableKey>
	static FORCEINLINE uint32 GetKeyHash(const ComparableKey& key)
	{
		return GetTypeHash(key);
	}
};
template <typename KeyType, typename ValueType, bool AllowDuplicateKeys>
using TDefaultMapKeyFuncs = TDefaultMapHashableKeyFuncs<KeyType, ValueType, AllowDuplicateKeys>;

/** Common part of TMap and TMultiMap. Iterates the pairs in the order of insertion, with the exceptions described in TSet. */
template <typename InKeyType, typename InValueType, typename KeyFuncs>
class TMapBase
{
public:
	using KeyType = InKeyType;
	using ValueType = InValueType;
	using ElementType = TPair<KeyType, ValueType>;
	using PairSet = TSet<ElementType, KeyFuncs>;

	FORCEINLINE int32 Num() const { return Pairs.Num(); }
	FORCEINLINE bool IsEmpty() const { return Pairs.IsEmpty(); }
	void Reserve(int32 num) { Pairs.Reserve(num); }
	/** Removes all pairs and keeps the memory. */
	void Reset() { Pairs.Reset(); }
	/** Removes all pairs and frees the memory, except for room for `slack` pairs. */
	void Empty(int32 slack = 0) { Pairs.Empty(slack); }
	void Shrink() { Pairs.Shrink(); }
	void Compact() { Pairs.Compact(); }
	/** Rebuilds the hash table after keys were changed in place. */
	void Rehash() { Pairs.Rehash(); }
	/** Adds a pair without checking whether its key already exists. */
	FSetElementId AddDuplicate(ElementType&& pair) { return Pairs.AddDuplicate(static_cast<ElementType&&>(pair)); }

	bool Contains(const KeyType& key) const { return Pairs.Contains(key); }
	ValueType* Find(const KeyType& key) { return ValueOf(Pairs.Find(key)); }
	const ValueType* Find(const KeyType& key) const { return ValueOf(Pairs.Find(key)); }
	/** Finds a value by a precomputed hash. The key may have any type that hashes and compares like KeyType. */
	template <typename ComparableKey>
	ValueType* FindByHash(uint32 hash, const ComparableKey& key)
	{
		return ValueOf(Pairs.FindByHash(hash, key));
	}
	template <typename ComparableKey>
	const ValueType* FindByHash(uint32 hash, const ComparableKey& key) const
	{
		return ValueOf(Pairs.FindByHash(hash, key));
	}
	template <typename ComparableKey>
	bool ContainsByHash(uint32 hash, const ComparableKey& key) const
	{
		return Pairs.ContainsByHash(hash, key);
	}
	/** Returns a copy of the value, or a default-constructed value if the key is missing. */
	ValueType FindRef(const KeyType& key) const
	{
		const ValueType* value = Find(key);
		return value ? *value : ValueType();
	}
	/** Returns the key of the first pair with this value, or null. */
	const KeyType* FindKey(const ValueType& value) const
	{
		for (const ElementType& pair : Pairs)
		{
			if (pair.Value == value)
			{
				return &pair.Key;
			}
		}
		return nullptr;
	}

	/** Returns the value of a key. If the key is missing, adds it with `value` or a default value. */
	ValueType& FindOrAdd(const KeyType& key) { return FindOrAddImpl(key); }
	ValueType& FindOrAdd(KeyType&& key) { return FindOrAddImpl(static_cast<KeyType&&>(key)); }
	template <typename Value>
	ValueType& FindOrAdd(const KeyType& key, Value&& value)
	{
		return Pairs.FindOrEmplaceByHash(KeyFuncs::GetKeyHash(key), key, key, static_cast<Value&&>(value)).Value;
	}

	/** Returns the number of removed pairs. */
	int32 Remove(const KeyType& key) { return Pairs.Remove(key); }
	template <typename ComparableKey>
	int32 RemoveByHash(uint32 hash, const ComparableKey& key)
	{
		return Pairs.RemoveByHash(hash, key);
	}

	/** Fills an array or a set with the distinct keys, and returns their number. */
	template <typename Container>
	int32 GetKeys(Container& outKeys) const
	{
		outKeys.Reset();
		if constexpr (KeyFuncs::bAllowDuplicateKeys)
		{
			TSet<KeyType> seen;
			for (const ElementType& pair : Pairs)
			{
				bool wasThere;
				seen.Add(pair.Key, &wasThere);
				if (!wasThere)
				{
					outKeys.Add(pair.Key);
				}
			}
		}
		else
		{
			outKeys.Reserve(Num());
			for (const ElementType& pair : Pairs)
			{
				outKeys.Add(pair.Key);
			}
		}
		return outKeys.Num();
	}
	template <typename Allocator>
	void GenerateKeyArray(TArray<KeyType, Allocator>& outKeys) const
	{
		outKeys.Empty(Num());
		for (const ElementType& pair : Pairs)
		{
			outKeys.Add(pair.Key);
		}
	}
	TArray<ElementType> Array() const { return Pairs.Array(); }

	/** Sorts the pairs by key. If the keys are pointers, `before` receives the objects. */
	template <typename Predicate>
	void KeySort(const Predicate& before)
	{
		Pairs.Sort(ByKey(before));
	}
	template <typename Predicate>
	void ValueSort(const Predicate& before)
	{
		Pairs.Sort(ByValue(before));
	}
	template <typename Predicate>
	void ValueStableSort(const Predicate& before)
	{
		Pairs.StableSort(ByValue(before));
	}

	bool OrderIndependentCompareEqual(const TMapBase& other) const
	{
		if (Num() != other.Num())
		{
			return false;
		}
		for (const ElementType& pair : Pairs)
		{
			const ValueType* value = other.Find(pair.Key);
			if (!value || !(*value == pair.Value))
			{
				return false;
			}
		}
		return true;
	}

	// Access by index, for the reflection system

	int32 GetMaxIndex() const { return Pairs.GetMaxIndex(); }
	bool IsValidId(FSetElementId id) const { return Pairs.IsValidId(id); }
	ElementType& Get(FSetElementId id) { return Pairs[id]; }
	const ElementType& Get(FSetElementId id) const { return Pairs[id]; }
	void Remove(FSetElementId id) { Pairs.Remove(id); }

	// Iteration: `for (auto& [key, value] : map)`. The iterator classes can also remove pairs. Keys must not be changed.

	template <typename SetIterator, typename PairType>
	class TBaseIterator : public SetIterator
	{
	public:
		using SetIterator::SetIterator;

		TBaseIterator& operator++()
		{
			SetIterator::operator++();
			return *this;
		}
		const KeyType& Key() const { return (**this).Key; }
		auto& Value() const { return (**this).Value; }
	};
	using TIterator = TBaseIterator<typename PairSet::TIterator, ElementType>;
	using TConstIterator = TBaseIterator<typename PairSet::TConstIterator, const ElementType>;
	TIterator CreateIterator() { return TIterator(Pairs); }
	TConstIterator CreateConstIterator() const { return TConstIterator(Pairs); }
	FORCEINLINE auto begin() { return Pairs.begin(); }
	FORCEINLINE auto begin() const { return Pairs.begin(); }
	FORCEINLINE auto end() { return Pairs.end(); }
	FORCEINLINE auto end() const { return Pairs.end(); }

protected:
	static FORCEINLINE ValueType* ValueOf(ElementType* pair) { return pair ? &pair->Value : nullptr; }
	static FORCEINLINE const ValueType* ValueOf(const ElementType* pair) { return pair ? &pair->Value : nullptr; }

	template <typename Key>
	ValueType& FindOrAddImpl(Key&& key)
	{
		return Pairs.FindOrEmplaceByHash(KeyFuncs::GetKeyHash(key), key, NoInit, static_cast<Key&&>(key)).Value;
	}

	template <typename Predicate>
	static auto ByKey(const Predicate& before)
	{
		return [&before](const ElementType& a, const ElementType& b)
		{ return TDereferenceWrapper<KeyType, const Predicate>{before}(a.Key, b.Key); };
	}
	template <typename Predicate>
	static auto ByValue(const Predicate& before)
	{
		return [&before](const ElementType& a, const ElementType& b)
		{ return TDereferenceWrapper<ValueType, const Predicate>{before}(a.Value, b.Value); };
	}

	PairSet Pairs;
};

/** Map with one value for each key. */
template <typename KeyType, typename ValueType, typename SetAllocator, typename KeyFuncs>
class TMap : public TMapBase<KeyType, ValueType, KeyFuncs>
{
	static_assert(std::is_same_v<SetAllocator, FDefaultSetAllocator>);
	using Super = TMapBase<KeyType, ValueType, KeyFuncs>;
	using Super::Pairs;

public:
	using typename Super::ElementType;

	TMap() = default;
	TMap(std::initializer_list<ElementType> pairs) { Pairs.Append(pairs); }
	TMap& operator=(std::initializer_list<ElementType> pairs)
	{
		Pairs = pairs;
		return *this;
	}

	/** Sets the value of a key. Adds the key if it is missing. */
	ValueType& Add(const KeyType& key, const ValueType& value) { return Emplace(key, value); }
	ValueType& Add(const KeyType& key, ValueType&& value) { return Emplace(key, static_cast<ValueType&&>(value)); }
	ValueType& Add(KeyType&& key, const ValueType& value) { return Emplace(static_cast<KeyType&&>(key), value); }
	ValueType& Add(KeyType&& key, ValueType&& value)
	{
		return Emplace(static_cast<KeyType&&>(key), static_cast<ValueType&&>(value));
	}
	ValueType& Add(const KeyType& key) { return Emplace(key); }
	ValueType& Add(KeyType&& key) { return Emplace(static_cast<KeyType&&>(key)); }
	ValueType& Add(const ElementType& pair) { return Emplace(pair.Key, pair.Value); }
	template <typename Key, typename... Value>
	ValueType& Emplace(Key&& key, Value&&... value)
	{
		static_assert(sizeof...(Value) <= 1);
		if constexpr (!std::is_same_v<std::remove_cvref_t<Key>, KeyType>)
		{
			return Emplace(KeyType(static_cast<Key&&>(key)), static_cast<Value&&>(value)...);
		}
		else if constexpr (sizeof...(Value) == 0)
		{
			return Emplace(static_cast<Key&&>(key), ValueType());
		}
		else
		{
			const FSetElementId id = Pairs.EmplaceByHash(
				KeyFuncs::GetKeyHash(key), key, nullptr, static_cast<Key&&>(key), static_cast<Value&&>(value)...);
			return Pairs[id].Value;
		}
	}
	void Append(const TMap& other)
	{
		Pairs.Reserve(Super::Num() + other.Num());
		Pairs.Append(other.Pairs);
	}
	void Append(TMap&& other)
	{
		for (ElementType& pair : other)
		{
			Pairs.Add(static_cast<ElementType&&>(pair));
		}
		other.Reset();
	}

	/** Fatal if the key is missing. */
	ValueType& FindChecked(const KeyType& key)
	{
		ElementType* const Pair = Pairs.Find(key);
		check(Pair != nullptr);
		return Pair->Value;
	}
	const ValueType& FindChecked(const KeyType& key) const { return const_cast<TMap*>(this)->FindChecked(key); }
	ValueType& operator[](const KeyType& key) { return FindChecked(key); }
	const ValueType& operator[](const KeyType& key) const { return FindChecked(key); }

	/** Moves the value to `outValue` and removes the pair. Returns false if the key is missing. */
	bool RemoveAndCopyValue(const KeyType& key, ValueType& outValue)
	{
		const FSetElementId id = Pairs.FindId(key);
		if (!id.IsValidId())
		{
			return false;
		}
		outValue = static_cast<ValueType&&>(Pairs[id].Value);
		Pairs.Remove(id);
		return true;
	}
	ValueType FindAndRemoveChecked(const KeyType& key)
	{
		ElementType* const Pair = Pairs.Find(key);
		check(Pair != nullptr);
		ValueType value = static_cast<ValueType&&>(Pair->Value);
		Pairs.Remove(key);
		return value;
	}

	template <typename Predicate>
	TMap FilterByPredicate(Predicate&& predicate) const
	{
		TMap result;
		for (const ElementType& pair : *this)
		{
			if (predicate(pair))
			{
				result.Add(pair);
			}
		}
		return result;
	}
};

/** Map with any number of values for each key. The values of a key keep their insertion order. */
template <typename KeyType, typename ValueType, typename SetAllocator, typename KeyFuncs>
class TMultiMap : public TMapBase<KeyType, ValueType, KeyFuncs>
{
	static_assert(std::is_same_v<SetAllocator, FDefaultSetAllocator>);
	using Super = TMapBase<KeyType, ValueType, KeyFuncs>;
	using Super::Pairs;

public:
	using Super::Num;
	using Super::Remove;
	using typename Super::ElementType;

	TMultiMap() = default;
	TMultiMap(std::initializer_list<ElementType> pairs) { Pairs.Append(pairs); }

	template <typename Key = KeyType, typename Value = ValueType>
	ValueType& Add(Key&& key, Value&& value)
	{
		return Pairs[Pairs.Add(ElementType(static_cast<Key&&>(key), static_cast<Value&&>(value)))].Value;
	}
	/** Adds the pair unless there is already an equal pair. Returns the value of the new or existing pair. */
	ValueType& AddUnique(const KeyType& key, const ValueType& value)
	{
		ValueType* found = FindPair(key, value);
		return found ? *found : Add(key, value);
	}

	int32 Num(const KeyType& key) const
	{
		int32 num = 0;
		Pairs.ForEachMatch(KeyFuncs::GetKeyHash(key), key, [&num](FSetElementId) { ++num; });
		return num;
	}
	ValueType* FindPair(const KeyType& key, const ValueType& value)
	{
		ValueType* found = nullptr;
		Pairs.ForEachMatch(KeyFuncs::GetKeyHash(key), key,
			[&](FSetElementId id)
			{
				if (!found && Pairs[id].Value == value)
				{
					found = &Pairs[id].Value;
				}
			});
		return found;
	}
	const ValueType* FindPair(const KeyType& key, const ValueType& value) const
	{
		return const_cast<TMultiMap*>(this)->FindPair(key, value);
	}
	/** Appends copies of all values of a key, always in the order in which they were added. `maintainOrder` has no effect. */
	template <typename Allocator>
	void MultiFind(const KeyType& key, TArray<ValueType, Allocator>& outValues, bool maintainOrder = true) const
	{
		Pairs.ForEachMatch(KeyFuncs::GetKeyHash(key), key, [&](FSetElementId id) { outValues.Add(Pairs[id].Value); });
	}

	/** Removes every pair with this key and value. */
	int32 Remove(const KeyType& key, const ValueType& value) { return RemovePairs(key, value, TNumericLimits<int32>::Max()); }
	/** Removes the first pair with this key and value. */
	int32 RemoveSingle(const KeyType& key, const ValueType& value) { return RemovePairs(key, value, 1); }

private:
	int32 RemovePairs(const KeyType& key, const ValueType& value, int32 most)
	{
		TArray<FSetElementId, TInlineAllocator<16>> found;
		Pairs.ForEachMatch(KeyFuncs::GetKeyHash(key), key,
			[&](FSetElementId id)
			{
				if (found.Num() < most && Pairs[id].Value == value)
				{
					found.Add(id);
				}
			});
		for (const FSetElementId id : found)
		{
			Pairs.Remove(id);
		}
		return found.Num();
	}
};

template <typename KeyType, typename ValueType, typename SetAllocator, typename KeyFuncs>
struct TIsTriviallyRelocatable<TMap<KeyType, ValueType, SetAllocator, KeyFuncs>> : std::true_type
{
};
template <typename KeyType, typename ValueType, typename SetAllocator, typename KeyFuncs>
struct TIsTriviallyRelocatable<TMultiMap<KeyType, ValueType, SetAllocator, KeyFuncs>> : std::true_type
{
};
