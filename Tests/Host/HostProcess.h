#pragma once

#include <filesystem>
#include <string>
#include <vector>

/** Runs the real host program and reads its log. The program is killed at the end of the scope if it is still running. */
class FHostProcess
{
public:
	enum class EStreams
	{
		Pipes,
		/** Standard input is closed, as by some service managers. */
		NoInput,
		/** A wide terminal, as for somebody who plays. */
		Terminal
	};

	/** @param arguments   Command line without the program. */
	explicit FHostProcess(const std::vector<std::string>& arguments, EStreams streams = EStreams::Pipes);
	~FHostProcess();
	FHostProcess(const FHostProcess&) = delete;

	/**
	 * Waits until the log contains this text and the rest of its line. Returns false if the program ends first, or if five minutes pass.
	 */
	bool WaitFor(const std::string& text) { return WaitFor(text, 0); }
	/** Enters a console line. */
	void Say(const std::string& line) { Type(line + "\n"); }
	/** Enters text without a line break. */
	void Type(const std::string& text);
	/** Enters a console line, and waits for this text in the log after it. */
	bool Ask(const std::string& line, const std::string& answer);
	/** Repeats a console line until the log contains the answer, because the result may take a while. */
	bool AskUntil(const std::string& line, const std::string& answer);
	/** Reads the program's output for this time. A program whose output is not read stops when its buffer is full. */
	void Listen(int milliseconds);
	void Signal(int signal) const;
	/** Changes the number of columns of the terminal. */
	void Resize(unsigned short columns) const;
	/** Returns true if the terminal shows typed characters and passes them on in lines, as usual. */
	bool HasUsualTerminal() const;
	/** Memory that the program uses, in megabytes. */
	double GetMemory() const;
	/** CPU time of the program's game thread, in seconds. Unlike a clock, it does not include the work of other programs. */
	double GetWork() const;
	/** Waits for the end of the program. Returns its exit code, or -1 if it did not exit normally. */
	int Wait();
	/** Output of the program until now. */
	const std::string& GetLog() const { return Log; }

private:
	/** Ignores the log before `start`. */
	bool WaitFor(const std::string& text, size_t start);
	/** Returns false at the end of the log. */
	bool ReadMore();

	int Process = -1;
	int Input = -1;
	int Output = -1;
	std::string Log;
};

/** Gives programs that are started meanwhile their own settings and saves, as if they ran on a computer with this name. */
class FSettingsFolder
{
public:
	/** @param isKept   True keeps the folder after the test, to look at it. */
	explicit FSettingsFolder(const std::string& machine = "Host", bool isKept = false);
	~FSettingsFolder();
	FSettingsFolder(const FSettingsFolder&) = delete;

	const std::filesystem::path Path;

private:
	const bool IsKept;
	std::string Before;
};

/**
 * ASAN_OPTIONS for programs whose memory a test measures. Limits the freed memory and stack frames that AddressSanitizer keeps, which would
 * otherwise be most of their memory.
 */
inline constexpr char KeepLittleFreedMemory[] =
	"quarantine_size_mb=1:thread_local_quarantine_size_kb=16:detect_stack_use_after_return=0";

/** Sends a single datagram to a port of this computer. */
void SendDatagram(int port, const std::string& text);

/** Returns a UDP port that is not in use. */
int FindFreePort();
