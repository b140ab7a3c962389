#pragma once

#include "Math/Color.h"
#include "UObject/ObjectMacros.h"
#include "QPSkySettings.generated.h"

/** Atmosphere of a level. The initial values are the engine's defaults. An Override flag is true if a biome has set the value. */
USTRUCT()
struct VARNHOLT_API FSkyAtmosphereSettings
{
	GENERATED_BODY()

	FSkyAtmosphereSettings();

	float RayleighScatteringScale;
	FLinearColor RayleighScattering;
	float RayleighExponentialDistribution;
	float MieScatteringScale;
	FLinearColor MieScattering;
	float MieAbsorptionScale;
	FLinearColor MieAbsorption;
	float MieAnisotropy;
	float MieExponentialDistribution;
	float OtherAbsorptionScale;
	FLinearColor OtherAbsorption;

	bool OverrideRayleighScatteringScale = false;
	bool OverrideRayleighScattering = false;
	bool OverrideRayleighExponentialDistribution = false;
	bool OverrideMieScatteringScale = false;
	bool OverrideMieScattering = false;
	bool OverrideMieAbsorptionScale = false;
	bool OverrideMieAbsorption = false;
	bool OverrideMieAnisotropy = false;
	bool OverrideMieExponentialDistribution = false;
	bool OverrideOtherAbsorptionScale = false;
	bool OverrideOtherAbsorption = false;
};

/** Light of sun and moon. Each Override flag is true if the value of the same name has been set. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSkySphereSettings
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadWrite)
	FLinearColor SunLightColor = FLinearColor(0, 0, 0, 0);
	UPROPERTY(BlueprintReadWrite)
	float SunIntensity = 0.f;
	UPROPERTY(BlueprintReadWrite)
	FLinearColor MoonLightColor = FLinearColor(0, 0, 0, 0);
	UPROPERTY(BlueprintReadWrite)
	float MoonIntensity = 0.f;

	bool OverrideSunLightColor = false;
	bool OverrideSunIntensity = false;
	bool OverrideMoonLightColor = false;
	bool OverrideMoonIntensity = false;
};
