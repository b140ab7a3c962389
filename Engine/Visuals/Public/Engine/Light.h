#pragma once

#include "GameFramework/Actor.h"
#include "Light.generated.h"

class ULightComponent;

/** Base class of lights that are actors in a map. */
UCLASS(Abstract)
class ENGINE_API ALight : public AActor
{
	GENERATED_BODY()

public:
	ULightComponent* GetLightComponent() const { return LightComponent; }

protected:
	UPROPERTY()
	TObjectPtr<ULightComponent> LightComponent;
};
