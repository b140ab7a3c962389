#pragma once

/** How the program gets on with whoever started it: a terminal, a shell, a service manager. */
namespace HostProcess
{
	/** Before anything opens a file or a socket. */
	void Prepare();

	/** The signal that asked the program to end, by name, or null. */
	const char* GetEndSignal();
}
