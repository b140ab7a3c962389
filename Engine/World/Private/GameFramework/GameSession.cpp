#include "GameFramework/GameSession.h"

#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "Kismet/GameplayStatics.h"

void AGameSession::InitOptions(const FString& options)
{
	MaxPlayers = UGameplayStatics::GetIntOption(options, TEXT("MaxPlayers"), MaxPlayers);
}

FString AGameSession::ApproveLogin(const FString&)
{
	return AtCapacity() ? TEXT("Server full.") : TEXT("");
}

bool AGameSession::AtCapacity()
{
	return MaxPlayers > 0 && GetWorld()->GetAuthGameMode()->GetNumPlayers() >= MaxPlayers;
}

void AGameSession::RegisterPlayer(APlayerController* newPlayer, const FUniqueNetIdRepl& uniqueId, bool wasFromInvite)
{
	newPlayer->PlayerState->SetPlayerId(++LastPlayerId);
	newPlayer->PlayerState->SetUniqueId(uniqueId);
	newPlayer->PlayerState->RegisterPlayerWithSession(wasFromInvite);
}

bool AGameSession::KickPlayer(APlayerController* player, const FText& reason)
{
	UNetConnection* const connection = player ? Cast<UNetConnection>(player->Player.Get()) : nullptr;
	if (!connection)
	{
		return false;
	}
	player->ClientWasKicked(reason);
	connection->Close(ENetCloseResult::Kicked, reason.ToString());
	return true;
}

void AGameSession::ReturnToMainMenuHost()
{
	const FText reason = FText::FromString(TEXT("The host has left the game."));
	APlayerController* host = nullptr;
	for (auto player = GetWorld()->GetPlayerControllerIterator(); player; ++player)
	{
		if ((*player)->IsLocalController())
		{
			host = player->Get();
		}
		else
		{
			(*player)->ClientReturnToMainMenuWithTextReason(reason);
		}
	}
	if (host)
	{
		host->ClientReturnToMainMenuWithTextReason(FText());
	}
}
