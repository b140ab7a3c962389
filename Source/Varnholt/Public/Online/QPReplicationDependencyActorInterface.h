#pragma once

#include "UObject/Interface.h"
#include "QPReplicationDependencyActorInterface.generated.h"

UINTERFACE()
class VARNHOLT_API UQPReplicationDependencyActorInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by actors that belong to another actor, and are replicated to the same clients. */
class VARNHOLT_API IQPReplicationDependencyActorInterface
{
	GENERATED_BODY()
};
