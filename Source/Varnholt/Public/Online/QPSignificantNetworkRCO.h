#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPSignificantNetworkRCO.generated.h"

class AQPBuildable;

/**
 * Lets the server have what players touch of buildings near them, such as ladders and door sensors. Buildings send these calls when
 * they gain and lose significance at the player's machine.
 */
UCLASS()
class VARNHOLT_API UQPSignificantNetworkRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** The building gained or lost significance here. */
	static void SetDecorationsNear(AQPBuildable* buildable, bool isNear);

	/** Only for the player whose object this is. */
	UFUNCTION(Server, Reliable)
	void Server_RequestDecoratorSignificantComponents(AQPBuildable* buildable, AQPPlayerController* controller);
	UFUNCTION(Server, Reliable)
	void Server_RemoveDecoratorSignificantComponents(AQPBuildable* buildable, AQPPlayerController* controller);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignificantNetworkRemoteCallObject = false;
};
