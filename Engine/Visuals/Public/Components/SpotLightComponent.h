#pragma once

#include "Components/PointLightComponent.h"
#include "SpotLightComponent.generated.h"

/** Light that shines in a cone along its forward axis. The angles of the cone are measured from this axis, in degrees. */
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
