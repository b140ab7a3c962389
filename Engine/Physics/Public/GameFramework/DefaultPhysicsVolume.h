#pragma once

#include "GameFramework/PhysicsVolume.h"
#include "DefaultPhysicsVolume.generated.h"

/** Physics volume that is used outside all other physics volumes. Created by the world. */
UCLASS(NotPlaceable, Transient)
class ENGINE_API ADefaultPhysicsVolume : public APhysicsVolume
{
	GENERATED_BODY()
};
