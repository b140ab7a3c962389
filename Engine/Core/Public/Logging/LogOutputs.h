#pragma once

#include "Logging/LogVerbosity.h"

namespace UE::Logging
{
	/**
	 * Shows the log to whoever started the program, called once by the host when command line and configuration are there.
	 *
	 * Errors and warnings go to the standard error stream, the rest to standard output. "-log" also writes a file named after the
	 * project into its log folder, "-log=Name" one of that name, "-log=/some/path" that one. Each message is one line: what would end
	 * it or fool a terminal is written as an escape, since players choose their names. Levels come from the section Core.Log of the engine's
	 * configuration ("LogNet=Verbose") and then from "-LogCmds=" ("LogNet Verbose, LogTemp Error").
	 */
	ENGINE_API void StartOutputs();
}
