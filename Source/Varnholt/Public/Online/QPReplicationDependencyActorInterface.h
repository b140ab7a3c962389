#pragma once

#include "UObject/Interface.h"
#include "QPReplicationDependencyActorInterface.generated.h"

UINTERFACE()
class VARNHOLT_API UQPReplicationDependencyActorInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor that reaches the same machines as the one it belongs to, and no others. */
class VARNHOLT_API IQPReplicationDependencyActorInterface
{
	GENERATED_BODY()
};
