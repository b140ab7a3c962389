#pragma once

#include "Components/PointLightComponent.h"
#include "SpotLightComponent.generated.h"

/** Shines along its forward axis. Cone angles are half the opening angle, in degrees. */
UCLASS()
class ENGINE_API USpotLightComponent : public UPointLightComponent
{
	GENERATED_BODY()

public:
	void SetInnerConeAngle(float angle);
	void SetOuterConeAngle(float angle);

	UPROPERTY()
	float InnerConeAngle = 0.f;
	UPROPERTY()
	float OuterConeAngle = 44.f;
};
