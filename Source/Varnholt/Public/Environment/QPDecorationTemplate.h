#pragma once

#include "GameFramework/Actor.h"
#include "QPDecorationTemplate.generated.h"

class UQPPoolableProxyComponentBase;

/** Never placed: content derives classes from it whose components say what buildings are decorated with. */
UCLASS()
class VARNHOLT_API AQPDecorationTemplate : public AActor
{
	GENERATED_BODY()
public:
	AQPDecorationTemplate();

	/** The components of a content class that the pool shows, in their order. Any thread that keeps collections off. */
	static TArray<UQPPoolableProxyComponentBase*> GetPoolAbleComponentsFromSubclass(const UClass* inClass);
};
