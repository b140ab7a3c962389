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

// What surfaces are to a vehicle. Their types are those of UPhysicalMaterial::SurfaceType.

/** How well tyres hold there. */
USTRUCT(BlueprintType)
struct FSurfaceForceMultiplierOverride
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float OverrideForceMultiplier = 1.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<uint8> Surfaces;
};

/** What tracks a tyre leaves on one material. */
USTRUCT(BlueprintType)
struct FTireTrackDecalDetails
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPhysicalMaterial> SurfacePhysicsMaterial;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> DecalMaterialOverride;
};

/** What a tyre throws up there. */
USTRUCT(BlueprintType)
struct FSurfaceParticlePair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> EmitterTemplate;
	UPROPERTY(EditDefaultsOnly)
	uint8 Surface = 0;
};

/** What one tyre throws up just now. */
USTRUCT()
struct FParticleTemplatePair
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UParticleSystem> Template;
	UPROPERTY(Transient)
	TObjectPtr<UParticleSystemComponent> Particle;
};

/** How tyres sound there. */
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
