#include "Framework/QPGameStateRemoteCallObject.h"

#include "Framework/QPGameState.h"
#include "GameFramework/PlayerState.h"
#include "Logging/LogMacros.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

DEFINE_LOG_CATEGORY_STATIC(LogPlayers, Log, All);

void UQPGameStateRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPGameStateRemoteCallObject, mForceNetField_UQPGameStateRemoteCallObject, COND_InitialOnly);
}

// Creative mode is one of the game rules, which players may change even while they are dead.
QP_SERVER_CALL(UQPGameStateRemoteCallObject, Server_SetCreativeModeEnabled).EvenDead();
void UQPGameStateRemoteCallObject::Server_SetCreativeModeEnabled_Implementation()
{
	AQPGameState* const gameState = AQPGameState::Find(this);
	if (gameState && !gameState->IsCreativeModeEnabled())
	{
		UE_LOG(LogPlayers, Display, TEXT("\"%s\" changes the rules of the world, which permanently becomes a creative world"),
			*GetOwnerPlayerController()->PlayerState->GetPlayerName());
		gameState->SetCreativeModeEnabled();
	}
}

void UQPGameStateRemoteCallObject::Client_SendAutoSaveTimeNotification_Implementation(float timeLeft)
{
	if (AQPGameState* const gameState = AQPGameState::Find(this))
	{
		gameState->mOnAutoSaveTimeNotification.Broadcast(timeLeft);
	}
}

void UQPGameStateRemoteCallObject::Client_SendAutoSaveFinishedNotification_Implementation()
{
	if (AQPGameState* const gameState = AQPGameState::Find(this))
	{
		gameState->mOnAutoSaveFinished.Broadcast();
	}
}

void UQPGameStateRemoteCallObject::Client_SendRestartTimeNotification_Implementation(float timeLeft)
{
	if (AQPGameState* const gameState = AQPGameState::Find(this))
	{
		gameState->mOnRestartTimeNotification.Broadcast(timeLeft);
	}
}
