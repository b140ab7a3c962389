#pragma once

#include "Containers/String.h"

class FOutputDevice;
class FProperty;
class UObject;

/**
 * Parses the text of structs and containers: values in brackets, separated by commas.
 *
 * Texts come from configuration files and consoles, so they may contain anything. Every function returns false if the text is invalid.
 */
class FPropertyText
{
public:
	explicit FPropertyText(const TCHAR* text) : Position(text) {}

	const TCHAR* GetPosition() const { return Position; }

	/** Reads the opening bracket of a list. */
	bool Enter() { return Take('('); }
	/** Reads the closing bracket and returns true. If there is none, reads the comma before the next value and returns false. */
	bool Leave();
	/** Reads one character, after optional blanks. */
	bool Take(TCHAR c);
	bool Take(const TCHAR* word);
	/** Reads "Name=", "Name[2]=" or "Name(2)=". */
	bool ReadMember(FString& outName, int32& outIndex);
	bool ReadValue(const FProperty& property, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors);
	bool SkipValue();
	bool ReadQuoted(FString& out);

	/**
	 * Reads a value that is not a list. It is either quoted with escapes, or ends at the next comma or bracket. Outside a list,
	 * it ends with the text. Returns null if the closing quote is missing.
	 */
	static const TCHAR* ReadWord(const TCHAR* text, FString& out, uint32 portFlags);
	/** Writes a value that is not a list. Inside a list, it is quoted with escapes. */
	static void WriteWord(FString& out, const FString& word, uint32 portFlags);

private:
	const TCHAR* Position;
	bool bFirst = true;
};
