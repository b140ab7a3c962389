#pragma once

#include "UObject/Object.h"
#include "QPAtmosphereUpdater.generated.h"

class AQPWorldSettings;

/** Gives the fog of every running world its look. One for the process, made and ticked by the engine object around it. */
UCLASS()
class VARNHOLT_API UQPAtmosphereUpdater : public UObject
{
	GENERATED_BODY()
public:
	/** Null before the engine starts and once the updater is gone. */
	static UQPAtmosphereUpdater* AtmosphereUpdaterStatic;

	void Tick(float deltaSeconds);
	void FinishDestroy() override;

	/** A factor on the light of sun and moon, from 0 to 1. */
	float mDirectionalLightIntensityMultiplier = 1.f;

private:
	static void ApplyFogSettings(const AQPWorldSettings& settings);
};
