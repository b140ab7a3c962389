#include "InteractingPlayers.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/NetConnection.h"
#include "GameFramework/PlayerController.h"

bool IsPlayerAmong(const UNetConnection& connection, const TArray<TObjectPtr<AQPCharacterPlayer>>& players)
{
	const APlayerController* const controller = connection.PlayerController;
	const AQPCharacterPlayer* const player = controller ? AQPCharacterPlayer::FindBody(controller->GetPawn()) : nullptr;
	return player && players.Contains(player);
}
