#pragma once

#include "Logging/LogVerbosity.h"

namespace UE::Logging
{
	/**
	 * Sets the level of every category with this name. The name is not case-sensitive. Returns false if there is no such category
	 * yet. The level is then kept for categories that appear later, for example when their module is loaded.
	 */
	ENGINE_API bool SetVerbosity(const TCHAR* category, ELogVerbosity::Type verbosity);

	/** Applies levels such as "LogNet Verbose, LogTemp NoLogging". Invalid words are reported and skipped. */
	ENGINE_API void ApplyLevels(const TCHAR* levels);

	/** Warns about levels that were set for categories that do not exist. Called when all modules are loaded. */
	ENGINE_API void ReportUnknownCategories();

	/** Resets every category to its default level and forgets the levels that were kept for later. */
	ENGINE_API void ResetLevels();

	/** Makes all categories write every line that was compiled, until each call with true was followed by a call with false. */
	ENGINE_API void ShowEverything(bool show);
}
