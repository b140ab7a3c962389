#pragma once

#include "Components/ActorComponent.h"
#include "InputComponent.generated.h"

/** Bindings of keys and actions, one layer of a player's stack. */
UCLASS(Transient)
class ENGINE_API UInputComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	/** Nothing below this component hears anything. */
	UPROPERTY()
	uint8 bBlockInput : 1 = false;
	int32 Priority = 0;
};
