#pragma once

#include "Misc/OutputDevice.h"
#include "Templates/UniquePtr.h"

class FString;

/** Reads the commands of the person or program that has started the host, and prints the answers. Starts the log, too. */
class FConsole : public FOutputDevice
{
public:
	/** Returns a console for players if somebody plays in a terminal, and otherwise one that prints the log. */
	static TUniquePtr<FConsole> Start(bool isServer);

	/** Returns the next line, if there is one. Never waits. */
	virtual bool ReadLine(FString& outLine) = 0;
	/** Returns true if the input has ended, and ReadLine has returned all of it. */
	virtual bool HasEnded() = 0;
};
