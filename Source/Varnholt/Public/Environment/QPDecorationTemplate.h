#pragma once

#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "QPDecorationTemplate.generated.h"

class UQPPoolableProxyComponentBase;

/**
 * Defines the decoration of buildings by the components of a class. These classes are in the game's `Content` folder. No actors of them are
 * spawned.
 */
UCLASS()
class VARNHOLT_API AQPDecorationTemplate : public AActor
{
	GENERATED_BODY()
public:
	AQPDecorationTemplate();

	/** Returns the placeholders for lights and meshes in a decoration class. Any thread, while the caller prevents garbage collection. */
	static TArray<UQPPoolableProxyComponentBase*> GetPoolAbleComponentsFromSubclass(const UClass* inClass);
	/**
	 * Returns the class's templates for ladders, then those for trigger boxes. Actors have these components only while players are near.
	 */
	static TArray<USceneComponent*> GetSignificantComponentsFromSubclass(const UClass* inClass);
	/** Returns the components of class T in `inClass`, which is a subclass of AQPDecorationTemplate. */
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
