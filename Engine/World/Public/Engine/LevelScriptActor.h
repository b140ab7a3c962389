#pragma once

#include "GameFramework/Actor.h"
#include "LevelScriptActor.generated.h"

/** Script of a map. Maps have none here, so the class exists only for settings that name it. */
UCLASS(NotPlaceable)
class ENGINE_API ALevelScriptActor : public AActor
{
	GENERATED_BODY()
};
