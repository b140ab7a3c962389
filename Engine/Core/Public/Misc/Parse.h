#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

/**
 * Finds switches, values and words in command lines, console input and texts such as "X=1.0 Y=2.0".
 *
 * The search is not case-sensitive. Text in double quotes is a single value. Keys and switches are not searched inside it.
 */
struct ENGINE_API FParse
{
	/** Returns true if the line contains the switch "-Name" as a whole word. */
	static bool Param(const TCHAR* line, const TCHAR* name);

	/**
	 * Reads the value after `key`, which ends in "=". If there is no text after the key, returns true and an empty string.
	 *
	 * @param stopOnSeparator   ends the value also at a comma or closing bracket, not only at a blank
	 */
	static bool Value(const TCHAR* line, const TCHAR* key, FString& out, bool stopOnSeparator = true);
	static bool Value(const TCHAR* line, const TCHAR* key, FName& out);
	/** Reads a number after the key. Returns false and does not change `out` if there is none. */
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

	/** If `text` begins with the word `match`, moves `text` to the following word and returns true. */
	static bool Command(const TCHAR** text, const TCHAR* match);
	/**
	 * Reads the next word and moves `text` to its end. Returns false at the end of the text. Words in quotes may contain blanks.
	 *
	 * @param useEscape   allows backslash escapes in words in quotes
	 */
	static bool Token(const TCHAR*& text, FString& out, bool useEscape);
	static FString Token(const TCHAR*& text, bool useEscape);
	/** Reads a text in double quotes with backslash escapes. `charsRead` counts all characters, including quotes and backslashes. */
	static bool QuotedString(const TCHAR* text, FString& out, int32* charsRead = nullptr);

private:
	static bool StartsWithNumber(const TCHAR* text);
};
