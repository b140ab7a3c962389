#pragma once

#include "ProxmeshInstanceData.h"
#include "ProxmeshInstanceHandle.h"
#include "UObject/Interface.h"
#include "ProxmeshInterface.generated.h"

UINTERFACE(Blueprintable)
class PROXMESH_API UProxmeshInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor whose meshes are drawn as instances. */
class PROXMESH_API IProxmeshInterface
{
	GENERATED_BODY()

public:
	/** Called when the instances were created later than requested. */
	UFUNCTION(BlueprintNativeEvent)
	void PostLazySpawnInstances();
	virtual void PostLazySpawnInstances_Implementation() {}

	UFUNCTION(BlueprintNativeEvent)
	FTransform GetLightweightInstanceActorTransform();
	virtual FTransform GetLightweightInstanceActorTransform_Implementation() { return FTransform::Identity; }

	UFUNCTION(BlueprintNativeEvent)
	bool DoesContainLightweightInstances();
	virtual bool DoesContainLightweightInstances_Implementation() { return false; }

	UFUNCTION(BlueprintNativeEvent)
	TArray<FInstanceData> GetActorLightweightInstanceData();
	virtual TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() { return {}; }

	virtual FInstanceHandleArray GetLightweightInstanceHandles() { return {}; }
};
