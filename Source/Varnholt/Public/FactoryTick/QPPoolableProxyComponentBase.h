#pragma once

#include "Components/StaticMeshComponent.h"
#include "QPPoolableProxyComponentBase.generated.h"

/**
 * Marks the place in a decoration template where buildings show something from the pool.
 *
 * Content has a class of its own for each kind: the settings of the pool say what each class stands for.
 */
UCLASS()
class VARNHOLT_API UQPPoolableProxyComponentBase : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	UQPPoolableProxyComponentBase() { bHiddenInGame = true; }
};
