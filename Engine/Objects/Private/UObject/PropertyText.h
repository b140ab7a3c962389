#pragma once

#include "Containers/String.h"

class FOutputDevice;
class FProperty;
class UObject;

/**
 * Reads the text form of structs and containers: values in brackets, with commas between them.
 *
 * Texts come from configuration files and consoles, so anything may stand there. Each step answers false for what makes no sense.
 */
class FPropertyText
{
public:
	explicit FPropertyText(const TCHAR* text) : Position(text) {}

	const TCHAR* GetPosition() const { return Position; }

	/** The opening bracket of a list. */
	bool Enter() { return Take('('); }
	/** True behind the closing bracket. Else the next value follows: the comma in front of it was taken. */
	bool Leave();
	/** One character, after blanks. */
	bool Take(TCHAR c);
	bool Take(const TCHAR* word);
	/** "Name=", "Name[2]=" or "Name(2)=". */
	bool ReadMember(FString& outName, int32& outIndex);
	bool ReadValue(const FProperty& property, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors);
	bool SkipValue();
	bool ReadQuoted(FString& out);

	/**
	 * Reads a value that is no list: in quotes with escapes, else up to the next comma or bracket, or all there is when it does not
	 * stand in a list. Null for a quote without end.
	 */
	static const TCHAR* ReadWord(const TCHAR* text, FString& out, uint32 portFlags);
	/** Writes one: in quotes with escapes when it stands in a list. */
	static void WriteWord(FString& out, const FString& word, uint32 portFlags);

private:
	const TCHAR* Position;
	bool bFirst = true;
};
