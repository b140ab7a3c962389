#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPStorySubsystemRemoteCallObject.generated.h"

class AQPPlayerController;
class UQPMessage;

/** Carries messages of the story to a player, and back that they were heard. */
UCLASS()
class VARNHOLT_API UQPStorySubsystemRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Client, Reliable)
	void Client_ForwardMessagesToGameUI(const TArray<UQPMessage*>& messages);
	/** It is always the caller who has heard it. */
	UFUNCTION(Server, Reliable)
	void Server_MessageFinishedForPlayer(AQPPlayerController* playerController, UQPMessage* message);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPStorySubsystemRemoteCallObject = false;
};
