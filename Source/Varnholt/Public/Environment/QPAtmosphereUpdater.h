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

/** How much of a volume the player at this machine sees, from 0 to 1. */
USTRUCT()
struct FAtmosphereVolumeBlend
{
	GENERATED_BODY()

	UPROPERTY()
	TWeakObjectPtr<AQPAtmosphereVolume> Volume;
	float Weight = 0.f;
};

/**
 * Gives fog, air, sun and moon of every running world their look: that of the world, blended with the biomes around the player at this
 * machine. One for the process, made and ticked by the engine object around it.
 */
UCLASS()
class VARNHOLT_API UQPAtmosphereUpdater : public UObject
{
	GENERATED_BODY()
public:
	/** Null before the engine starts and once the updater is gone. */
	static UQPAtmosphereUpdater* AtmosphereUpdaterStatic;

	UQPAtmosphereUpdater();
	void Tick(float deltaSeconds);
	void BeginDestroy() override;
	void FinishDestroy() override;

	/** Those that the last world was blended with, the most important last. */
	const TArray<FAtmosphereVolumeBlend>& GetEffectiveAtmosphereVolumes() const { return mBlendingVolumes; }

	/** A factor on the light of sun and moon, from 0 to 1. */
	float mDirectionalLightIntensityMultiplier = 1.f;

protected:
	static bool ShouldUpdateWorld(const UWorld* world);
	void UpdateWorld(UWorld& world);

	// Towards what a volume has set.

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
