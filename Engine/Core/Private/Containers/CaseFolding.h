#pragma once

#include "Misc/Char.h"

#include <cstring>

// Converts four characters at a time to lowercase. The characters are packed in a 64-bit word. Strings and names both use these functions
// to compare and hash texts, so that they always agree on which texts are equal.

inline uint64 LoadFourCharacters(const TCHAR* text)
{
	uint64 characters;
	std::memcpy(&characters, text, sizeof(characters));
	return characters;
}

/** Converts A to Z to lowercase in each of the four characters. Other characters do not change. */
constexpr uint64 FoldFourCharacters(uint64 characters)
{
	constexpr uint64 each = 0x0001000100010001;
	const uint64 low = characters & each * 0x7F;
	// Sets bit 7 in atLeastA for characters from 'A' on, and in beyondZ for characters after 'Z'.
	const uint64 atLeastA = low + each * (0x80 - 'A');
	const uint64 beyondZ = low + each * (0x80 - 'Z' - 1);
	// Bit 15 of each character in `other` is set if the character is not ASCII.
	const uint64 other = ((characters & each * 0x7F80) + each * 0x7F80) | characters;
	const uint64 upper = atLeastA & ~beyondZ & ~(other >> 8) & each * 0x80;
	return characters + (upper >> 2);
}

static_assert(FoldFourCharacters(0x0041005A0061007A) == 0x0061007A0061007A);
static_assert(FoldFourCharacters(0x0040005B00C13041) == 0x0040005B00C13041);
static_assert(FoldFourCharacters(0x0141804100414141) == 0x0141804100614141);
