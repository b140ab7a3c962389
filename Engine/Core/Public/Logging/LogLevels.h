#pragma once

#include "Logging/LogVerbosity.h"

namespace UE::Logging
{
	/**
	 * Sets the level of every category of this name, in any letter case. False when there is none yet: the level is then kept
	 * for the category to come, as when its module is loaded later.
	 */
	ENGINE_API bool SetVerbosity(const TCHAR* category, ELogVerbosity::Type verbosity);

	/** Reads "LogNet Verbose, LogTemp NoLogging". Words that make no sense are reported and passed over. */
	ENGINE_API void ApplyLevels(const TCHAR* levels);

	/** Warns of levels that were asked for a category that nobody has. For when all modules are there. */
	ENGINE_API void ReportUnknownCategories();

	/** Gives every category its default level and forgets levels kept for later. */
	ENGINE_API void ResetLevels();

	/** While any caller asks for everything, all categories write whatever the compiler left in. Calls count: pair them. */
	ENGINE_API void ShowEverything(bool show);
}
