#pragma once

#include "CoreTypes.h"

/** Importance of a log line, from errors that end the program to details for the author of the code. */
namespace ELogVerbosity
{
	enum Type : uint8
	{
		/** Used only as a level of categories. Only fatal lines are written. */
		NoLogging = 0,
		Fatal,
		Error,
		Warning,
		Display,
		Log,
		Verbose,
		VeryVerbose,
		All = VeryVerbose,
	};
}

/** For example "Warning". */
ENGINE_API const TCHAR* ToString(ELogVerbosity::Type verbosity);

/** Parses the names that ToString returns, and "All", in any letter case. Returns false and changes nothing for other texts. */
ENGINE_API bool ParseLogVerbosity(const TCHAR* text, ELogVerbosity::Type& outVerbosity);
