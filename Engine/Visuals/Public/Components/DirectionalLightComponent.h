#pragma once

#include "Components/LightComponent.h"
#include "DirectionalLightComponent.generated.h"

/** Light with parallel rays, such as that of the sun or the moon. */
UCLASS()
class ENGINE_API UDirectionalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	/** Maximum length of the rays by which distance field shadows are computed, in cm. */
	UPROPERTY()
	float TraceDistance = 10000.f;
	UPROPERTY()
	float CloudShadowStrength = 1.f;
};
