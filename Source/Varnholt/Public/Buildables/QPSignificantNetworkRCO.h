#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPSignificantNetworkRCO.generated.h"

class AQPBuildable;

/**
 * Asks the server to create or remove parts of a building that exist only near players, such as ladders and door sensors. Called when the
 * local player comes near the building, and when the player moves away.
 */
UCLASS()
class VARNHOLT_API UQPSignificantNetworkRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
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
