#include "Terminal.h"

#include "Containers/Array.h"
#include "Containers/StringConv.h"
#include "LineEditor.h"
#include "Logging/LogOutputs.h"
#include "Templates/Utility.h"
#include "TextLayout.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <future>
#include <mutex>
#include <poll.h>
#include <sys/eventfd.h>
#include <termcap.h>
#include <termios.h>
#include <thread>
#include <unistd.h>

// Settings of the terminal. Global, because signal handlers have to restore them.
namespace
{
	/** Settings before the program started. */
	termios Original;
	/** True while the terminal has the settings of the line editor. */
	std::atomic<bool> IsEditing = false;
	/** File descriptor of the event that wakes the terminal thread. */
	int Wake = -1;

	void WakeUp()
	{
		const uint64_t count = 1;
		(void)!write(Wake, &count, sizeof(count));
	}

	void Restore()
	{
		if (IsEditing.exchange(false))
		{
			tcsetattr(STDIN_FILENO, TCSANOW, &Original);
		}
	}

	/** With these flags, the system restores the default action before it calls the handler. The handler can then `raise` the signal. */
	constexpr int Once = SA_RESETHAND | SA_NODEFER;

	void Handle(int signal, void (*handler)(int), int flags)
	{
		struct sigaction action = {};
		sigaction(signal, nullptr, &action);
		// Keeps other handlers, for example those of a sanitizer.
		if (action.sa_handler == SIG_DFL)
		{
			action = {};
			action.sa_handler = handler;
			action.sa_flags = flags;
			sigaction(signal, &action, nullptr);
		}
	}

	void RestoreAndStop(int signal)
	{
		const int error = errno;
		Restore();
		raise(signal);
		// The program continues here after "fg" or "bg".
		Handle(signal, &RestoreAndStop, SA_RESTART | Once);
		WakeUp();
		errno = error;
	}

	/** Signal handler for crashes. */
	void RestoreAndCrash(int signal)
	{
		Restore();
		(void)!write(STDERR_FILENO, "\n", 1);
		raise(signal);
	}

	void HearOfNewSize(int)
	{
		const int error = errno;
		WakeUp();
		errno = error;
	}

	bool IsInForeground()
	{
		return tcgetpgrp(STDIN_FILENO) == getpgrp();
	}

	/** Replaces control characters. Otherwise, other players could control the terminal, for example with their names. */
	FString MakeHarmless(FString text)
	{
		for (TCHAR& character : text)
		{
			character = character == '\t' || character == '\n' ? ' ' : UE::Logging::IsControl(character) ? '?' : character;
		}
		return text;
	}

	struct FParagraph
	{
		FString Heading;
		FString Text;
		FTerminal::EMark Mark = FTerminal::EMark::None;
	};
}

/** Implementation of FTerminal. Reads and prints on a thread of its own. */
class FTerminal::FWorker
{
public:
	void Run();

	// Called by other threads
	void Print(FParagraph&& paragraph);
	bool TakeLine(FString& outLine);
	bool HasEnded();
	/** Ends Run. Returns false if the terminal does not take the pending text in time. */
	bool Close();

private:
	/** Waits for the next typed character, and prints texts from other threads meanwhile. Returns false if the input has ended. */
	bool ReadCharacter(const FLineEditor& editor, wchar_t& outCharacter);
	/** Takes the next complete character out of Unread. */
	bool TakeCharacter(wchar_t& outCharacter);
	/** Waits for WakeUp and, if `isReading` is true, for input. Returns true if there is input. Negative milliseconds: no time limit. */
	static bool WaitForInput(bool isReading, int milliseconds);
	/** @param editor   null if there is no line that is being typed */
	void PrintPending(const FLineEditor* editor);
	const TCHAR* GetColor(EMark mark) const;

	std::mutex Mutex;
	TArray<FParagraph> Pending;
	/** Number of paragraphs that were dropped because the terminal was too slow. */
	int32 NumDropped = 0;
	TArray<FString> Entered;
	bool IsInputOver = false;
	std::atomic<bool> IsClosing = false;
	std::promise<void> Ended;

	// Used only by the thread of the terminal
	/** Terminal settings for the line editor. Applied again when the program returns to the foreground. */
	termios Editing = {};
	std::string Unread;
	/** Width for which the typed line was drawn. */
	int32 Width = 0;
	bool HasColors = false;
};

void FTerminal::FWorker::Run()
{
	// Sets the locale only for this thread, because it could change the results of other code.
	const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
	uselocale(utf8);
	{
		const FLineEditor* self = nullptr;
		FLineEditor editor([&](wchar_t& character) { return ReadCharacter(*self, character); });
		self = &editor;
		const char* const noColor = getenv("NO_COLOR");
		HasColors = !(noColor && *noColor) && tgetnum("Co") >= 8;
		std::string line;
		bool isEntered = true;
		while (isEntered)
		{
			isEntered = editor.ReadLine(line);
			const std::scoped_lock lock(Mutex);
			Entered.Add(isEntered ? FString(UTF8_TO_TCHAR(line.c_str())) : FString(TEXT("quit")));
			IsInputOver = !isEntered;
		}
	}
	while (!IsClosing)
	{
		WaitForInput(false, -1);
		PrintPending(nullptr);
	}
	PrintPending(nullptr);
	uselocale(LC_GLOBAL_LOCALE);
	freelocale(utf8);
	Ended.set_value();
}

bool FTerminal::FWorker::ReadCharacter(const FLineEditor& editor, wchar_t& outCharacter)
{
	if (Editing.c_cflag == 0)
	{
		tcgetattr(STDIN_FILENO, &Editing);
		IsEditing = true;
		Width = GetTerminalWidth();
	}
	while (!TakeCharacter(outCharacter))
	{
		if (IsClosing)
		{
			return false;
		}
		const bool isReading = IsInForeground();
		if (isReading && !IsEditing.exchange(true))
		{
			tcsetattr(STDIN_FILENO, TCSANOW, &Editing);
			editor.Redraw();
		}
		if (const int32 width = GetTerminalWidth(); Exchange(Width, width) != width && IsEditing)
		{
			editor.Erase();
			editor.Redraw();
		}
		// Reads all available input before printing, so that no other text appears between pasted lines.
		pollfd input = {isReading ? STDIN_FILENO : -1, POLLIN, 0};
		bool hasInput = poll(&input, 1, 0) > 0;
		if (!hasInput)
		{
			constexpr int UntilNextLook = 500;
			PrintPending(IsEditing ? &editor : nullptr);
			hasInput = WaitForInput(isReading, isReading ? -1 : UntilNextLook);
		}
		char block[1024];
		const ssize_t count = hasInput ? read(STDIN_FILENO, block, sizeof(block)) : 0;
		if (hasInput && count <= 0 && IsInForeground())
		{
			return false;
		}
		Unread.append(block, size_t(count > 0 ? count : 0));
	}
	return true;
}

bool FTerminal::FWorker::TakeCharacter(wchar_t& outCharacter)
{
	while (!Unread.empty())
	{
		std::mbstate_t state = {};
		const size_t length = std::mbrtowc(&outCharacter, Unread.data(), Unread.size(), &state);
		constexpr size_t Incomplete = size_t(-2);
		if (length == Incomplete)
		{
			return false;
		}
		const bool isValid = length > 0 && length <= Unread.size();
		Unread.erase(0, isValid ? length : 1);
		if (isValid)
		{
			// A tab has no meaning here, and the editor would beep for each one in a pasted line.
			outCharacter = outCharacter == L'\t' ? L' ' : outCharacter;
			return true;
		}
	}
	return false;
}

bool FTerminal::FWorker::WaitForInput(bool isReading, int milliseconds)
{
	pollfd events[] = {{Wake, POLLIN, 0}, {isReading ? STDIN_FILENO : -1, POLLIN, 0}};
	poll(events, std::size(events), milliseconds);
	uint64_t count = 0;
	if (events[0].revents != 0)
	{
		(void)!read(Wake, &count, sizeof(count));
	}
	return events[1].revents != 0;
}

void FTerminal::FWorker::PrintPending(const FLineEditor* editor)
{
	TArray<FParagraph> paragraphs;
	{
		const std::scoped_lock lock(Mutex);
		Swap(paragraphs, Pending);
		if (const int32 count = Exchange(NumDropped, 0))
		{
			paragraphs.Add({FString(), FString::Printf(TEXT("(%d more lines are only in the log)"), count)});
		}
	}
	if (paragraphs.IsEmpty())
	{
		return;
	}
	if (editor)
	{
		editor->Erase();
	}
	const int32 width = GetTerminalWidth();
	for (const FParagraph& paragraph : paragraphs)
	{
		fputs(TCHAR_TO_UTF8(*LayOutParagraph(paragraph.Heading, paragraph.Text, width, GetColor(paragraph.Mark))), stdout);
	}
	fflush(stdout);
	if (editor)
	{
		editor->Redraw();
	}
}

const TCHAR* FTerminal::FWorker::GetColor(EMark mark) const
{
	constexpr const TCHAR* Bold = TEXT("\x1b[1m");
	constexpr const TCHAR* Yellow = TEXT("\x1b[33m");
	constexpr const TCHAR* Red = TEXT("\x1b[31m");
	return !HasColors ? TEXT("") : mark == EMark::Error ? Red : mark == EMark::Warning ? Yellow : Bold;
}

void FTerminal::FWorker::Print(FParagraph&& paragraph)
{
	constexpr int32 MaxPending = 2000;
	const std::scoped_lock lock(Mutex);
	if (Pending.Num() < MaxPending)
	{
		Pending.Add(MoveTemp(paragraph));
	}
	else
	{
		++NumDropped;
	}
	WakeUp();
}

bool FTerminal::FWorker::TakeLine(FString& outLine)
{
	const std::scoped_lock lock(Mutex);
	if (Entered.IsEmpty())
	{
		return false;
	}
	outLine = Entered[0].TrimStartAndEnd();
	Entered.RemoveAt(0);
	return true;
}

bool FTerminal::FWorker::HasEnded()
{
	const std::scoped_lock lock(Mutex);
	return IsInputOver && Entered.IsEmpty();
}

bool FTerminal::FWorker::Close()
{
	constexpr std::chrono::seconds Patience(2);
	IsClosing = true;
	WakeUp();
	return Ended.get_future().wait_for(Patience) == std::future_status::ready;
}

FTerminal::FTerminal() : Worker(std::make_shared<FWorker>())
{
	Wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
	tcgetattr(STDIN_FILENO, &Original);
	// Shells start each command in a process group of its own. Without a shell that could continue the program, the system ignores Ctrl+Z,
	// and the terminal has to keep its settings.
	if (getpgrp() != getsid(0))
	{
		Handle(SIGTSTP, &RestoreAndStop, SA_RESTART | Once);
	}
	Handle(SIGWINCH, &HearOfNewSize, SA_RESTART);
	for (const int signal : {SIGQUIT, SIGILL, SIGABRT, SIGFPE, SIGSEGV, SIGBUS})
	{
		Handle(signal, &RestoreAndCrash, Once);
	}
	std::thread([worker = Worker] { worker->Run(); }).detach();
}

FTerminal::~FTerminal()
{
	if (termios settings = {}; IsEditing && tcgetattr(STDIN_FILENO, &settings) == 0)
	{
		// Continues output that was stopped with Ctrl+S. Otherwise, the program could not end.
		settings.c_iflag &= ~tcflag_t(IXON);
		tcsetattr(STDIN_FILENO, TCSANOW, &settings);
	}
	Worker->Close();
	Restore();
}

bool FTerminal::IsAvailable()
{
	const char* const type = getenv("TERM");
	return isatty(STDIN_FILENO) && isatty(STDOUT_FILENO) && IsInForeground() && type && *type && strcmp(type, "dumb") != 0;
}

void FTerminal::Print(const FString& heading, const FString& text, EMark mark)
{
	Worker->Print({MakeHarmless(heading), MakeHarmless(text.TrimStartAndEnd()), mark});
}

bool FTerminal::ReadLine(FString& outLine)
{
	return Worker->TakeLine(outLine);
}

bool FTerminal::HasEnded()
{
	return Worker->HasEnded();
}
