#pragma once

#include "Components/ActorComponent.h"
#include "SignalryControllerComponent.generated.h"

/** Marks a controller whose player takes part in gameplay events. */
UCLASS()
class SIGNALRY_API USignalryControllerComponent : public UActorComponent
{
	GENERATED_BODY()
};
