#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPStorySubsystemRemoteCallObject.generated.h"

class AQPPlayerController;
class UQPMessage;

/** Sends story messages to a player, and reports back to the server when the player has heard them. */
UCLASS()
class VARNHOLT_API UQPStorySubsystemRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Client, Reliable)
	void Client_ForwardMessagesToGameUI(const TArray<UQPMessage*>& messages);
	/** The server ignores playerController and uses the calling player. */
	UFUNCTION(Server, Reliable)
	void Server_MessageFinishedForPlayer(AQPPlayerController* playerController, UQPMessage* message);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPStorySubsystemRemoteCallObject = false;
};
