#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

/**
 * Finds switches, values and words in command lines, console input and texts such as "X=1.0 Y=2.0".
 *
 * Not case-sensitive. Text in double quotes is a single value, and nothing is found inside it.
 */
struct ENGINE_API FParse
{
	/** Returns true if the line contains the switch "-Name" as a whole word. */
	static bool Param(const TCHAR* line, const TCHAR* name);

	/**
	 * Finds `key`, which ends in "=", and reads the value behind it. The value ends at a blank, and with `stopOnSeparator` also
	 * at a comma or a closing bracket. If the key has no value, returns true and an empty string.
	 */
	static bool Value(const TCHAR* line, const TCHAR* key, FString& out, bool stopOnSeparator = true);
	static bool Value(const TCHAR* line, const TCHAR* key, FName& out);
	/** Returns false and does not change `out` if no number follows the key. */
	template <typename Number>
	requires std::is_arithmetic_v<Number>
	static bool Value(const TCHAR* line, const TCHAR* key, Number& out)
	{
		FString text;
		const bool found = Value(line, key, text) && StartsWithNumber(*text);
		if (found)
		{
			LexFromString(out, *text);
		}
		return found;
	}
	static bool Bool(const TCHAR* line, const TCHAR* key, bool& out);

	/** If `text` begins with the word `match`, moves `text` to the next word. */
	static bool Command(const TCHAR** text, const TCHAR* match);
	/**
	 * Reads the next word and moves `text` behind it. Returns false at the end. Words in quotes may contain blanks, and with
	 * `useEscape` also backslash escapes.
	 */
	static bool Token(const TCHAR*& text, FString& out, bool useEscape);
	static FString Token(const TCHAR*& text, bool useEscape);
	/** Reads a text in double quotes with backslash escapes. `charsRead` includes the quotes and escapes. */
	static bool QuotedString(const TCHAR* text, FString& out, int32* charsRead = nullptr);

private:
	static bool StartsWithNumber(const TCHAR* text);
};
