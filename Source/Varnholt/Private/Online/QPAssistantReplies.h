#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

/**
 * Replies of K.I.V., the ship's assistant, in the chat.
 *
 * After a player has greeted the assistant, it also answers the next line. This state is stored once per process, not per player.
 */
namespace QPAssistantReplies
{
	/** Returns an empty string if the line is not for the assistant. */
	FString Answer(const FString& line, const FString& playerName);

	/** Returns true if the assistant could have written this text to the player. */
	bool CanSay(const FString& text, const FString& playerName);

	const TArray<const TCHAR*>& GetPuns();
}
