#include "Online/QPChatManager.h"

#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"

FChatMessageStruct::FChatMessageStruct(const FString& messageString, AQPPlayerState* sender, double serverTimeStamp)
	: MessageString(messageString)
	, ServerTimeStamp(serverTimeStamp)
	, Sender(sender)
	, CachedColor(sender->GetSlotData().NametagColor)
{
	if (!sender->GetPlayerName().IsEmpty())
	{
		CachedPlayerName = sender->GetPlayerName();
	}
}

AQPChatManager* AQPChatManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetChatManager() : nullptr;
}

AQPChatManager* AQPChatManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetChatManager() : nullptr;
}

void AQPChatManager::Multicast_BroadcastChatMessage_Implementation(const FChatMessageStruct& newMessage)
{
	const AQPPlayerController* const sender = newMessage.Sender ? newMessage.Sender->GetOwningController() : nullptr;
	if (!sender || !sender->IsLocalController())
	{
		AddChatMessageToReceived(newMessage);
	}
}

FChatMessageStruct AQPChatManager::MakeNotice(const FString& message) const
{
	FChatMessageStruct notice;
	notice.MessageString = message;
	notice.MessageType = EQPChatMessageType::CMT_SystemMessage;
	notice.ServerTimeStamp = GetWorld()->GetGameState()->GetServerWorldTimeSeconds();
	return notice;
}

void AQPChatManager::TellPlayer(AController* player, const FString& message)
{
	AQPPlayerController* const reader = Cast<AQPPlayerController>(player);
	if (const AQPChatManager* const chat = reader ? Get(reader->GetWorld()) : nullptr)
	{
		reader->Client_SendChatMessage(chat->MakeNotice(message));
	}
}

void AQPChatManager::TellNewPlayer(AQPPlayerController* player, const FString& message)
{
	const auto tell = [player, message]
	{
		const bool canRead = !player->IsRespawning() && Get(player->GetWorld());
		canRead ? TellPlayer(player, message) : TellNewPlayer(player, message);
	};
	player->GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(player, tell));
}

void AQPChatManager::AddChatMessageToReceived(const FChatMessageStruct& newMessage)
{
	if (!GetWorld() || GetWorld()->bIsTearingDown)
	{
		return;
	}
	while (mReceivedMessages.Num() >= FMath::Max(mMaxNumMessagesInHistory, 1))
	{
		mReceivedMessages.RemoveAt(0);
	}
	int32 place = mReceivedMessages.FindLastByPredicate(
		[&](const FChatMessageStruct& message) { return message.ServerTimeStamp <= newMessage.ServerTimeStamp; });
	// Sorts messages by time. But a message older than all others is added at the end, where players notice it.
	place = place == INDEX_NONE ? mReceivedMessages.Num() : place + 1;
	mReceivedMessages.Insert(newMessage, place);
	mReceivedMessages[place].LocalTime = GetWorld()->GetTimeSeconds();
	OnChatMessageAdded.Broadcast();
}

FString AQPChatManager::GetChatMessageName(const FChatMessageStruct& message)
{
	switch (message.MessageType)
	{
	case EQPChatMessageType::CMT_SystemMessage:
		return TEXT("SYSTEM");
	case EQPChatMessageType::CMT_KivMessage:
		return TEXT("K.I.V.");
	default:
		return message.Sender ? message.Sender->GetPlayerName() : message.CachedPlayerName;
	}
}

FLinearColor AQPChatManager::GetChatMessageColor(const FChatMessageStruct& message)
{
	return message.Sender ? message.Sender->GetSlotData().NametagColor : message.CachedColor;
}
