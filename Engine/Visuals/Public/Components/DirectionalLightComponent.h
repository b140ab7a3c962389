#pragma once

#include "Components/LightComponent.h"
#include "DirectionalLightComponent.generated.h"

/** The sun, or the moon: parallel beams from far away. */
UCLASS()
class ENGINE_API UDirectionalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	/** How far rays are followed for shadows from distance fields. */
	UPROPERTY()
	float TraceDistance = 10000.f;
	UPROPERTY()
	float CloudShadowStrength = 1.f;
};
