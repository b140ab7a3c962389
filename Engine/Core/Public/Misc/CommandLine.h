#pragma once

#include "Containers/StringView.h"

class FString;

/** Arguments of the process as one text. Set once by the host. Tests set their own. */
class ENGINE_API FCommandLine
{
public:
	/** Returns an empty text before the command line is set. */
	static const TCHAR* Get();
	static void Set(FStringView commandLine);
	static void Append(FStringView text);
	static bool IsInitialized();
	/** Afterwards, IsInitialized returns false. */
	static void Reset();

	/** Returns the command line for the log. Secret values are masked. */
	static FString GetForLogging();
	/** Joins the arguments of `main` to one text, without the program's name. Arguments that contain blanks are quoted. */
	static FString BuildFromArgV(int32 argc, const ANSICHAR* const* argv);
};
