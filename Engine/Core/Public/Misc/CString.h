#pragma once

#include "CoreTypes.h"

enum class ESearchCase : uint8
{
	CaseSensitive,
	IgnoreCase,
};

/** Functions for zero-terminated texts: length, comparison, search, and parsing of numbers. */
struct ENGINE_API FCString
{
	static int32 Strlen(const TCHAR* text);

	/** Compares two texts, ignoring the case of a to z. Negative if `a` comes first, 0 if equal. */
	static int32 Stricmp(const TCHAR* a, const TCHAR* b);
	/** Like Stricmp, but compares at most the first `count` characters. */
	static int32 Strnicmp(const TCHAR* a, const TCHAR* b, int32 count);

	/** Return the first or last occurrence, or null. */
	static const TCHAR* Strchr(const TCHAR* text, TCHAR c);
	static const TCHAR* Strrchr(const TCHAR* text, TCHAR c);

	/** Parse a number after optional blanks and a sign. Return 0 for other text, and the nearest valid value if out of range. */
	static int32 Atoi(const TCHAR* text);
	static int64 Atoi64(const TCHAR* text);
	static uint64 Strtoui64(const TCHAR* text, const TCHAR** end = nullptr, int32 base = 10);
	static float Atof(const TCHAR* text);
	static double Atod(const TCHAR* text);

	/** Returns true if the text is an optional sign and digits with at most one decimal point, or empty. */
	static bool IsNumeric(const TCHAR* text);
};

/** Parses a boolean: True, Yes, On and their opposites in any letter case, or a number. */
struct ENGINE_API FToBoolHelper
{
	static bool FromCStringWide(const TCHAR* text);
};
