#pragma once

#include "Logging/LogVerbosity.h"

class FName;

namespace UE::Logging
{
	/**
	 * Sets the level of every category with this name. The name is not case-sensitive. Returns false if there is no such category yet. In
	 * this case the level is stored, and applied when the category is created, for example when its module is loaded.
	 */
	ENGINE_API bool SetVerbosity(const TCHAR* category, ELogVerbosity::Type verbosity);

	/** Applies levels such as "LogNet Verbose, LogTemp NoLogging". Invalid words are reported and skipped. */
	ENGINE_API void ApplyLevels(const TCHAR* levels);

	/**
	 * Returns true if a level was set for this category, for example with "-LogCmds=", and includes lines of this verbosity. Terminals then
	 * show these lines, although they usually leave out routine messages.
	 */
	ENGINE_API bool IsRequested(const FName& category, ELogVerbosity::Type verbosity);

	/** Warns about levels that were set for categories that do not exist. Called when all modules are loaded. */
	ENGINE_API void ReportUnknownCategories();

	/** Resets every category to its default level. Removes the levels that were stored for categories that do not exist yet. */
	ENGINE_API void ResetLevels();

	/** Shows all log levels until called with false. Calls can be nested. Levels disabled at compile time stay off. */
	ENGINE_API void ShowEverything(bool show);
}
