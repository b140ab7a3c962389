#pragma once

#include "Containers/String.h"
#include "UObject/NameTypes.h"

/**
 * Finds switches, values and words in command lines, console input and texts like "X=1.0 Y=2.0".
 *
 * Upper and lower case are alike. What stands in double quotes is one value: nothing is found inside.
 */
struct ENGINE_API FParse
{
	/** True when the line holds the switch "-Name" as a whole word. */
	static bool Param(const TCHAR* line, const TCHAR* name);

	/**
	 * Finds `key`, which ends in "=", and reads what follows it up to a blank, or also to a comma or closing bracket.
	 * A key without a value answers true and an empty string.
	 */
	static bool Value(const TCHAR* line, const TCHAR* key, FString& out, bool stopOnSeparator = true);
	static bool Value(const TCHAR* line, const TCHAR* key, FName& out);
	/** Without a number behind the key, this answers false and leaves `out` alone. */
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

	/** When `text` begins with the word `match`, moves it to the next word. */
	static bool Command(const TCHAR** text, const TCHAR* match);
	/** Takes the next word off the front; false at the end. In quotes it may hold blanks, and escapes if wished. */
	static bool Token(const TCHAR*& text, FString& out, bool useEscape);
	static FString Token(const TCHAR*& text, bool useEscape);
	/** Reads a text in double quotes with backslash escapes. `charsRead` counts quotes and escapes too. */
	static bool QuotedString(const TCHAR* text, FString& out, int32* charsRead = nullptr);

private:
	static bool StartsWithNumber(const TCHAR* text);
};
