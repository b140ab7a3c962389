#pragma once

#include "CoreTypes.h"

class FOutputDevice;

namespace UE::Logging
{
	/**
	 * Starts writing the log. Called once by the host, after it has read the command line and the configuration.
	 *
	 * Errors and warnings are written to the standard error stream, other lines to standard output. If that is a terminal, it only shows
	 * lines from the level Display on and those that a user has requested, unless the command line contains "-log" or "-LogCmds=". With
	 * "-log", a file is written too. It is named after the project and is in the project's log folder. "-log=Name" sets another name, and
	 * "-log=/some/path" sets the path.
	 *
	 * Each message is one line. Line breaks and control characters are escaped, because players choose their own names. Levels come from
	 * the section Core.Log of the engine's configuration ("LogNet=Verbose"), and then from "-LogCmds=" ("LogNet Verbose, LogTemp Error").
	 *
	 * If `player` is set, this device receives the log instead of the standard streams, and the file is always written.
	 */
	ENGINE_API void StartOutputs(FOutputDevice* player = nullptr);

	/** Returns true if the command line contains "-log" or "-log=Name". */
	ENGINE_API bool IsFileRequested();

	/** Returns true for characters with which players could forge log lines, such as line ends and cursor movements. */
	ENGINE_API bool IsControl(TCHAR c);
}
