#pragma once

#include "Components/LightComponent.h"
#include "SkyLightComponent.generated.h"

/** The light that comes from the whole sky. */
UCLASS()
class ENGINE_API USkyLightComponent : public ULightComponentBase
{
	GENERATED_BODY()

public:
	void SetIntensity(float intensity);
	void SetLightColor(FLinearColor color);
	void SetOcclusionTint(const FColor& tint);

	/** What hidden places get instead of the sky's light. */
	UPROPERTY()
	FColor OcclusionTint = FColor::Black;
};
