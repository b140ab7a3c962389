#pragma once

#include "Templates/Pair.h"

#include <utility>

namespace UE::Tuples
{
	/** One element of a tuple. The index distinguishes elements of the same type. */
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

/** Several values of different types. Read an element with `Get<0>()`, or all of them with `auto& [a, b, c]`. */
template <typename... Types>
class TTuple : private UE::Tuples::TElements<std::index_sequence_for<Types...>, Types...>
{
	using Super = UE::Tuples::TElements<std::index_sequence_for<Types...>, Types...>;

public:
	TTuple() = default;
	constexpr TTuple(Types... values) : Super(NoInit, static_cast<Types&&>(values)...) {}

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
	/** Same as Get, with the name that structured bindings require. */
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
	/** Returns the first result of `compare` that is not 0. */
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

// Support for structured bindings. A pair does not need it, because its members are public.
template <typename A, typename B, typename C, typename... Rest>
struct std::tuple_size<TTuple<A, B, C, Rest...>> : std::integral_constant<std::size_t, 3 + sizeof...(Rest)>
{
};
template <std::size_t Index, typename A, typename B, typename C, typename... Rest>
struct std::tuple_element<Index, TTuple<A, B, C, Rest...>>
{
	using type = std::remove_reference_t<decltype(std::declval<TTuple<A, B, C, Rest...>&>().template Get<Index>())>;
};
