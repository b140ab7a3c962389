#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPFootstepEffect.generated.h"

class UMaterialInterface;
class UParticleSystem;

/** What a foot leaves behind where it comes down. */
USTRUCT(BlueprintType)
struct FFootstepEffect
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> Particle;
	/** One a foot. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UMaterialInterface>> GroundDecals;
};

/** On one type of surface. */
USTRUCT(BlueprintType)
struct FFootstepEffectSurface
{
	GENERATED_BODY()

	/** As in UPhysicalMaterial::SurfaceType. */
	UPROPERTY(EditDefaultsOnly)
	uint8 Surface = 0;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect Effect;
};

/** In water that is deeper than that. */
USTRUCT(BlueprintType)
struct FFootstepEffectWater
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	float MinWaterDepth = 0.f;
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect Effect;
};
