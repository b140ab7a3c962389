#pragma once

#include "Components/SceneComponent.h"
#include "LightComponent.generated.h"

class UMaterialInterface;

/** What lights have in common. Nothing shines: settings are kept and read back. */
UCLASS(Abstract)
class ENGINE_API ULightComponentBase : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetCastShadows(bool cast);
	/** Kept with eight bits a channel. */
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

/** A light with a beam of its own. */
UCLASS(Abstract)
class ENGINE_API ULightComponent : public ULightComponentBase
{
	GENERATED_BODY()

public:
	void SetIntensity(float intensity);
	/** @param srgb   whether the kept colour is the sRGB form of the given one */
	void SetLightColor(FLinearColor color, bool srgb = true);
	void SetLightFunctionMaterial(UMaterialInterface* material);

	UPROPERTY()
	TObjectPtr<UMaterialInterface> LightFunctionMaterial;
	/** Beyond it the light is off; 0 = never. */
	UPROPERTY()
	float MaxDrawDistance = 0.f;
	/** The last stretch before that, in which it fades. */
	UPROPERTY()
	float MaxDistanceFadeRange = 0.f;
	UPROPERTY()
	uint8 bUseRayTracedDistanceFieldShadows : 1 = false;
	UPROPERTY()
	uint8 bAffectTranslucentLighting : 1 = true;
};

/** A light that reaches so far and no further. */
UCLASS(Abstract)
class ENGINE_API ULocalLightComponent : public ULightComponent
{
	GENERATED_BODY()

public:
	void SetAttenuationRadius(float radius);

	UPROPERTY()
	float AttenuationRadius = 1000.f;
};
