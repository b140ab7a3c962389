#pragma once

/** Handles signals and standard streams as a terminal, a shell or a service manager that starts this program expects. */
namespace HostProcess
{
	/** Has to be called before any file or socket is opened. */
	void Prepare();

	/** Returns the name of the signal that asked the program to end, or null. */
	const char* GetEndSignal();
}
