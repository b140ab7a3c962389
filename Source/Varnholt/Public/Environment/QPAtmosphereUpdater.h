#pragma once

#include "CoreMinimal.h"
#include "Delegates/Delegate.h"
#include "UObject/Object.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPAtmosphereUpdater.generated.h"

class AQPAtmosphereVolume;
class AQPWorldSettings;
class IConsoleVariable;
class UWorld;
struct FExponentialFogSettings;
struct FSkyAtmosphereSettings;
struct FSkySphereSettings;

/** Atmosphere volume, and the weight with which it affects the view of the local player, from 0 to 1. */
USTRUCT()
struct FAtmosphereVolumeBlend
{
	GENERATED_BODY()

	UPROPERTY()
	TWeakObjectPtr<AQPAtmosphereVolume> Volume;
	float Weight = 0.f;
};

/**
 * Sets fog, atmosphere, sun and moon. Blends the settings of the world with those of the biomes around the local player.
 *
 * A single updater serves all running worlds.
 */
UCLASS()
class VARNHOLT_API UQPAtmosphereUpdater : public UObject
{
	GENERATED_BODY()
public:
	/** Null before the engine starts and after the updater was destroyed. */
	static UQPAtmosphereUpdater* AtmosphereUpdaterStatic;

	UQPAtmosphereUpdater();
	void Tick(float deltaSeconds);
	void BeginDestroy() override;
	void FinishDestroy() override;

	/** Volumes that affect the local player's view, in ascending priority. Belongs to the world that was updated last. */
	const TArray<FAtmosphereVolumeBlend>& GetEffectiveAtmosphereVolumes() const { return mBlendingVolumes; }

	/** Multiplier for the intensity of sun and moon, from 0 to 1. */
	float mDirectionalLightIntensityMultiplier = 1.f;

protected:
	static bool ShouldUpdateWorld(const UWorld* world);
	void UpdateWorld(UWorld& world);

	// These functions blend `settings` with `other`, the settings of a volume. Values that the volume does not override stay unchanged.

	static void InterpolateFogSettings(FExponentialFogSettings& settings, const FExponentialFogSettings& other, float weight);
	static void InterpolateSkySphereSettings(FSkySphereSettings& settings, const FSkySphereSettings& other, float weight);
	static void InterpolateAtmosphereSettings(
		FSkyAtmosphereSettings& settings, const FSkyAtmosphereSettings& other, float weight);

	static void ApplyFogSettings(const FExponentialFogSettings& fog, const AQPWorldSettings& world);
	static void ApplySkyAtmosphereSettings(const FSkyAtmosphereSettings& air, const AQPWorldSettings& world);

private:
	void FindBlendingVolumes(const AQPWorldSettings& settings, const FVector& viewpoint);
	void AtmosphereDebuggingChanged(IConsoleVariable* variable);

	UPROPERTY(Transient)
	TArray<FAtmosphereVolumeBlend> mBlendingVolumes;
	bool mIsDebuggingVolumes = false;
	FDelegateHandle mOnScreenMessagesHandle;
};
