// Selection, order and receivers of story messages

#include "Algo/StableSort.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPMessage.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPStorySubsystemRemoteCallObject.h"
#include "Progression/QPUnlock.h"
#include "Progression/QPUnlockSubsystem.h"
#include "VarnholtLog.h"

/** Sorts messages by priority. The order is random among messages with equal priority, and among all repeatable messages. */
static TArray<UQPMessage*> SortForPlaying(TArray<UQPMessage*> messages)
{
	const auto shuffle = [](TArray<UQPMessage*>& list)
	{
		for (int32 index = list.Num() - 1; index > 0; --index)
		{
			list.Swap(index, FMath::RandRange(0, index));
		}
	};
	messages.RemoveAll(
		[](const UQPMessage* message)
		{
			UE_CLOG(!message, LogNarrative, Error, TEXT("Trying to play invalid message!"));
			return !message;
		});
	shuffle(messages);
	messages.StableSort([](const UQPMessage& a, const UQPMessage& b) { return a.mPriority > b.mPriority; });
	TArray<UQPMessage*> repeatable =
		messages.FilterByPredicate([](const UQPMessage* message) { return message->mCanBeRepeated; });
	shuffle(repeatable);
	for (UQPMessage*& message : messages)
	{
		message = message->mCanBeRepeated ? repeatable.Pop() : message;
	}
	return messages;
}

/** Returns true if a player's UI may drop the message instead of playing it later. */
static bool CanBeDropped(const UQPMessage& message)
{
	return message.mBlockedByCooldown || (!message.mCanBeQueued && !message.mCanInterrupt);
}

void AQPStorySubsystem::TryPlayMessages(const TArray<UQPMessage*>& messages, AQPPlayerState* instigator)
{
	if (messages.IsEmpty())
	{
		return;
	}
	const TArray<UQPMessage*> sorted = SortForPlaying(messages);
	UE_LOG(LogNarrative, VeryVerbose,
		TEXT("AQPStorySubsystem::TryPlayMessages trying to play messages with instigating player state: %s"),
		*GetFullNameSafe(instigator));
	UE_LOG(LogNarrative, VeryVerbose, TEXT("=============================="));
	for (const UQPMessage* const message : sorted)
	{
		UE_LOG(LogNarrative, VeryVerbose, TEXT("- %s"), *message->GetName());
	}
	UE_LOG(LogNarrative, VeryVerbose, TEXT("=============================="));
	TMap<AQPPlayerController*, TArray<UQPMessage*>> lists;
	for (UQPMessage* const message : sorted)
	{
		if (!message->AreConditionsMet(GetWorld()))
		{
			UE_LOG(LogNarrative, VeryVerbose, TEXT("Trying to play message (%s) but not all conditions were met."),
				*message->GetName());
			continue;
		}
		TArray<AQPPlayerController*> receivers;
		if (!FindReceivers(*message, instigator, receivers))
		{
			continue;
		}
		for (AQPPlayerController* const receiver : receivers)
		{
			lists.FindOrAdd(receiver).AddUnique(message);
		}
		mAllPlayedMessages.AddUnique(message);
		AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
		for (UQPUnlock* const unlock : message->mUnlocks)
		{
			if (unlock && unlocks)
			{
				unlock->Apply(unlocks);
			}
		}
	}
	for (const auto& [receiver, list] : lists)
	{
		AQPPlayerState* const state = receiver->GetPlayerState<AQPPlayerState>();
		for (UQPMessage* const message : list)
		{
			const auto isSame = [state, message](const FUnheardMessage& unheard)
			{ return unheard.Player == state && unheard.Message == message; };
			if (GSuppressAllQPAudioMessages)
			{
				// A suppressed message counts as heard for all receivers, local and remote.
				state->MarkMessageAsPlayed(message);
				NoteMessageHeard(receiver, message);
			}
			else if (!message->mCanBeRepeated && !CanBeDropped(*message) && !mUnheardMessages.ContainsByPredicate(isSame))
			{
				mUnheardMessages.Add({state, message});
			}
		}
		if (!GSuppressAllQPAudioMessages)
		{
			Send(*receiver, list);
		}
	}
}

void AQPStorySubsystem::Send(const AQPPlayerController& player, const TArray<UQPMessage*>& messages)
{
	if (auto* const calls = player.GetRemoteCallObjectOfClass<UQPStorySubsystemRemoteCallObject>())
	{
		calls->Client_ForwardMessagesToGameUI(messages);
	}
}

void AQPStorySubsystem::NoteMessageHeard(AQPPlayerController* player, UQPMessage* message)
{
	const AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>();
	mUnheardMessages.RemoveAll(
		[&](const FUnheardMessage& unheard) { return unheard.Player == state && unheard.Message == message; });
	mOnMessageFinishedForPlayerDelegate.Broadcast(player, message);
}

void AQPStorySubsystem::TellAgain(const AQPPlayerController& player)
{
	bool isKnown = false;
	mToldAgain.Add(&player, &isKnown);
	const AQPPlayerState* const state = player.GetPlayerState<AQPPlayerState>();
	if (isKnown || !state)
	{
		return;
	}
	TArray<UQPMessage*> messages;
	for (const FUnheardMessage& unheard : mUnheardMessages)
	{
		if (unheard.Player == state && unheard.Message && !state->HasMessageBeenPlayed(unheard.Message))
		{
			messages.Add(unheard.Message);
		}
	}
	if (!messages.IsEmpty())
	{
		Send(player, messages);
	}
}

bool AQPStorySubsystem::FindReceivers(
	const UQPMessage& message, const AQPPlayerState* instigator, TArray<AQPPlayerController*>& out_receivers) const
{
	const APlayerController* const author = IsValid(instigator) ? Cast<APlayerController>(instigator->GetOwner()) : nullptr;
	if (message.mMessageSharing == EMessageSharing::EMS_NeverShare && !IsValid(instigator))
	{
		UE_LOG(LogNarrative, Error,
			TEXT("Message (%s) is marked as \"Never Share\" but no valid instigator was supplied when trying to play the "
				 "message."),
			*message.GetName());
		return false;
	}
	const bool isLocal = message.mMessageSharing == EMessageSharing::EMS_ShareOnProximity;
	UE_CLOG(isLocal && !IsValid(instigator), LogNarrative, VeryVerbose,
		TEXT("Message (%s) is marked as \"Share on Proximity\" but no valid instigator was supplied when trying to play the "
			 "message. All players will receive this message instead."),
		*message.GetName());
	const auto hears = [&](const AQPPlayerController& player)
	{
		if (&player == author || message.mMessageSharing == EMessageSharing::EMS_AlwaysShare || (isLocal && !author))
		{
			return true;
		}
		const APawn* const here = player.GetPawn();
		const APawn* const there = author ? author->GetPawn() : nullptr;
		return isLocal && here && there &&
			   FVector::Dist(here->GetActorLocation(), there->GetActorLocation()) < message.GetSharingDistance();
	};
	for (AQPPlayerController* const player : TActorRange<AQPPlayerController>(GetWorld()))
	{
		AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>();
		if (!state || !hears(*player))
		{
			continue;
		}
		if (state->HasMessageBeenPlayed(&message))
		{
			UE_LOG(LogNarrative, VeryVerbose, TEXT("Trying to play message (%s) for playerstate (%s) but it was already played"),
				*message.GetName(), *state->GetName());
		}
		else if (!message.ArePlayerSpecificConditionssMet(state))
		{
			UE_LOG(LogNarrative, VeryVerbose,
				TEXT("Trying to play message (%s) for playerstate (%s) but not all player specific conditions were met"),
				*message.GetName(), *state->GetName());
		}
		else
		{
			out_receivers.Add(player);
		}
	}
	return true;
}
