#pragma once

#include "CoreTypes.h"

/**
 * Functions for single characters.
 *
 * Only ASCII letters and digits count as letters and digits, because names, keys and numbers must not depend on the player's language.
 */
struct FChar
{
	static constexpr bool IsUpper(TCHAR c) { return c >= 'A' && c <= 'Z'; }
	static constexpr bool IsLower(TCHAR c) { return c >= 'a' && c <= 'z'; }
	static constexpr bool IsAlpha(TCHAR c) { return IsLower(c | 0x20); }
	static constexpr bool IsDigit(TCHAR c) { return c >= '0' && c <= '9'; }
	static constexpr bool IsAlnum(TCHAR c) { return IsAlpha(c) || IsDigit(c); }
	static constexpr bool IsHexDigit(TCHAR c) { return IsDigit(c) || ((c | 0x20) >= 'a' && (c | 0x20) <= 'f'); }
	static constexpr bool IsControl(TCHAR c) { return c < 0x20 || c == 0x7F; }
	static constexpr bool IsWhitespace(TCHAR c)
	{
		return c == ' ' || (c >= 0x09 && c <= 0x0D) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) ||
			   c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
	}

	static constexpr TCHAR ToLower(TCHAR c) { return IsUpper(c) ? TCHAR(c + 0x20) : c; }
	static constexpr TCHAR ToUpper(TCHAR c) { return IsLower(c) ? TCHAR(c - 0x20) : c; }
	/** Returns the value of a hexadecimal digit, or -1. */
	static constexpr int32 HexDigitToInt(TCHAR c)
	{
		return IsDigit(c) ? c - '0' : IsHexDigit(c) ? (c | 0x20) - 'a' + 10 : INDEX_NONE;
	}
};
