#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPVehicleSurfaces.generated.h"

class UAkAudioEvent;
class UMaterialInterface;
class UParticleSystem;
class UParticleSystemComponent;
class UPhysicalMaterial;

// Effects of ground surfaces on vehicles. Surface types are those of UPhysicalMaterial::SurfaceType.

/** Tire grip on certain surfaces. */
USTRUCT(BlueprintType)
struct FSurfaceForceMultiplierOverride
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float OverrideForceMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<uint8> Surfaces;
};

/** Decal for tire tracks on one physical material. */
USTRUCT(BlueprintType)
struct FTireTrackDecalDetails
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> SurfacePhysicsMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> DecalMaterialOverride;
};

/** Particles that a tire throws up on one surface. */
USTRUCT(BlueprintType)
struct FSurfaceParticlePair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> EmitterTemplate;
	UPROPERTY(EditDefaultsOnly)
	uint8 Surface = 0;
};

/** Particles that one tire currently throws up. */
USTRUCT()
struct FParticleTemplatePair
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UParticleSystem> Template;
	UPROPERTY(Transient)
	TObjectPtr<UParticleSystemComponent> Particle;
};

/** Tire sounds on certain surfaces. */
USTRUCT(BlueprintType)
struct FWheelSoundSurfacePair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> PlayEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> StopEvent;
	UPROPERTY(EditDefaultsOnly)
	TArray<uint8> Surfaces;
};
