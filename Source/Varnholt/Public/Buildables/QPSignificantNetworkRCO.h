#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPSignificantNetworkRCO.generated.h"

class AQPBuildable;

/**
 * Some parts of buildings, such as ladders and door sensors, exist only near players. This class asks the server to create or remove them,
 * too. Buildings call it when they become significant for the local player, and when they no longer are.
 */
UCLASS()
class VARNHOLT_API UQPSignificantNetworkRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** Called when the building becomes significant for the local player (isNear), or no longer is. */
	static void SetDecorationsNear(AQPBuildable* buildable, bool isNear);

	/** The server ignores calls with the controller of another player. */
	UFUNCTION(Server, Reliable)
	void Server_RequestDecoratorSignificantComponents(AQPBuildable* buildable, AQPPlayerController* controller);
	UFUNCTION(Server, Reliable)
	void Server_RemoveDecoratorSignificantComponents(AQPBuildable* buildable, AQPPlayerController* controller);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignificantNetworkRemoteCallObject = false;
};
