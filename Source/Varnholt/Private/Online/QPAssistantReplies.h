#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

/**
 * What K.I.V., the ship's assistant, says in the chat.
 *
 * Somebody greets it, and it answers their next line. It remembers that for this whole machine, whoever plays here.
 */
namespace QPAssistantReplies
{
	/** Empty when the line is none of its business. */
	FString Answer(const FString& line, const FString& playerName);

	/** Whether it may have said so to that player. */
	bool CanSay(const FString& text, const FString& playerName);

	const TArray<const TCHAR*>& GetPuns();
}
