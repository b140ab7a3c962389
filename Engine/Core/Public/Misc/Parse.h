#pragma once

#include "Containers/String.h"

class FName;

/**
 * Reads switches, values and words out of command lines and console input.
 *
 * Keys ignore case. Values end at a blank or comma unless they are quoted.
 */
struct ENGINE_API FParse
{
	/** True when the line holds the switch "-Name" as a whole word. */
	static bool Param(const TCHAR* line, const TCHAR* name);

	/** Finds `key`, which ends in "=", and reads what follows. Given without a value, it answers true and an empty string. */
	static bool Value(const TCHAR* line, const TCHAR* key, FString& out, bool stopOnSeparator = true);
	static bool Value(const TCHAR* line, const TCHAR* key, FName& out);
	static bool Value(const TCHAR* line, const TCHAR* key, int32& out);
	static bool Value(const TCHAR* line, const TCHAR* key, uint32& out);
	static bool Value(const TCHAR* line, const TCHAR* key, int64& out);
	static bool Value(const TCHAR* line, const TCHAR* key, uint64& out);
	static bool Value(const TCHAR* line, const TCHAR* key, float& out);
	static bool Value(const TCHAR* line, const TCHAR* key, double& out);
	static bool Bool(const TCHAR* line, const TCHAR* key, bool& out);

	/** When the text begins with the word `match`, moves `text` behind it and the blanks that follow. */
	static bool Command(const TCHAR** text, const TCHAR* match);
	/** Takes the next word off the front; in quotes it may hold blanks. */
	static bool Token(const TCHAR*& text, FString& out, bool useEscape = false);
	static FString Token(const TCHAR*& text, bool useEscape = false);
	/** Reads a text in double quotes with its backslash escapes. `charsRead` counts the quotes and escapes too. */
	static bool QuotedString(const TCHAR* text, FString& out, int32* charsRead = nullptr);
	/** Takes the next line off the front. */
	static bool Line(const TCHAR** text, FString& out);
};
