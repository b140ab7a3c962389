#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPConveyorRemoteCallObject.generated.h"

class AQPBuildableConveyorBase;
class UQPItemDescriptor;

/**
 * Sends the server a player's request to pick up an item from a conveyor.
 *
 * The item moves on until the request arrives. The client therefore sends the item's class and the offset at which the player has seen it,
 * and the server searches around that offset.
 */
UCLASS()
class VARNHOLT_API UQPConveyorRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_OnUse(AQPBuildableConveyorBase* conveyor, float offset, TSubclassOf<UQPItemDescriptor> itemClass);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPConveyorRemoteCallObject = false;
};
