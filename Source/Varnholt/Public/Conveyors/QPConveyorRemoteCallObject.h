#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPConveyorRemoteCallObject.generated.h"

class AQPBuildableConveyorBase;
class UQPItemDescriptor;

/**
 * Asks the server for an item on a conveyor.
 *
 * The item moves on until the request arrives. So the client sends the class and the offset that it has seen, and the server searches
 * around that offset.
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
