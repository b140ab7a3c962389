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

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPRailroadRemoteCallObject = false;
};
