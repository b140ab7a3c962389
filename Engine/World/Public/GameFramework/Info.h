#pragma once

#include "GameFramework/Actor.h"
#include "Info.generated.h"

/** An actor that is never drawn, such as a manager or a game state. It may have a transform. */
UCLASS(Abstract, NotBlueprintable, NotPlaceable)
class ENGINE_API AInfo : public AActor
{
	GENERATED_BODY()

public:
	explicit AInfo(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
