#pragma once

#include "Engine/Scene.h"
#include "GameFramework/Volume.h"
#include "Interfaces/Interface_PostProcessVolume.h"
#include "QPAtmosphereVolume.generated.h"

class UQPBiome;

/**
 * A part of the level that takes its look from a biome. The world settings contain a list of all registered volumes, in ascending priority.
 *
 * The atmosphere updater blends fog, light and atmosphere of the volumes around the player. The renderer reads the post process settings
 * itself.
 */
UCLASS()
class VARNHOLT_API AQPAtmosphereVolume : public AVolume, public IInterface_PostProcessVolume
{
	GENERATED_BODY()
public:
	explicit AQPAtmosphereVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());

	float GetPriority() const { return mPriority; }
	/** Distance outside the volume over which its effect on the atmosphere fades out. */
	float GetBlendDistance() const { return mBlendDistance; }
	/** May be null. */
	const UQPBiome* GetBiome() const { return mBiome; }

	bool EncompassesPoint(FVector point, float sphereRadius = 0.f, float* outDistanceToPoint = nullptr) override
	{
		return AVolume::EncompassesPoint(point, sphereRadius, outDistanceToPoint);
	}
	FPostProcessVolumeProperties GetProperties() const override;

	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;

private:
	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UQPBiome> mBiome;
	UPROPERTY(EditAnywhere)
	float mPriority = 1.f;
	UPROPERTY(EditAnywhere)
	float mBlendDistance = 100.f;
	UPROPERTY()
	float mBlendWeight = 1.f;
	/** Result of the last call of GetProperties(). */
	mutable FPostProcessSettings mPostProcessSettings;
};
