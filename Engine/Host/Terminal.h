#pragma once

#include "Containers/String.h"

#include <memory>

/**
 * A terminal in which a player types and reads at the same time. New text appears above the line that is being typed.
 *
 * A thread of its own reads and writes, so that a slow or stopped terminal does not delay the game.
 */
class FTerminal
{
public:
	enum class EMark : uint8
	{
		None,
		Warning,
		Error
	};

	FTerminal();
	/** Prints the pending text, and restores the settings that the terminal had before. */
	~FTerminal();
	FTerminal(const FTerminal&) = delete;

	/** Returns true if standard input and standard output are a terminal that can move its cursor. */
	static bool IsAvailable();

	/** Prints a paragraph with its heading. Can be called on any thread, and never waits. Control characters are removed. */
	void Print(const FString& heading, const FString& text, EMark mark = EMark::None);
	/** Returns the next entered line, if there is one. Never waits. Ctrl+D returns "quit". */
	bool ReadLine(FString& outLine);
	/** Returns true if there will be no more lines, because the player has typed Ctrl+D or closed the terminal. */
	bool HasEnded();

private:
	class FWorker;
	/** Shared with the terminal's thread, which may still be running when this object is destroyed. */
	std::shared_ptr<FWorker> Worker;
};
