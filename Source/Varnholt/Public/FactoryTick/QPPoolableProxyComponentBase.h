#pragma once

#include "Components/StaticMeshComponent.h"
#include "QPPoolableProxyComponentBase.generated.h"

/**
 * Marks a place in a decoration template where buildings show something from the pool.
 *
 * Content has a subclass for each kind. The pool settings define which kind a class represents.
 */
UCLASS()
class VARNHOLT_API UQPPoolableProxyComponentBase : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	UQPPoolableProxyComponentBase() { bHiddenInGame = true; }
};
