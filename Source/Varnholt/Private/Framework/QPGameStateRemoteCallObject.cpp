#include "Framework/QPGameStateRemoteCallObject.h"

#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"

void UQPGameStateRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPGameStateRemoteCallObject, mForceNetField_UQPGameStateRemoteCallObject, COND_InitialOnly);
}

QP_SERVER_CALL(UQPGameStateRemoteCallObject, Server_SetCreativeModeEnabled);
void UQPGameStateRemoteCallObject::Server_SetCreativeModeEnabled_Implementation()
{
	if (AQPGameState* const gameState = AQPGameState::Find(this))
	{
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
