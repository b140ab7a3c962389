#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Online/QPAssistantReplies.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "VarnholtLog.h"

// Chat messages of the player. The player's computer shows them immediately. The server sends them to all others.

namespace
{
	/** Longer messages are cut. */
	constexpr int32 MaxMessageLength = 512;

	const TCHAR* const CommandNotice = TEXT(
		"NOTICE: / commands are not supported.\n\nPlease use the pause menu for actions like unstuck/respawn or similar.\nFor "
		"further help, please refer to the online resources.");

	/** Returns true if the server accepts the message. Players can write any text, but system and assistant messages are fixed texts. */
	bool CanSend(const FChatMessageStruct& message, const AQPPlayerState* player)
	{
		switch (message.MessageType)
		{
		case EQPChatMessageType::CMT_PlayerMessage:
			return !message.MessageString.IsEmpty();
		case EQPChatMessageType::CMT_SystemMessage:
			return message.MessageString.Equals(CommandNotice);
		case EQPChatMessageType::CMT_KivMessage:
			return QPAssistantReplies::CanSay(message.MessageString, player->GetPlayerName());
		}
		return false;
	}
}

void AQPPlayerController::EnterChatMessage(const FString& inMessage)
{
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (inMessage.IsEmpty() || !player || !gameState)
	{
		return;
	}
	const double now = gameState->GetServerWorldTimeSeconds();
	const FChatMessageStruct message(inMessage.Left(MaxMessageLength), player, now);
	bool isHandled = false;
	mOnChatMessageEntered.Broadcast(message, isHandled);
	if (isHandled)
	{
		return;
	}
	SendChatMessage(message);
	if (inMessage.StartsWith(TEXT("/")))
	{
		FChatMessageStruct notice(CommandNotice, player, now);
		notice.MessageType = EQPChatMessageType::CMT_SystemMessage;
		SendChatMessage(notice);
	}
	else
	{
		testAndProcesKivMessages(this, message.MessageString, player, now);
	}
}

void AQPPlayerController::testAndProcesKivMessages(
	AQPPlayerController* controller, const FString& message, AQPPlayerState* sender, double timeStamp)
{
	FChatMessageStruct reply(QPAssistantReplies::Answer(message, sender->GetPlayerName()), sender, timeStamp);
	if (!reply.MessageString.IsEmpty())
	{
		reply.MessageType = EQPChatMessageType::CMT_KivMessage;
		controller->SendChatMessage(reply);
	}
}

void AQPPlayerController::SendChatMessage(const FChatMessageStruct& message)
{
	Client_SendChatMessage_Implementation(message);
	Server_SendChatMessage(message);
}

QP_SERVER_CALL(AQPPlayerController, Server_SendChatMessage).EvenDead().MaxText(MaxMessageLength).PerSecond(2);
void AQPPlayerController::Server_SendChatMessage_Implementation(const FChatMessageStruct& newMessage)
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (!player || !gameState || !gameState->GetChatManager())
	{
		return;
	}
	if (!CanSend(newMessage, player))
	{
		UE_LOG(LogGame, Warning, TEXT("%s sent a chat message that players cannot send."), *player->GetPlayerName());
		return;
	}
	// Sender and time are set by the server.
	FChatMessageStruct message(newMessage.MessageString.Left(MaxMessageLength), player, gameState->GetServerWorldTimeSeconds());
	message.MessageType = newMessage.MessageType;
	gameState->GetChatManager()->Multicast_BroadcastChatMessage(message);
}

void AQPPlayerController::Client_SendChatMessage_Implementation(const FChatMessageStruct& chatMessage)
{
	if (AQPChatManager* const chat = AQPChatManager::Get(GetWorld()))
	{
		chat->AddChatMessageToReceived(chatMessage);
	}
}
