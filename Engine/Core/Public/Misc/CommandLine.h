#pragma once

#include "Containers/StringView.h"

class FString;

/** The arguments that the process was started with, as one text. Set once by the host; tests set their own. */
class ENGINE_API FCommandLine
{
public:
	/** Empty until it was set. */
	static const TCHAR* Get();
	static void Set(FStringView commandLine);
	static void Append(FStringView text);
	static bool IsInitialized();
	/** As if the process had not been told its arguments yet. */
	static void Reset();

	/** The form for the log: values that are nobody's business are blotted out. */
	static FString GetForLogging();
	/** The arguments of `main` after the program's name, quoted where they hold blanks. */
	static FString BuildFromArgV(int32 argc, const ANSICHAR* const* argv);
};
