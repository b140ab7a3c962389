#pragma once

#include "HAL/Memory.h"
#include "Templates/Utility.h"

#include <new>

// Construction, moving and destruction of elements in raw memory, for containers. Each function does only what the type requires.

template <typename T, typename SizeType>
void DefaultConstructItems(T* items, SizeType count)
{
	if constexpr (TIsZeroConstructType<T>::value)
	{
		if (count)
		{
			FMemory::Memset(items, 0, SIZE_T(count) * sizeof(T));
		}
	}
	else
	{
		for (; count > 0; --count, ++items)
		{
			::new (static_cast<void*>(items)) T();
		}
	}
}

template <typename T, typename SizeType>
void DestructItems(T* items, SizeType count)
{
	if constexpr (!std::is_trivially_destructible_v<T>)
	{
		for (; count > 0; --count, ++items)
		{
			items->~T();
		}
	}
}

template <typename T, typename Source, typename SizeType>
void ConstructItems(T* to, const Source* from, SizeType count)
{
	if constexpr (std::is_same_v<T, Source> && std::is_trivially_copyable_v<T>)
	{
		if (count)
		{
			FMemory::Memcpy(static_cast<void*>(to), from, SIZE_T(count) * sizeof(T));
		}
	}
	else
	{
		for (; count > 0; --count, ++to, ++from)
		{
			::new (static_cast<void*>(to)) T(*from);
		}
	}
}

/** Returns true if elements are moved by copying their bytes. Includes types without a move or copy constructor. */
template <typename T>
constexpr bool MovesAsBytes()
{
	return TIsTriviallyRelocatable<T>::value || !std::is_move_constructible_v<T>;
}

/** Constructs each element at its new location and destroys it at the old one. The two ranges may overlap. */
template <typename T, typename SizeType>
void RelocateItems(T* to, T* from, SizeType count)
{
	if constexpr (MovesAsBytes<T>())
	{
		if (count)
		{
			FMemory::Memmove(static_cast<void*>(to), static_cast<const void*>(from), SIZE_T(count) * sizeof(T));
		}
	}
	else if (to < from)
	{
		for (; count > 0; --count, ++to, ++from)
		{
			::new (static_cast<void*>(to)) T(static_cast<T&&>(*from));
			from->~T();
		}
	}
	else if (to > from)
	{
		for (to += count, from += count; count > 0; --count)
		{
			--to, --from;
			::new (static_cast<void*>(to)) T(static_cast<T&&>(*from));
			from->~T();
		}
	}
}
