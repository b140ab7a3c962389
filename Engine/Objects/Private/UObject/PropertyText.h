#pragma once

#include "Containers/String.h"

class FOutputDevice;
class FProperty;
class UObject;

/**
 * Parses the text of structs and containers, which is a list of values in brackets, separated by commas.
 *
 * The texts come from configuration files and the console, so they can be invalid. In this case, the functions return false or null.
 */
class FPropertyText
{
public:
	explicit FPropertyText(const TCHAR* text) : Position(text) {}

	const TCHAR* GetPosition() const { return Position; }

	/** Reads the opening bracket of a list. */
	bool Enter() { return Take('('); }
	/** If a closing bracket follows, reads it and returns true. Otherwise reads the comma before the next value and returns false. */
	bool Leave();
	/** Skips blanks and reads the character `c`. Returns false if another character follows. */
	bool Take(TCHAR c);
	bool Take(const TCHAR* word);
	/** Reads "Name=", "Name[2]=" or "Name(2)=". */
	bool ReadMember(FString& outName, int32& outIndex);
	bool ReadValue(const FProperty& property, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors);
	bool SkipValue();
	bool ReadQuoted(FString& out);

	/**
	 * Reads a single value and returns the position after it. Null if a closing quote is missing. In a list, a value without quotes ends at
	 * a comma or bracket.
	 */
	static const TCHAR* ReadWord(const TCHAR* text, FString& out, uint32 portFlags);
	/** Writes a single value. Elements of a list are always written in quotes, with escape sequences. */
	static void WriteWord(FString& out, const FString& word, uint32 portFlags);

private:
	const TCHAR* Position;
	bool bFirst = true;
};
