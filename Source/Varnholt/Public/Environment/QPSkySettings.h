#pragma once

#include "Math/Color.h"
#include "UObject/ObjectMacros.h"
#include "QPSkySettings.generated.h"

/** How the air scatters light. Begins as the engine has it; a flag is on where a biome has set the value. */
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

/** The light of sun and moon. A flag is on where somebody has set the value. */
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
