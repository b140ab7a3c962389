#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPConveyorRemoteCallObject.generated.h"

class AQPBuildableConveyorBase;
class UQPItemDescriptor;

/** Asks the server for an item on a conveyor. It is somewhere else by then, so the client says where and what it has seen. */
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
