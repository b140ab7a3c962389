#pragma once

#include "CoreTypes.h"

/** How much a log line matters, from what ends the program down to what only its author wants to see. */
namespace ELogVerbosity
{
	enum Type : uint8
	{
		/** Only a level of categories: nothing but fatal lines passes. */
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

/** "Warning" and so on. */
ENGINE_API const TCHAR* ToString(ELogVerbosity::Type verbosity);

/** Reads the names that ToString writes, and "All", in any letter case. False leaves the result alone. */
ENGINE_API bool ParseLogVerbosity(const TCHAR* text, ELogVerbosity::Type& outVerbosity);
