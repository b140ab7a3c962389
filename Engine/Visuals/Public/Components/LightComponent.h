#pragma once

#include "Components/SceneComponent.h"
#include "LightComponent.generated.h"

class UMaterialInterface;

/** Base class of all lights. The settings are only stored and read back. */
UCLASS(Abstract)
class ENGINE_API ULightComponentBase : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetCastShadows(bool cast);
	/** Returns the color, which is stored with 8 bits per channel. */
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
	/** The light is off beyond this distance. 0 means no limit. */
	UPROPERTY()
	float MaxDrawDistance = 0.f;
	/** Length of the range before MaxDrawDistance in which the light fades. */
	UPROPERTY()
	float MaxDistanceFadeRange = 0.f;
	UPROPERTY()
	uint8 bUseRayTracedDistanceFieldShadows : 1 = false;
	UPROPERTY()
	uint8 bAffectTranslucentLighting : 1 = true;
};

/** A light with limited range. */
UCLASS(Abstract)
class ENGINE_API ULocalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	void SetAttenuationRadius(float radius);

	UPROPERTY()
	float AttenuationRadius = 1000.f;
};
