#pragma once

#include "Misc/Char.h"

#include <cstring>

// Four characters at a time, as they lie in a 64-bit word. Strings and names compare and hash through these, so that both always
// agree on what is one text.

inline uint64 LoadFourCharacters(const TCHAR* text)
{
	uint64 characters;
	std::memcpy(&characters, text, sizeof(characters));
	return characters;
}

/** Turns A to Z into a to z in each of the four characters and leaves all others alone. */
constexpr uint64 FoldFourCharacters(uint64 characters)
{
	constexpr uint64 each = 0x0001000100010001;
	const uint64 low = characters & each * 0x7F;
	// Bit 7 tells for each character whether its low bits reach 'A', and whether they go beyond 'Z'.
	const uint64 atLeastA = low + each * (0x80 - 'A');
	const uint64 beyondZ = low + each * (0x80 - 'Z' - 1);
	// Bit 15 tells whether it is no ASCII at all.
	const uint64 other = ((characters & each * 0x7F80) + each * 0x7F80) | characters;
	const uint64 upper = atLeastA & ~beyondZ & ~(other >> 8) & each * 0x80;
	return characters + (upper >> 2);
}

static_assert(FoldFourCharacters(0x0041005A0061007A) == 0x0061007A0061007A);
static_assert(FoldFourCharacters(0x0040005B00C13041) == 0x0040005B00C13041);
static_assert(FoldFourCharacters(0x0141804100414141) == 0x0141804100614141);
