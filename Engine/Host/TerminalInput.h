#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

/** Lines that somebody types, or pipes in, while the game runs. */
class FTerminalInput
{
public:
	/** The next whole line, without ever waiting for one. */
	bool ReadLine(FString& outLine);

private:
	void ReadWhatIsThere();

	TArray<ANSICHAR> Unread;
	bool AtEnd = false;
};
