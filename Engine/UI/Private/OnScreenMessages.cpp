#include "Engine/Engine.h"
#include "HAL/CriticalSection.h"
#include "Misc/CoreGlobals.h"
#include "Misc/ScopeLock.h"

// Short messages for the local player. Any thread may add messages, for example the thread that writes a saved game.

namespace
{
	struct FOnScreenMessage
	{
		FString Text;
		int32 Key;
		/** Number of seconds for which the message is still shown. Negative if it is shown for only one frame. */
		float TimeLeft;
		uint64 Frame;
	};

	constexpr int32 MostMessages = 128;
	FCriticalSection MessagesLock;
	TArray<FOnScreenMessage> Messages;
}

void UEngine::AddOnScreenDebugMessage(
	int32 key, float timeToDisplay, FColor, const FString& message, bool newerOnTop, const FVector2D&)
{
	const FOnScreenMessage added{message, key, timeToDisplay, GFrameCounter};
	const FScopeLock lock(&MessagesLock);
	FOnScreenMessage* const known =
		key == INDEX_NONE ? nullptr : Messages.FindByPredicate([key](const auto& each) { return each.Key == key; });
	if (known)
	{
		*known = added;
		return;
	}
	if (Messages.Num() == MostMessages)
	{
		Messages.RemoveAt(newerOnTop ? MostMessages - 1 : 0);
	}
	Messages.Insert(added, newerOnTop ? 0 : Messages.Num());
}

void UEngine::ClearOnScreenDebugMessages()
{
	const FScopeLock lock(&MessagesLock);
	Messages.Empty();
}

TArray<FString> UEngine::GetOnScreenDebugMessages() const
{
	const FScopeLock lock(&MessagesLock);
	TArray<FString> texts;
	for (const FOnScreenMessage& message : Messages)
	{
		texts.Add(message.Text);
	}
	return texts;
}

void UEngine::TickOnScreenDebugMessages(float deltaSeconds)
{
	const FScopeLock lock(&MessagesLock);
	Messages.RemoveAll(
		[deltaSeconds](FOnScreenMessage& message)
		{
			if (message.TimeLeft < 0.f)
			{
				return message.Frame != GFrameCounter;
			}
			message.TimeLeft -= deltaSeconds;
			return message.TimeLeft <= 0.f;
		});
}
