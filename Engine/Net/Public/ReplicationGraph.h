#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "ReplicationGraph.generated.h"

/** Says which actors go to whom. On the server only. */
UCLASS(Abstract, Config = Engine, Transient)
class ENGINE_API UReplicationGraph : public UObject
{
	GENERATED_BODY()
};
