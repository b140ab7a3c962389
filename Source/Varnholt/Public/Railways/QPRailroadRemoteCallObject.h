#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPRailroadRemoteCallObject.generated.h"

class AQPTrain;

/** What players ask of trains that are not theirs. */
UCLASS()
class VARNHOLT_API UQPRailroadRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** A train that has derailed comes back onto its track. */
	UFUNCTION(Server, Reliable)
	void Server_RerailTrain(AQPTrain* train);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPRailroadRemoteCallObject = false;
};
