#pragma once

#include "CoreTypes.h"

/** Predicate for sorting with `<`. TLess<> accepts arguments of any type. */
template <typename T = void>
struct TLess
{
	FORCEINLINE constexpr bool operator()(const T& a, const T& b) const { return a < b; }
};
template <>
struct TLess<void>
{
	template <typename A, typename B>
	FORCEINLINE constexpr bool operator()(const A& a, const B& b) const
	{
		return a < b;
	}
};

/** True if arrays of T are sorted by the objects that their pointers point to. May be specialized for smart pointers. */
template <typename T>
struct TSortsByPointee : std::is_pointer<T>
{
};

/** Predicate that an array's own Sort function uses. If the elements are pointers, it compares the objects to which they point. */
template <typename T, typename Predicate>
struct TDereferenceWrapper
{
	Predicate& Before;

	FORCEINLINE bool operator()(const T& a, const T& b) const
	{
		if constexpr (TSortsByPointee<T>::value)
		{
			return Before(*a, *b);
		}
		else
		{
			return Before(a, b);
		}
	}
};
