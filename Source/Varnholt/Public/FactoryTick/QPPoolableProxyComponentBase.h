#pragma once

#include "Components/StaticMeshComponent.h"
#include "QPPoolableProxyComponentBase.generated.h"

/**
 * Marks a location in a decoration template where buildings show a light or mesh from the pool.
 *
 * Each kind of light or mesh has a subclass of its own. The pool settings define which kind a subclass represents.
 */
UCLASS()
class VARNHOLT_API UQPPoolableProxyComponentBase : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	UQPPoolableProxyComponentBase() { bHiddenInGame = true; }
};
