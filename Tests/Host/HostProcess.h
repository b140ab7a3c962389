#pragma once

#include <filesystem>
#include <string>
#include <vector>

/** The real host program with its log at hand. Killed at the end of the scope if it has not ended by then. */
class FHostProcess
{
public:
	/**
	 * @param arguments   as on the command line, without the program
	 * @param hasInput    false closes standard input, as some service managers do
	 */
	explicit FHostProcess(const std::vector<std::string>& arguments, bool hasInput = true);
	~FHostProcess();
	FHostProcess(const FHostProcess&) = delete;

	/**
	 * Waits until the log says so, to the end of the line. False if the program ends before, or five minutes pass: others may want the
	 * machine.
	 */
	bool WaitFor(const std::string& text) { return WaitFor(text, 0); }
	/** A console line. */
	void Say(const std::string& line);
	/** A console line, and what the log has to say after it. */
	bool Ask(const std::string& line, const std::string& answer);
	/** Asks again and again: what the answer tells of may still be under way. */
	bool AskUntil(const std::string& line, const std::string& answer);
	/** Takes what it says in that time. Whoever is not listened to for long says nothing more, and stands still. */
	void Listen(int milliseconds);
	void Signal(int signal) const;
	/** The megabytes that it has in memory. */
	double GetMemory() const;
	/** For how many seconds its game has worked so far. Unlike a clock, this does not count what others do on the machine. */
	double GetWork() const;
	/** Waits for the end. The exit code, or -1 if it was no orderly one. */
	int Wait();
	/** What the program has said so far. */
	const std::string& GetLog() const { return Log; }

private:
	/** Not before that place in the log. */
	bool WaitFor(const std::string& text, size_t start);
	/** False at the end of the log. */
	bool ReadMore();

	int Process = -1;
	int Input = -1;
	int Output = -1;
	std::string Log;
};

/** Of the programs that are started meanwhile: for their settings and saves, as if they ran on a machine of that name. */
class FSettingsFolder
{
public:
	/** @param isKept   for whoever wants to look at it afterwards */
	explicit FSettingsFolder(const std::string& machine = "Host", bool isKept = false);
	~FSettingsFolder();
	FSettingsFolder(const FSettingsFolder&) = delete;

	const std::filesystem::path Path;

private:
	const bool IsKept;
	std::string Before;
};

/** One datagram to this machine, from nobody. */
void SendDatagram(int port, const std::string& text);

/** A UDP port that nobody uses at the moment. */
int FindFreePort();
