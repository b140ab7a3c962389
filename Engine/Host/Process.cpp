#include "Process.h"

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace
{
	volatile std::sig_atomic_t EndSignal = 0;

	/** Opens missing standard streams. Otherwise the next file or socket would get their numbers, and packets could be read as commands. */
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

	/** Makes the signal end the program. An ignored signal stays ignored, because `nohup` relies on this. */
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
	// Ignores signals that would end or stop the program when the reader of its log exits, or when it runs in the background.
	std::signal(SIGPIPE, SIG_IGN);
	std::signal(SIGTTIN, SIG_IGN);
	std::signal(SIGTTOU, SIG_IGN);
	// Ignored, so that a file that reaches the limit of `ulimit -f` cannot be written, as on a full disk. Otherwise, the program would end.
	std::signal(SIGXFSZ, SIG_IGN);
}

const char* HostProcess::GetEndSignal()
{
	return EndSignal ? sigabbrev_np(EndSignal) : nullptr;
}
