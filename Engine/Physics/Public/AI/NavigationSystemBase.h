#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "NavigationSystemBase.generated.h"

class AActor;
class UNavArea;

/** What a world asks about ways. A world may be without. */
UCLASS(Abstract)
class ENGINE_API UNavigationSystemBase : public UObject
{
	GENERATED_BODY()

public:
	/** What the actor says of itself has changed. */
	virtual void UpdateActorData(AActor& actor) {}
};

namespace FNavigationSystem
{
	/** Where nothing else is said. */
	ENGINE_API TSubclassOf<UNavArea> GetDefaultWalkableArea();
	/** Tells the actor's world, if that knows ways. */
	ENGINE_API void UpdateActorData(AActor& actor);
}
