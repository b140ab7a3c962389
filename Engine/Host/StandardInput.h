#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

/** Reads lines from standard input while the game runs. */
class FStandardInput
{
public:
	/** Returns the next complete line, if there is one. Never waits. */
	bool ReadLine(FString& outLine);
	/** Returns true if there will be no more lines. */
	bool HasEnded();

private:
	void ReadWhatIsThere();

	TArray<ANSICHAR> Unread;
	bool AtEnd = false;
};
