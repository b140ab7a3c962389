#pragma once

#include "CoreTypes.h"

/** The order of `<`, for sorting: of one type, or of any two that compare. */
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

/** Whether sorting an array of these compares what they point to, as it does for plain pointers. Smart pointers may join. */
template <typename T>
struct TSortsByPointee : std::is_pointer<T>
{
};

/** A predicate as an array's own Sort applies it: pointers are followed first. */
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
