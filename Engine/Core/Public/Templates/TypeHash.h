#pragma once

#include "Templates/Utility.h"

// Hashes for the keys of maps and sets. A type becomes a key by its own GetTypeHash beside it, and by ==: what is equal must hash alike.

/**
 * Mixes one hash into another. Results of this are saved and sent, so every machine and build must agree on them.
 *
 * Bob Jenkins' 96-bit mix, with the golden ratio as the third word.
 */
constexpr uint32 HashCombine(uint32 a, uint32 c)
{
	uint32 b = 0x9e3779b9;
	a += b;

	a -= b;
	a -= c;
	a ^= c >> 13;
	b -= c;
	b -= a;
	b ^= a << 8;
	c -= a;
	c -= b;
	c ^= b >> 13;
	a -= b;
	a -= c;
	a ^= c >> 12;
	b -= c;
	b -= a;
	b ^= a << 16;
	c -= a;
	c -= b;
	c ^= b >> 5;
	a -= b;
	a -= c;
	a ^= c >> 3;
	b -= c;
	b -= a;
	b ^= a << 10;
	c -= a;
	c -= b;
	c ^= b >> 15;
	return c;
}

/** A hash of the address itself, good in all its bits. */
inline uint32 PointerHash(const void* key)
{
	uint32 hash = uint32(reinterpret_cast<UPTRINT>(key) >> 4);
	hash = (hash ^ (hash >> 16)) * 0x85ebca6b;
	hash = (hash ^ (hash >> 13)) * 0xc2b2ae35;
	return hash ^ (hash >> 16);
}
inline uint32 PointerHash(const void* key, uint32 seed)
{
	return HashCombine(PointerHash(key), seed);
}

/** Numbers and enums hash to themselves as far as they fit: the containers spread hashes on their own. */
template <CIntegerOrEnum T>
constexpr uint32 GetTypeHash(T value)
{
	if constexpr (sizeof(T) <= 4)
	{
		return uint32(value);
	}
	else
	{
		return uint32(uint64(value)) + uint32(uint64(value) >> 32) * 23;
	}
}

inline uint32 GetTypeHash(float value)
{
	// Adding zero makes one zero of the two, which are equal.
	return __builtin_bit_cast(uint32, value + 0.0f);
}

inline uint32 GetTypeHash(double value)
{
	return GetTypeHash(__builtin_bit_cast(uint64, value + 0.0));
}

/** Addresses count in steps of 16, as memory is given out. */
template <typename T>
uint32 GetTypeHash(T* value)
{
	return uint32(reinterpret_cast<UPTRINT>(value) >> 4);
}
