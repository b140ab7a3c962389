#pragma once

#include "CoreTypes.h"

enum class ESearchCase : uint8
{
	CaseSensitive,
	IgnoreCase,
};

/** Zero-terminated texts: measuring, comparing, searching, and reading numbers from their beginning. */
struct ENGINE_API FCString
{
	static int32 Strlen(const TCHAR* text);

	/** Below, at or above 0 as `a` sorts before, with or behind `b`, ignoring the case of a to z. */
	static int32 Stricmp(const TCHAR* a, const TCHAR* b);
	/** The same for the first `count` characters at most. */
	static int32 Strnicmp(const TCHAR* a, const TCHAR* b, int32 count);

	/** The first or last occurrence, or null. */
	static const TCHAR* Strchr(const TCHAR* text, TCHAR c);
	static const TCHAR* Strrchr(const TCHAR* text, TCHAR c);

	/**
	 * Numbers: leading blanks and a sign are allowed, reading stops at the first character that does not belong.
	 * Text that is no number gives 0; a number out of range gives the nearest that fits.
	 */
	static int32 Atoi(const TCHAR* text);
	static int64 Atoi64(const TCHAR* text);
	static uint64 Strtoui64(const TCHAR* text, const TCHAR** end = nullptr, int32 base = 10);
	static float Atof(const TCHAR* text);
	static double Atod(const TCHAR* text);

	/** An optional sign, then nothing but digits with at most one point among them: true for an empty text too. */
	static bool IsNumeric(const TCHAR* text);
};

/** Reads a truth value as people write it: True, Yes, On and their opposites in any case, or a number. */
struct ENGINE_API FToBoolHelper
{
	static bool FromCStringWide(const TCHAR* text);
};
