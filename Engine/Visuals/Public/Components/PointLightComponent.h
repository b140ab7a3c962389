#pragma once

#include "Components/LightComponent.h"
#include "PointLightComponent.generated.h"

/** Shines from one point in all directions. */
UCLASS()
class ENGINE_API UPointLightComponent : public ULocalLightComponent
{
	GENERATED_BODY()

public:
	void SetLightFalloffExponent(float exponent);
	void SetUseInverseSquaredFalloff(bool use);

	/** Used only if bUseInverseSquaredFalloff is false. */
	UPROPERTY()
	float LightFalloffExponent = 8.f;
	UPROPERTY()
	uint8 bUseInverseSquaredFalloff : 1 = true;
};
