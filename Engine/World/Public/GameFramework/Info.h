#pragma once

#include "GameFramework/Actor.h"
#include "Info.generated.h"

/** An actor that is never seen: managers, schedulers, states of a game. It may have a place all the same. */
UCLASS(Abstract, NotBlueprintable, NotPlaceable)
class ENGINE_API AInfo : public AActor
{
	GENERATED_BODY()

public:
	explicit AInfo(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
