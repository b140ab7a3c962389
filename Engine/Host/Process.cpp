#include "Process.h"

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace
{
	volatile std::sig_atomic_t EndSignal = 0;

	/** Whoever is started without input or outputs would give their numbers to the next file: packets would be read as commands. */
	void OpenMissingStreams()
	{
		for (int stream = STDIN_FILENO; stream <= STDERR_FILENO; ++stream)
		{
			if (fcntl(stream, F_GETFD) < 0 && open("/dev/null", O_RDWR) != stream)
			{
				std::abort();
			}
		}
	}

	/** What is ignored already stays so: `nohup` and scripts that start programs in the background rely on it. */
	void EndOn(int signal)
	{
		struct sigaction action = {};
		sigaction(signal, nullptr, &action);
		if (action.sa_handler != SIG_IGN)
		{
			action = {};
			action.sa_handler = [](int number) { EndSignal = number; };
			action.sa_flags = SA_RESTART;
			sigaction(signal, &action, nullptr);
		}
	}
}

void HostProcess::Prepare()
{
	OpenMissingStreams();
	EndOn(SIGINT);
	EndOn(SIGTERM);
	EndOn(SIGHUP);
	// Whoever read the log may go; and a server in the background of a terminal goes on while somebody types there.
	std::signal(SIGPIPE, SIG_IGN);
	std::signal(SIGTTIN, SIG_IGN);
	std::signal(SIGTTOU, SIG_IGN);
}

const char* HostProcess::GetEndSignal()
{
	return EndSignal ? sigabbrev_np(EndSignal) : nullptr;
}
