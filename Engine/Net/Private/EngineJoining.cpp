#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"
#include "Net/EncryptionKeyResponse.h"
#include "ServerLine.h"

// Encryption. Games that use keys override these functions.

void UGameInstance::ReceivedNetworkEncryptionToken(const FString&, const FOnEncryptionKeyResponse& delegate)
{
	delegate.ExecuteIfBound({.ErrorMsg = TEXT("This game does not support encrypted connections")});
}

void UGameInstance::ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate)
{
	delegate.ExecuteIfBound({.ErrorMsg = TEXT("This game does not support encrypted connections")});
}

EEncryptionFailureAction UGameInstance::ReceivedNetworkEncryptionFailure(UNetConnection*)
{
	return EEncryptionFailureAction::Default;
}

void UPendingNetGame::ReceiveKey(const FEncryptionKeyResponse& response)
{
	static_cast<FServerLine&>(NetDriver->ServerConnection->GetLine()).OnKey(response);
}

// Joining a server: the client connects, loads the map that the server names, and reports that it is ready.

/** Seconds without any answer after which the server counts as unreachable. */
static constexpr double LongestSilence = 30;

bool UEngine::StartJoining(FWorldContext& context, const FURL& url, FString& error)
{
	if (!url.Valid)
	{
		error = FString::Printf(TEXT("%s has an invalid port. Use a number from 1 to 65535"), *url.GetHostPortString());
		return false;
	}
	if (context.OwningGameInstance)
	{
		context.OwningGameInstance->OnNotifyPreClientTravel().Broadcast(url.Map);
	}
	UPendingNetGame* const pending = NewObject<UPendingNetGame>();
	pending->URL = url;
	pending->NetDriver = NewObject<UNetDriver>();
	const UGameInstance* const game = context.OwningGameInstance;
	if (const ULocalPlayer* const player = game ? game->GetFirstGamePlayer() : nullptr)
	{
		player->AddLoginOptions(pending->URL);
		pending->NetDriver->PlayerId = player->GetPreferredUniqueNetId();
	}
	if (!pending->NetDriver->InitConnect(pending->URL, error))
	{
		return false;
	}
	UE_LOG(LogNet, Display, TEXT("Joining %s"), *url.GetHostPortString());
	context.PendingNetGame = pending;
	return true;
}

void UEngine::StopJoining(FWorldContext& context)
{
	if (const UPendingNetGame* const pending = context.PendingNetGame)
	{
		context.PendingNetGame = nullptr;
		pending->NetDriver->Shutdown();
	}
}

void UEngine::TickJoining(FWorldContext& context, float deltaSeconds)
{
	UPendingNetGame* const pending = context.PendingNetGame;
	if (!pending)
	{
		return;
	}
	UNetDriver* const driver = pending->NetDriver;
	driver->TickDispatch(deltaSeconds);
	const UNetConnection* const connection = driver->ServerConnection;
	const bool isUnanswered = !connection && driver->GetTime() > LongestSilence;
	if (isUnanswered)
	{
		BroadcastNetworkFailure(context.World(), driver, ENetworkFailure::PendingConnectionFailure,
			FString::Printf(TEXT("%s does not answer"), *pending->URL.GetHostPortString()));
	}
	if (isUnanswered || (connection && connection->IsClosed()))
	{
		if (connection && static_cast<const FServerLine&>(connection->GetLine()).ShallComeAgain())
		{
			context.TravelURL = pending->URL.ToString();
			context.TravelType = TRAVEL_Absolute;
		}
		StopJoining(context);
		return;
	}
	FServerLine* const line = connection ? static_cast<FServerLine*>(&connection->GetLine()) : nullptr;
	if (line && line->TakeQuestionForKey())
	{
		context.OwningGameInstance->ReceivedNetworkEncryptionAck(
			FOnEncryptionKeyResponse::CreateUObject(pending, &UPendingNetGame::ReceiveKey));
	}
	driver->TickFlush(deltaSeconds);
	if (!line || line->GetMapName().IsEmpty())
	{
		return;
	}
	context.PendingNetGame = nullptr;
	FURL url = pending->URL;
	url.Map = line->GetMapName();
	if (LoadMap(context, url, pending, pending->ConnectionError))
	{
		context.LastRemoteURL = url;
		line->Join();
	}
	else
	{
		driver->Shutdown();
		BroadcastTravelFailure(context.World(), ETravelFailure::LoadMapFailure, pending->ConnectionError);
	}
}
