#pragma once

#include "GameFramework/PhysicsVolume.h"
#include "DefaultPhysicsVolume.generated.h"

/** Holds wherever no other volume does. The world makes it by itself. */
UCLASS(NotPlaceable, Transient)
class ENGINE_API ADefaultPhysicsVolume : public APhysicsVolume
{
	GENERATED_BODY()
};
