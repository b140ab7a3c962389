#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPRailroadRemoteCallObject.generated.h"

class AQPTrain;

/** Sends a player's requests for trains to the server. Trains cannot send them, because a player's connection does not own the trains. */
UCLASS()
class VARNHOLT_API UQPRailroadRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_RerailTrain(AQPTrain* train);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPRailroadRemoteCallObject = false;
};
