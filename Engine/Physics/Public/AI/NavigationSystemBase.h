#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "NavigationSystemBase.generated.h"

class AActor;
class UNavArea;

/** Navigation of a world. A world may have none. */
UCLASS(Abstract)
class ENGINE_API UNavigationSystemBase : public UObject
{
	GENERATED_BODY()

public:
	/** Called when the actor's navigation data has changed. */
	virtual void UpdateActorData(AActor& actor) {}
};

namespace FNavigationSystem
{
	/** Returns the area class of ground that is not in the box of any navigation modifier. */
	ENGINE_API TSubclassOf<UNavArea> GetDefaultWalkableArea();
	/**
	 * Notifies the navigation system that the actor's navigation data has changed. Does nothing if the actor's world has no navigation
	 * system.
	 */
	ENGINE_API void UpdateActorData(AActor& actor);
}
