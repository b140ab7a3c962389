#pragma once

#include "Components/ActorComponent.h"
#include "NetlaceControllerComponent.generated.h"

/** Marks a controller whose player belongs to an online session. */
UCLASS()
class NETLACE_API UNetlaceControllerComponent : public UActorComponent
{
	GENERATED_BODY()
};
