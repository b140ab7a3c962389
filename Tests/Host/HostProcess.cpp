#include "HostProcess.h"

#include <arpa/inet.h>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <limits>
#include <poll.h>
#include <spawn.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

using FClock = std::chrono::steady_clock;

/** Limit for all waits. Normally it is never reached, however slow the computer is. */
static constexpr std::chrono::minutes Patience(5);

FHostProcess::FHostProcess(const std::vector<std::string>& arguments, EStreams streams)
{
	const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Host";
	std::vector<char*> argv = {const_cast<char*>(program.c_str())};
	for (const std::string& argument : arguments)
	{
		argv.push_back(const_cast<char*>(argument.c_str()));
	}
	argv.push_back(nullptr);

	posix_spawn_file_actions_t actions;
	posix_spawn_file_actions_init(&actions);
	posix_spawnattr_t attributes;
	posix_spawnattr_init(&attributes);
	// The program leaves ignored signals ignored. `nohup ./test` and `./test &` in a script ignore some, and the program would never end.
	sigset_t signals;
	sigemptyset(&signals);
	for (const int signal : {SIGHUP, SIGINT, SIGTERM})
	{
		sigaddset(&signals, signal);
	}
	posix_spawnattr_setsigdefault(&attributes, &signals);
	posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF);
	int input[2] = {-1, -1}, output[2] = {-1, -1};
	if (streams == EStreams::Terminal)
	{
		Input = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
		Output = fcntl(Input, F_DUPFD_CLOEXEC, 0);
		const winsize size = {.ws_row = 50, .ws_col = 1000};
		if (grantpt(Input) != 0 || unlockpt(Input) != 0 || ioctl(Input, TIOCSWINSZ, &size) != 0)
		{
			return;
		}
		// The first terminal that the leader of a new session opens becomes the one that controls it.
		posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSID);
		posix_spawn_file_actions_addopen(&actions, 0, ptsname(Input), O_RDWR, 0);
		posix_spawn_file_actions_adddup2(&actions, 0, 1);
		posix_spawn_file_actions_adddup2(&actions, 0, 2);
	}
	else
	{
		if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0)
		{
			return;
		}
		Input = input[1];
		Output = output[0];
		streams == EStreams::Pipes ? posix_spawn_file_actions_adddup2(&actions, input[0], 0)
								   : posix_spawn_file_actions_addclose(&actions, 0);
		posix_spawn_file_actions_adddup2(&actions, output[1], 1);
		posix_spawn_file_actions_adddup2(&actions, output[1], 2);
	}
	posix_spawn(&Process, program.c_str(), &actions, &attributes, argv.data(), environ);
	posix_spawn_file_actions_destroy(&actions);
	posix_spawnattr_destroy(&attributes);
	close(input[0]);
	close(output[1]);
}

FHostProcess::~FHostProcess()
{
	if (Process > 0)
	{
		kill(Process, SIGKILL);
		waitpid(Process, nullptr, 0);
	}
	close(Input);
	close(Output);
}

bool FHostProcess::ReadMore()
{
	char buffer[4096];
	const ssize_t size = read(Output, buffer, sizeof(buffer));
	Log.append(buffer, size_t(size > 0 ? size : 0));
	return size > 0;
}

bool FHostProcess::WaitFor(const std::string& text, size_t start)
{
	const FClock::time_point end = FClock::now() + Patience;
	const auto hasSaid = [&]
	{
		const size_t found = Log.find(text, start);
		return text.empty() || (found != std::string::npos && Log.find('\n', found + text.size() - 1) != std::string::npos);
	};
	while (!hasSaid())
	{
		const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - FClock::now()).count();
		pollfd more = {Output, POLLIN, 0};
		if (left <= 0 || poll(&more, 1, int(left)) <= 0 || !ReadMore())
		{
			return false;
		}
	}
	return true;
}

void FHostProcess::Type(const std::string& text)
{
	// The program may have ended. Without this, writing to it would end the test program, too.
	const auto before = std::signal(SIGPIPE, SIG_IGN);
	[[maybe_unused]] const ssize_t written = write(Input, text.data(), text.size());
	std::signal(SIGPIPE, before);
}

bool FHostProcess::Ask(const std::string& line, const std::string& answer)
{
	const size_t start = Log.size();
	Say(line);
	return WaitFor(answer, start);
}

bool FHostProcess::AskUntil(const std::string& line, const std::string& answer)
{
	const FClock::time_point end = FClock::now() + Patience;
	const size_t start = Log.size();
	while (Log.find(answer, start) == std::string::npos && FClock::now() < end)
	{
		Say(line);
		Listen(100);
	}
	return Log.find(answer, start) != std::string::npos;
}

void FHostProcess::Listen(int milliseconds)
{
	const FClock::time_point end = FClock::now() + std::chrono::milliseconds(milliseconds);
	for (bool isThere = true; isThere;)
	{
		const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - FClock::now()).count();
		pollfd more = {Output, POLLIN, 0};
		isThere = poll(&more, 1, int(std::max<long>(left, 0))) > 0 && ReadMore();
	}
}

void FHostProcess::Signal(int signal) const
{
	kill(Process, signal);
}

void FHostProcess::Resize(unsigned short columns) const
{
	const winsize size = {.ws_row = 50, .ws_col = columns};
	ioctl(Input, TIOCSWINSZ, &size);
}

bool FHostProcess::HasUsualTerminal() const
{
	termios settings = {};
	return tcgetattr(Input, &settings) == 0 && (settings.c_lflag & ICANON) && (settings.c_lflag & ECHO);
}

double FHostProcess::GetMemory() const
{
	size_t all = 0, resident = 0;
	std::ifstream("/proc/" + std::to_string(Process) + "/statm") >> all >> resident;
	return double(resident) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

double FHostProcess::GetWork() const
{
	const std::string process = std::to_string(Process);
	std::ifstream file("/proc/" + process + "/task/" + process + "/stat");
	// The name of the program is in brackets and may contain spaces. The times are the 12th and 13th word after it.
	file.ignore(std::numeric_limits<std::streamsize>::max(), ')');
	std::string word;
	for (int index = 0; index < 11; ++index)
	{
		file >> word;
	}
	double user = 0., system = 0.;
	file >> user >> system;
	return (user + system) / double(sysconf(_SC_CLK_TCK));
}

int FHostProcess::Wait()
{
	while (ReadMore())
	{
	}
	int status = 0;
	waitpid(Process, &status, 0);
	Process = -1;
	return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

FSettingsFolder::FSettingsFolder(const std::string& machine, bool isKept)
	: Path(std::filesystem::temp_directory_path() / (machine + std::to_string(getpid()))), IsKept(isKept)
{
	const char* const before = getenv("XDG_CONFIG_HOME");
	Before = before ? before : "";
	std::filesystem::create_directories(Path);
	setenv("XDG_CONFIG_HOME", Path.c_str(), true);
}

FSettingsFolder::~FSettingsFolder()
{
	Before.empty() ? unsetenv("XDG_CONFIG_HOME") : setenv("XDG_CONFIG_HOME", Before.c_str(), true);
	if (!IsKept)
	{
		std::filesystem::remove_all(Path);
	}
}

void SendDatagram(int port, const std::string& text)
{
	const int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
	sockaddr_in address = {};
	address.sin_family = AF_INET;
	address.sin_port = htons(uint16_t(port));
	address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
	sendto(socket, text.data(), text.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
	close(socket);
}

int FindFreePort()
{
	// Below the ports that the system assigns automatically. Otherwise a client could get the port before the server uses it. Test programs
	// that run at the same time start at different ports.
	constexpr int first = 10000, count = 10000, perProgram = 50;
	static int turn = getpid() * perProgram;
	while (true)
	{
		const int port = first + ++turn % count;
		const int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
		sockaddr_in address = {};
		address.sin_family = AF_INET;
		address.sin_port = htons(uint16_t(port));
		const bool isFree = bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0;
		close(socket);
		if (isFree)
		{
			return port;
		}
	}
}
