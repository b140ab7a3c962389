#pragma once

#include "GameFramework/Actor.h"
#include "Templates/Function.h"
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
	/** Those that players near the building touch: ladders first, then trigger boxes. */
	static TArray<USceneComponent*> GetSignificantComponentsFromSubclass(const UClass* inClass);
	/** The same for another kind. */
	template <typename T>
	static TArray<T*> GetComponentTemplates(const UClass* inClass)
	{
		TArray<T*> components;
		ForEachComponentTemplate(inClass,
			[&components](UActorComponent* component)
			{
				if (T* const match = Cast<T>(component))
				{
					components.Add(match);
				}
			});
		return components;
	}

private:
	static void ForEachComponentTemplate(const UClass* inClass, TFunctionRef<void(UActorComponent*)> function);
};
