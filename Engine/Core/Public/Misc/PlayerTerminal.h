#pragma once

#include "Containers/String.h"

/**
 * The terminal in which somebody plays. The host program provides it, and a game shows there what its player sees.
 *
 * Log lines with the verbosity Display, and more important ones, appear there as well.
 */
class ENGINE_API IPlayerTerminal
{
public:
	/** Null if nobody plays in a terminal. Everything is only logged then. */
	static IPlayerTerminal* Get();

	/** Prints a paragraph. Can be called on any thread. The heading is a short word, or empty to continue the paragraph above. */
	virtual void Show(const FString& heading, const FString& text) = 0;

protected:
	/** Only one object may exist at a time. */
	IPlayerTerminal();
	virtual ~IPlayerTerminal();
};

/** While this object lives, log lines of its thread do not appear in the player's terminal, because they would repeat what a game shows there. */
class ENGINE_API FScopedLogOnly
{
public:
	FScopedLogOnly();
	~FScopedLogOnly();
	FScopedLogOnly(const FScopedLogOnly&) = delete;

	/** Returns true if such an object exists on this thread. */
	static bool IsActive();
};
