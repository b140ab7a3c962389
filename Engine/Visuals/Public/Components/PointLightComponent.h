#pragma once

#include "Components/LightComponent.h"
#include "PointLightComponent.generated.h"

/** Shines from one point into all directions. */
UCLASS()
class ENGINE_API UPointLightComponent : public ULocalLightComponent
{
	GENERATED_BODY()

public:
	void SetLightFalloffExponent(float exponent);
	void SetUseInverseSquaredFalloff(bool use);

	/** Counts only without the inverse square. */
	UPROPERTY()
	float LightFalloffExponent = 8.f;
	UPROPERTY()
	uint8 bUseInverseSquaredFalloff : 1 = true;
};
