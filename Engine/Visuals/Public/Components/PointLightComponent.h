#pragma once

#include "Components/LightComponent.h"
#include "PointLightComponent.generated.h"

/** Light that shines from one point in all directions. */
UCLASS()
class ENGINE_API UPointLightComponent : public ULocalLightComponent
{
	GENERATED_BODY()

public:
	void SetLightFalloffExponent(float exponent);
	void SetUseInverseSquaredFalloff(bool use);

	/** Exponent by which the light decreases with the distance. Only used if bUseInverseSquaredFalloff is false. */
	UPROPERTY()
	float LightFalloffExponent = 8.f;
	UPROPERTY()
	uint8 bUseInverseSquaredFalloff : 1 = true;
};
