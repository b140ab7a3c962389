#pragma once

#include "GameFramework/Actor.h"
#include "LevelScriptActor.generated.h"

/** Script of a map. Maps in this engine have no scripts. The class exists only because settings refer to it. */
UCLASS(NotPlaceable)
class ENGINE_API ALevelScriptActor : public AActor
{
	GENERATED_BODY()
};
