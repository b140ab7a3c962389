#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPGameStateRemoteCallObject.generated.h"

/** Sends requests of a player that concern the whole world, and notifications from the server to each player. */
UCLASS()
class VARNHOLT_API UQPGameStateRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_SetCreativeModeEnabled();
	UFUNCTION(Client, Reliable)
	void Client_SendAutoSaveTimeNotification(float timeLeft);
	UFUNCTION(Client, Reliable)
	void Client_SendAutoSaveFinishedNotification();
	UFUNCTION(Client, Reliable)
	void Client_SendRestartTimeNotification(float timeLeft);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPGameStateRemoteCallObject = false;
};
