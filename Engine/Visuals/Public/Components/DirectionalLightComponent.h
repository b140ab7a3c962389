#pragma once

#include "Components/LightComponent.h"
#include "DirectionalLightComponent.generated.h"

/** A light from far away with parallel rays, such as the sun or the moon. */
UCLASS()
class ENGINE_API UDirectionalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	/** Ray length for distance field shadows, in cm. */
	UPROPERTY()
	float TraceDistance = 10000.f;
	UPROPERTY()
	float CloudShadowStrength = 1.f;
};
