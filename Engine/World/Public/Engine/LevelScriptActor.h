#pragma once

#include "GameFramework/Actor.h"
#include "LevelScriptActor.generated.h"

/** Runs what a map's own script says. Maps have none here: the class is for settings that name it. */
UCLASS(NotPlaceable)
class ENGINE_API ALevelScriptActor : public AActor
{
	GENERATED_BODY()
};
