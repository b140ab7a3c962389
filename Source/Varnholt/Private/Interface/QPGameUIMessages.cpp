#include "Character/QPCharacterPlayer.h"
#include "Components/NamedSlot.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Interface/QPGameUI.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPAudioMessage.h"
#include "Progression/QPAvailabilityDependencies.h"
#include "Progression/QPMessage.h"
#include "Progression/QPProjectAssembly.h"
#include "Progression/QPStorySubsystem.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPLocalSettings.h"
#include "Settings/QPNarrativeSettings.h"
#include "Settings/QPUISettings.h"
#include "VarnholtLog.h"

// Queue of story messages, most important first. The log explains what happened to each message.

void UQPGameUI::AddPendingMessages(const TArray<UQPMessage*>& messages)
{
	const APlayerController* const controller = GetOwningPlayer();
	AQPPlayerState* const player = controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr;
	if (!player)
	{
		UE_LOG(LogNarrative, Warning, TEXT("%s: no valid playerstate exists"), TEXT("UQPGameUI::AddPendingMessages"));
		return;
	}
	bool hasAdded = false;
	UQPMessage* complaint = nullptr;
	for (UQPMessage* const message : messages)
	{
		if (!message)
		{
			UE_LOG(LogNarrative, Warning, TEXT("%s: trying to add invalid message"), TEXT("UQPGameUI::AddPendingMessages"));
		}
		else if (ShouldSuppressMessage(message))
		{
			player->MarkMessageAsPlayed(message);
			NoteMessageHeard(message);
		}
		else
		{
			hasAdded |= AddPendingMessage(*message, complaint);
		}
	}
	if (hasAdded || complaint)
	{
		mPendingInterruptMessage = complaint;
	}
}

static void TellOfQueue(const TCHAR* what, const UQPMessage& message)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("%s: %s %s"), TEXT("UQPGameUI::AddPendingMessages"), what, *message.GetName());
}

static bool IsLessImportant(const FQueuedMessage& queued, const UQPMessage& message)
{
	return queued.Message && queued.Message->mPriority < message.mPriority;
}

const TCHAR* UQPGameUI::FindBlock(const UQPMessage& message) const
{
	// Ignores a message that is already playing or queued, because the server may send the same message twice.
	const bool isPlaying = mActiveAudioMessage && mActiveAudioMessage->GetMessage() == &message;
	const bool isWaiting =
		mMessageQueue.ContainsByPredicate([&message](const FQueuedMessage& queued) { return queued.Message == &message; });
	if (!message.mCanBeRepeated && (isPlaying || isWaiting))
	{
		return TEXT("Message was blocked because it plays or waits already");
	}
	if (message.mBlockedByCooldown && mMessageCooldown > 0.f)
	{
		return TEXT("Message was blocked by cooldown");
	}
	return message.AreLocalConditionsMet(GetWorld()) ? nullptr : TEXT("Message was blocked by local conditions");
}

void UQPGameUI::InterruptFor(const UQPMessage& message, UQPMessage*& out_complaint)
{
	for (int32 index = mMessageQueue.Num() - 1; index >= 0; --index)
	{
		if (IsLessImportant(mMessageQueue[index], message))
		{
			UE_LOG(LogNarrative, VeryVerbose,
				TEXT("%s: Message %s was removed from queue because a higher prio interrupt message entered the queue"),
				TEXT("UQPGameUI::AddPendingMessages"), *GetNameSafe(mMessageQueue[index].Message));
			mMessageQueue.RemoveAt(index);
		}
	}
	if (!mActiveAudioMessage || !(float(mActiveAudioMessage->GetMessagePriority()) < message.mPriority))
	{
		return;
	}
	UE_LOG(LogNarrative, VeryVerbose, TEXT("%s: Message %s interruped currently playing message %s and cleared queue"),
		TEXT("UQPGameUI::AddPendingMessages"), *message.GetName(), *GetNameSafe(mActiveAudioMessage->GetMessage()));
	mActiveAudioMessage->CancelPlayback();
	const AQPStorySubsystem* const story = message.mPlayInterruptMessage ? AQPStorySubsystem::Get(GetWorld()) : nullptr;
	UQPMessage* const answer =
		story ? story->GetPlayableInterruptMessage(GetOwningPlayer()->GetPlayerState<AQPPlayerState>()) : nullptr;
	if (answer)
	{
		UE_LOG(LogNarrative, VeryVerbose, TEXT("%s: Interupt message (%s) was set (mPendingInterruptMessage)"),
			TEXT("UQPGameUI::AddPendingMessages"), *answer->GetName());
		out_complaint = answer;
	}
}

bool UQPGameUI::AddPendingMessage(UQPMessage& message, UQPMessage*& out_complaint)
{
	if (const TCHAR* const block = FindBlock(message))
	{
		TellOfQueue(block, message);
		return false;
	}
	if (message.mCanInterrupt)
	{
		InterruptFor(message, out_complaint);
	}
	if (!message.mCanBeQueued && !message.mCanInterrupt && (mActiveAudioMessage || !mMessageQueue.IsEmpty()))
	{
		TellOfQueue(TEXT("Message was blocked by it cannot being queued"), message);
		return false;
	}
	const int32 limit = UQPNarrativeSettings::Get()->mQueueLimit;
	if (mMessageQueue.Num() >= limit &&
		!mMessageQueue.ContainsByPredicate([&message](const FQueuedMessage& queued) { return IsLessImportant(queued, message); }))
	{
		TellOfQueue(TEXT("Message was blocked by queue being full"), message);
		return false;
	}
	// Inserts the message behind the messages of the same priority.
	int32 place = mMessageQueue.Num();
	while (place > 0 && IsLessImportant(mMessageQueue[place - 1], message))
	{
		--place;
	}
	FQueuedMessage queued;
	queued.Message = &message;
	queued.TriggerDelay = message.mTriggerDelay;
	mMessageQueue.Insert(queued, place);
	TellOfQueue(TEXT("Message was added to queue"), message);
	if (mMessageQueue.Num() > limit)
	{
		UE_LOG(LogNarrative, VeryVerbose,
			TEXT("%s: Message %s was removed from queue because a higher prio message entered the queue"),
			TEXT("UQPGameUI::AddPendingMessages"), *GetNameSafe(mMessageQueue.Last().Message));
		mMessageQueue.Pop();
	}
	return true;
}

bool UQPGameUI::ShouldSuppressMessage(UQPMessage* message) const
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	const AQPProjectAssembly* const assembly = state ? state->GetProjectAssembly() : nullptr;
	const TCHAR* reason = nullptr;
	if (GSuppressAllQPAudioMessages)
	{
		reason = TEXT("by GSuppressAllQPAudioMessages");
	}
	else if (UQPLocalSettings::Get()->mNoNarrativeMessages)
	{
		reason = TEXT("by LocalSetting");
	}
	else if (settings && settings->GetBoolOptionValue(TEXT("QP.DisableNarrativeMessages")))
	{
		reason = TEXT("by DisableNarrativeMessages");
	}
	else if (assembly && assembly->IsPlayingLaunchSequence() && !Cast<UQPGameCompletedDependency>(message->mTrigger))
	{
		reason = TEXT("due to playing Project Assembly Launch Sequence");
	}
	if (reason)
	{
		UE_LOG(LogNarrative, VeryVerbose, TEXT("%s: Message %s was suppressed %s"), TEXT("UQPGameUI::ShouldSuppressMessage"),
			*message->GetName(), reason);
	}
	return reason != nullptr;
}

// Playback

void UQPGameUI::HandlePendingMessages(float deltaSeconds)
{
	mMessageCooldown = FMath::Max(mMessageCooldown - deltaSeconds, 0.f);
	for (FQueuedMessage& queued : mMessageQueue)
	{
		queued.TriggerDelay = FMath::Max(queued.TriggerDelay - deltaSeconds, 0.f);
	}
	if (mActiveAudioMessage || (!mPendingInterruptMessage && (mMessageQueue.IsEmpty() || mMessageQueue[0].TriggerDelay > 0.f)))
	{
		return;
	}
	const AQPCharacterPlayer* const character = GetQPCharacter();
	if (!character || !character->IsAliveAndWell())
	{
		return;
	}
	UQPMessage* message = Exchange(mPendingInterruptMessage, nullptr);
	if (!message)
	{
		message = mMessageQueue[0].Message;
		mMessageQueue.RemoveAt(0);
	}
	Play(message, nullptr, TEXT("UQPGameUI::HandlePendingMessages"));
}

void UQPGameUI::PlayAudioMessage(UQPMessage* message, TSubclassOf<UQPAudioMessage> messageClass)
{
	Play(message, messageClass, TEXT("UQPGameUI::PlayAudioMessage"));
}

void UQPGameUI::Play(UQPMessage* message, TSubclassOf<UQPAudioMessage> type, const TCHAR* caller)
{
	UClass* const widgetClass = type ? type.Get() : UQPUISettings::Get()->mDefaultAudioMessageWidget.LoadSynchronous();
	if (!IsValid(message) || !widgetClass)
	{
		return;
	}
	if (mActiveAudioMessage)
	{
		mActiveAudioMessage->CancelPlayback();
	}
	if (UQPAudioMessage* const widget = CreateWidget<UQPAudioMessage>(GetOwningPlayer(), widgetClass))
	{
		widget->InitMessage(message);
		UE_LOG(LogNarrative, VeryVerbose, TEXT("%s: Message is being played %s"), caller, *message->GetName());
		Internal_PlayAudioMessage(widget);
	}
}

void UQPGameUI::Internal_PlayAudioMessage(UQPAudioMessage* audioMessage)
{
	audioMessage->mOnAudioMessageFinishedPlayback.AddUniqueDynamic(this, &UQPGameUI::AudioMessageFinishedPlayback);
	// Set before the widget is added, because playback may end as soon as the widget is on the screen.
	mActiveAudioMessage = audioMessage;
	mMessageCooldown = UQPNarrativeSettings::Get()->mMessageCooldown;
	UNamedSlot* const place = GetAudioMessageSlot();
	if (place && !place->CanHaveMultipleChildren())
	{
		place->ClearChildren();
	}
	if (!place || !place->AddChild(audioMessage))
	{
		UE_LOG(LogNarrative, Error,
			TEXT("UQPGameUI::Internal_PlayAudioMessage - Could not add audo message \"%s\" to audio message slot. "
				 "Message won't be played and will be stuck."),
			*audioMessage->GetName());
	}
}

void UQPGameUI::AudioMessageFinishedPlayback()
{
	UQPAudioMessage* const finished = Exchange(mActiveAudioMessage, nullptr);
	if (!finished)
	{
		return;
	}
	if (UNamedSlot* const place = GetAudioMessageSlot())
	{
		place->ClearChildren();
	}
	if (finished->GetMessage())
	{
		NoteMessageHeard(finished->GetMessage());
	}
}

void UQPGameUI::NoteMessageHeard(UQPMessage* message)
{
	mPlayedMessages.Add(message, GetWorld()->GetTimeSeconds());
	if (AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		story->OnLocalPlayerMessageFinished(message);
	}
	mOnMessageFinishedDelegate.Broadcast(message);
}
