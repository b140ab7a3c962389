#pragma once

#include "Components/LightComponent.h"
#include "SkyLightComponent.generated.h"

/** Light from the whole sky. */
UCLASS()
class ENGINE_API USkyLightComponent : public ULightComponentBase
{
	GENERATED_BODY()

public:
	void SetIntensity(float intensity);
	void SetLightColor(FLinearColor color);
	void SetOcclusionTint(const FColor& tint);

	/** Color that replaces the sky light in occluded places. */
	UPROPERTY()
	FColor OcclusionTint = FColor::Black;
};
