#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPGameStateRemoteCallObject.generated.h"

/** What a player may ask of the whole world, and what the server tells each player about it. */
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
