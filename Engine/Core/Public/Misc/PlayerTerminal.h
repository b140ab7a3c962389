#pragma once

#include "Containers/String.h"

/**
 * Text terminal in which a player plays the game. The host program creates the terminal. The game prints in it what the player can see in
 * the world.
 *
 * Log lines with the verbosity Display, or with a more important one, are also shown in the terminal. So are lines that the player has
 * requested, for example with the console command "Log LogNet Verbose".
 */
class ENGINE_API IPlayerTerminal
{
public:
	/** Returns null if no player is at a terminal. Texts for the player are then only logged. */
	static IPlayerTerminal* Get();

	/** Prints a paragraph. `heading` is a short word. If it is empty, the text continues the previous paragraph. Any thread. */
	virtual void Show(const FString& heading, const FString& text) = 0;

protected:
	/** Registers the terminal, which Get then returns. Only one terminal may exist at a time. */
	IPlayerTerminal();
	virtual ~IPlayerTerminal();
};

/** Hides log lines of the current thread from the player's terminal. Used when the game shows the same information there. */
class ENGINE_API FScopedLogOnly
{
public:
	FScopedLogOnly();
	~FScopedLogOnly();
	FScopedLogOnly(const FScopedLogOnly&) = delete;

	/** Returns true if an FScopedLogOnly exists on the current thread. */
	static bool IsActive();
};
