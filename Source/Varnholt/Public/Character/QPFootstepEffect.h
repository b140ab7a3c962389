#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPFootstepEffect.generated.h"

class UMaterialInterface;
class UParticleSystem;

USTRUCT(BlueprintType)
struct FFootstepEffect
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> Particle;
	/** Decals of the footprints, one for each foot. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> GroundDecals;
};

USTRUCT(BlueprintType)
struct FFootstepEffectSurface
{
	GENERATED_BODY()

	/** Type of the surface, as in UPhysicalMaterial::SurfaceType. */
	UPROPERTY(EditDefaultsOnly)
	uint8 Surface = 0;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect Effect;
};

USTRUCT(BlueprintType)
struct FFootstepEffectWater
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	float MinWaterDepth = 0.f;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect Effect;
};
