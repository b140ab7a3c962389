#pragma once

#include "Components/LightComponent.h"
#include "SkyLightComponent.generated.h"

UCLASS()
class ENGINE_API USkyLightComponent : public ULightComponentBase
{
	GENERATED_BODY()

public:
	void SetIntensity(float intensity);
	void SetLightColor(FLinearColor color);
	void SetOcclusionTint(const FColor& tint);

	/** Color of places that the light of the sky does not reach. */
	UPROPERTY()
	FColor OcclusionTint = FColor::Black;
};
