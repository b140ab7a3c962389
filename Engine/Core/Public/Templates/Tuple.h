#pragma once

#include "Templates/TypeHash.h"
#include "Templates/Utility.h"

#include <utility>

namespace UE::Tuples
{
	/** One element of a tuple, told apart from its neighbours by its place. */
	template <uint32 Index, typename T>
	struct TElement
	{
		T Value{};

		TElement() = default;
		template <typename U>
		constexpr explicit TElement(ENoInit, U&& value) : Value(static_cast<U&&>(value))
		{
		}
	};

	template <typename Indices, typename... Types>
	struct TElements;
	template <std::size_t... Indices, typename... Types>
	struct TElements<std::index_sequence<Indices...>, Types...> : TElement<Indices, Types>...
	{
		TElements() = default;
		template <typename... Args>
		constexpr explicit TElements(ENoInit, Args&&... args) : TElement<Indices, Types>(NoInit, static_cast<Args&&>(args))...
		{
		}
	};

	template <uint32 Index, typename T>
	constexpr T& Get(TElement<Index, T>& element)
	{
		return element.Value;
	}
	template <uint32 Index, typename T>
	constexpr const T& Get(const TElement<Index, T>& element)
	{
		return element.Value;
	}
}

/** Several values of different types as one: read by place with `Get<0>()`, or taken apart by `auto& [a, b, c]`. */
template <typename... Types>
class TTuple : private UE::Tuples::TElements<std::index_sequence_for<Types...>, Types...>
{
	using Super = UE::Tuples::TElements<std::index_sequence_for<Types...>, Types...>;

public:
	TTuple() = default;
	template <typename... Args>
	requires(sizeof...(Args) == sizeof...(Types) && (std::is_constructible_v<Types, Args&&> && ...)) constexpr TTuple(
		Args&&... args)
		: Super(NoInit, static_cast<Args&&>(args)...)
	{
	}

	template <uint32 Index>
	constexpr auto& Get()
	{
		return UE::Tuples::Get<Index>(static_cast<Super&>(*this));
	}
	template <uint32 Index>
	constexpr const auto& Get() const
	{
		return UE::Tuples::Get<Index>(static_cast<const Super&>(*this));
	}
	/** The same under the name that structured bindings ask for. */
	template <std::size_t Index>
	constexpr auto& get()
	{
		return Get<Index>();
	}
	template <std::size_t Index>
	constexpr const auto& get() const
	{
		return Get<Index>();
	}

	friend constexpr bool operator==(const TTuple& a, const TTuple& b)
	{
		return a.Compare(
				   b, [](const auto& x, const auto& y) { return x == y ? 0 : 1; }, std::index_sequence_for<Types...>()) == 0;
	}
	friend constexpr bool operator<(const TTuple& a, const TTuple& b)
	{
		return a.Compare(
				   b, [](const auto& x, const auto& y) { return x < y   ? -1
																: y < x ? 1
																		: 0; },
				   std::index_sequence_for<Types...>()) < 0;
	}
	friend uint32 GetTypeHash(const TTuple& tuple) { return tuple.Hash(std::index_sequence_for<Types...>()); }

private:
	/** The first answer that is not 0. */
	template <typename Comparer, std::size_t... Indices>
	constexpr int32 Compare(const TTuple& other, Comparer compare, std::index_sequence<Indices...>) const
	{
		int32 result = 0;
		(void)((result = compare(Get<Indices>(), other.template Get<Indices>()), result == 0) && ...);
		return result;
	}
	template <std::size_t... Indices>
	uint32 Hash(std::index_sequence<Indices...>) const
	{
		uint32 hash = 0;
		((hash = HashCombine(hash, GetTypeHash(Get<Indices>()))), ...);
		return hash;
	}
};

/** A tuple of two, which calls them Key and Value: what maps consist of. */
template <typename KeyType, typename ValueType>
class TTuple<KeyType, ValueType>
{
public:
	KeyType Key{};
	ValueType Value{};

	TTuple() = default;
	/** The default types let a value be given in braces. */
	template <typename KeyArg = KeyType, typename ValueArg = ValueType>
	requires(std::is_constructible_v<KeyType, KeyArg&&>&& std::is_constructible_v<ValueType, ValueArg&&>) constexpr TTuple(
		KeyArg&& key, ValueArg&& value)
		: Key(static_cast<KeyArg&&>(key)), Value(static_cast<ValueArg&&>(value))
	{
	}
	/** A key with a value as its default constructor makes it. */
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

template <typename... Args>
constexpr TTuple<std::decay_t<Args>...> MakeTuple(Args&&... args)
{
	return TTuple<std::decay_t<Args>...>(static_cast<Args&&>(args)...);
}

template <typename... Types>
requires(sizeof...(Types) != 2) struct std::tuple_size<TTuple<Types...>> : std::integral_constant<std::size_t, sizeof...(Types)>
{
};
template <std::size_t Index, typename... Types>
requires(sizeof...(Types) != 2) struct std::tuple_element<Index, TTuple<Types...>>
{
	using type = std::remove_reference_t<decltype(std::declval<TTuple<Types...>&>().template Get<Index>())>;
};
