#pragma once

#include "Components/SceneComponent.h"
#include "LightComponent.generated.h"

class UMaterialInterface;

/** Base class of all lights. Nothing is drawn, so the settings of a light have no effect. */
UCLASS(Abstract)
class ENGINE_API ULightComponentBase : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetCastShadows(bool cast);
	/** Returns the color. It may differ slightly from the one that was set, because only 8 bits per channel are stored. */
	FLinearColor GetLightColor() const { return FLinearColor(LightColor); }

	UPROPERTY()
	float Intensity = 10.f;
	UPROPERTY()
	FColor LightColor = FColor::White;
	UPROPERTY()
	uint8 CastShadows : 1 = true;
	UPROPERTY()
	uint8 CastStaticShadows : 1 = true;
	UPROPERTY()
	uint8 bCastVolumetricShadow : 1 = true;
};

/** Base class of all lights except the sky light. */
UCLASS(Abstract)
class ENGINE_API ULightComponent : public ULightComponentBase
{
	GENERATED_BODY()

public:
	void SetIntensity(float intensity);
	/** @param srgb   true to store the color in sRGB */
	void SetLightColor(FLinearColor color, bool srgb = true);
	void SetLightFunctionMaterial(UMaterialInterface* material);

	UPROPERTY()
	TObjectPtr<UMaterialInterface> LightFunctionMaterial;
	/** Distance from the camera beyond which the light is turned off, in cm. 0 means no limit. */
	UPROPERTY()
	float MaxDrawDistance = 0.f;
	/** Length of the range in which the light fades out before it reaches MaxDrawDistance, in cm. */
	UPROPERTY()
	float MaxDistanceFadeRange = 0.f;
	UPROPERTY()
	uint8 bUseRayTracedDistanceFieldShadows : 1 = false;
	UPROPERTY()
	uint8 bAffectTranslucentLighting : 1 = true;
};

/** Base class of lights that only reach a limited distance, such as lamps. */
UCLASS(Abstract)
class ENGINE_API ULocalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	void SetAttenuationRadius(float radius);

	UPROPERTY()
	float AttenuationRadius = 1000.f;
};
