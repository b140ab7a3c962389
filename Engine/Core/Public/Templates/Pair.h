#pragma once

#include "Templates/TypeHash.h"
#include "Templates/Utility.h"

/** See Templates/Tuple.h. */
template <typename... Types>
class TTuple;

/** Tuple of two elements, Key and Value. Maps consist of pairs. */
template <typename KeyType, typename ValueType>
class TTuple<KeyType, ValueType>
{
public:
	KeyType Key{};
	ValueType Value{};

	TTuple() = default;
	/** The template parameters have defaults, so that an argument can be written in braces: Pair(1, {2, 3}). */
	template <typename KeyArg = KeyType, typename ValueArg = ValueType>
	constexpr TTuple(KeyArg&& key, ValueArg&& value) : Key(static_cast<KeyArg&&>(key)), Value(static_cast<ValueArg&&>(value))
	{
	}
	/** Creates a pair from its key. The value is default-constructed: NoInit only selects this constructor. */
	template <typename KeyArg>
	constexpr explicit TTuple(ENoInit, KeyArg&& key) : Key(static_cast<KeyArg&&>(key))
	{
	}

	template <uint32 Index>
	constexpr auto& Get()
	{
		static_assert(Index < 2);
		if constexpr (Index == 0)
		{
			return Key;
		}
		else
		{
			return Value;
		}
	}
	template <uint32 Index>
	constexpr const auto& Get() const
	{
		return const_cast<TTuple*>(this)->template Get<Index>();
	}

	friend constexpr bool operator==(const TTuple& a, const TTuple& b) { return a.Key == b.Key && a.Value == b.Value; }
	friend constexpr bool operator<(const TTuple& a, const TTuple& b)
	{
		return a.Key < b.Key || (!(b.Key < a.Key) && a.Value < b.Value);
	}
	friend uint32 GetTypeHash(const TTuple& pair) { return HashCombine(GetTypeHash(pair.Key), GetTypeHash(pair.Value)); }
};

template <typename KeyType, typename ValueType>
using TPair = TTuple<KeyType, ValueType>;

template <typename KeyType, typename ValueType>
struct TIsTriviallyRelocatable<TTuple<KeyType, ValueType>>
	: std::bool_constant<TIsTriviallyRelocatable<KeyType>::value && TIsTriviallyRelocatable<ValueType>::value>
{
};
