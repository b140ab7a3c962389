#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshComponent.generated.h"

struct FProxmeshInstance;

/** All instances of one set-up. Knows whose each of them is. */
UCLASS()
class UProxmeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	/** Before registration. */
	void SetUp(const FInstanceData& data, bool solid);
	bool IsFor(const FInstanceData& data) const;

	/** In the order of the instances. */
	TArray<FProxmeshInstance*> Instances;
	/** What all instances have in common. */
	UPROPERTY()
	FInstanceData Common;
	/** The same with the other collision: solid for instances whose owners can be met, and not for the others. */
	UPROPERTY()
	TObjectPtr<UProxmeshComponent> Twin;
	bool bIsSolid = true;
};
