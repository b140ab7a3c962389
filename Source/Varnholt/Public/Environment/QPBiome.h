#pragma once

#include "Curves/CurveFloat.h"
#include "Curves/CurveLinearColor.h"
#include "UObject/Object.h"
#include "QPBiome.generated.h"

struct FExponentialFogSettings;
struct FPostProcessSettings;
struct FSkyAtmosphereSettings;
struct FSkySphereSettings;

/** Curve of a value over the day, in the format of older assets. */
USTRUCT()
struct FCyclicRuntimeFloatCurve
{
	GENERATED_BODY()

	UPROPERTY()
	FRuntimeFloatCurve mCurveData;
};

/** Curve of a color over the day, in the format of older assets. */
USTRUCT()
struct FCyclicRuntimeColorCurve
{
	GENERATED_BODY()

	UPROPERTY()
	FRuntimeCurveLinearColor mCurveData;
};

/**
 * Look of a region over the day: fog, light, atmosphere and color grading. Each property has a curve over the hours of the day. If its
 * Override flag is false, the base biome applies.
 */
UCLASS(EditInlineNew, BlueprintType)
class VARNHOLT_API UQPBiome : public UObject
{
	GENERATED_BODY()
public:
	UQPBiome();

	// These functions only set values whose Override flag is true in this biome or a base biome, and set these flags in out_settings.

	void GetFogSettings(float hour, FExponentialFogSettings& out_settings) const;
	void GetSkySphereSettings(float hour, FSkySphereSettings& out_settings) const;
	void GetAtmosphereSettings(float hour, FSkyAtmosphereSettings& out_settings) const;
	void GetPostProcessSettings(float hour, FPostProcessSettings& out_settings) const;

	/** Converts the curves of older assets to the current format. */
	void PostLoad() override;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UQPBiome> BaseBiome;

	// Have no effect. They exist for assets that set them

	UPROPERTY(EditAnywhere)
	FName DebugName;
	UPROPERTY(EditAnywhere)
	uint8 WeatherStatesMask = 0;
	UPROPERTY(EditAnywhere)
	float mBlendWeight = 0.f;
	UPROPERTY(EditAnywhere)
	bool OverrideZenithColor = false;

	// Fog

	UPROPERTY(EditAnywhere)
	bool OverrideFogHeight = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FogHeight2;
	UPROPERTY(EditAnywhere)
	bool OverrideFogDensity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FogDensity2;
	UPROPERTY(EditAnywhere)
	bool OverrideFogInscatteringLuminance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor FogInscatteringLuminance2;
	UPROPERTY(EditAnywhere)
	bool OverrideFullyDirectionalInscatteringColorDistance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FullyDirectionalInscatteringColorDistance2;
	UPROPERTY(EditAnywhere)
	bool OverrideNonDirectionalInscatteringColorDistance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve NonDirectionalInscatteringColorDistance2;
	UPROPERTY(EditAnywhere)
	bool OverrideDirectionalInscatteringExponent = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve DirectionalInscatteringExponent2;
	UPROPERTY(EditAnywhere)
	bool OverrideDirectionalInscatteringStartDistance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve DirectionalInscatteringStartDistance2;
	UPROPERTY(EditAnywhere)
	bool OverrideDirectionalInscatteringLuminance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor DirectionalInscatteringLuminance2;
	UPROPERTY(EditAnywhere)
	bool OverrideFogHeightFalloff = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FogHeightFalloff2;
	UPROPERTY(EditAnywhere)
	bool OverrideFogMaxOpacity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FogMaxOpacity2;
	UPROPERTY(EditAnywhere)
	bool OverrideStartDistance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve StartDistance2;
	UPROPERTY(EditAnywhere)
	bool OverrideFogCutoffDistance = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FogCutoffDistance2;
	UPROPERTY(EditAnywhere)
	bool OverrideSecondFogDensity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve SecondFogDensity2;
	UPROPERTY(EditAnywhere)
	bool OverrideSecondFogHeightFalloff = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve SecondFogHeightFalloff2;
	UPROPERTY(EditAnywhere)
	bool OverrideSecondFogHeightOffset = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve SecondFogHeightOffset2;

	// Sun, moon and clouds. The cloud properties are only read by Blueprints

	UPROPERTY(EditAnywhere)
	bool OverrideCloudColor = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor CloudColor2;
	UPROPERTY(EditAnywhere)
	bool OverrideSunLightColor = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor SunLightColor2;
	UPROPERTY(EditAnywhere)
	bool OverrideMoonLightColor = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor MoonLightColor2;
	UPROPERTY(EditAnywhere)
	bool OverrideSunIntensity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve SunIntensity2;
	UPROPERTY(EditAnywhere)
	bool OverrideMoonIntensity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve MoonIntensity2;
	UPROPERTY(EditAnywhere)
	bool OverrideCloudOpacity = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve CloudOpacity2;

	// Color grading

	UPROPERTY(EditAnywhere)
	bool OverrideWhiteTemp = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve WhiteTemp2;
	UPROPERTY(EditAnywhere)
	bool OverrideWhiteTint = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve WhiteTint2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorSaturation = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorSaturation2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorContrast = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorContrast2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGamma = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGamma2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGain = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGain2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorOffset = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorOffset2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorSaturationShadows = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorSaturationShadows2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorContrastShadows = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorContrastShadows2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGammaShadows = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGammaShadows2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGainShadows = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGainShadows2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorOffsetShadows = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorOffsetShadows2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorSaturationMidtones = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorSaturationMidtones2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorContrastMidtones = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorContrastMidtones2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGammaMidtones = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGammaMidtones2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGainMidtones = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGainMidtones2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorOffsetMidtones = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorOffsetMidtones2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorSaturationHighlights = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorSaturationHighlights2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorContrastHighlights = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorContrastHighlights2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGammaHighlights = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGammaHighlights2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorGainHighlights = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorGainHighlights2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorOffsetHighlights = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor ColorOffsetHighlights2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorCorrectionHighlightsMin = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve ColorCorrectionHighlightsMin2;
	UPROPERTY(EditAnywhere)
	bool OverrideColorCorrectionShadowsMax = false;
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve ColorCorrectionShadowsMax2;
	UPROPERTY(EditAnywhere)
	bool OverrideBlueCorrection = false;
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve BlueCorrection2;
	UPROPERTY(EditAnywhere)
	bool OverrideExpandGamut = false;
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve ExpandGamut2;
	UPROPERTY(EditAnywhere)
	bool OverrideSceneColorTint = false;
	UPROPERTY(EditAnywhere)
	FRuntimeCurveLinearColor SceneColorTint2;
	UPROPERTY(EditAnywhere)
	bool OverrideFilmSlope = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FilmSlope2;
	UPROPERTY(EditAnywhere)
	bool OverrideFilmToe = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FilmToe2;
	UPROPERTY(EditAnywhere)
	bool OverrideFilmShoulder = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FilmShoulder2;
	UPROPERTY(EditAnywhere)
	bool OverrideFilmBlackClip = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FilmBlackClip2;
	UPROPERTY(EditAnywhere)
	bool OverrideFilmWhiteClip = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve FilmWhiteClip2;

	// Atmosphere

	UPROPERTY(EditAnywhere)
	bool OverrideRayleighScattering = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor RayleighScattering2;
	UPROPERTY(EditAnywhere)
	bool OverrideRayleighScatteringScale = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve RayleighScatteringScale2;
	UPROPERTY(EditAnywhere)
	bool OverrideRayleighExponentialDistribution = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve RayleighExponentialDistribution2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieScatteringScale = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve MieScatteringScale2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieScattering = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor MieScattering2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieAbsorptionScale = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve MieAbsorptionScale2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieAbsorption = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor MieAbsorption2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieAnisotropy = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve MieAnisotropy2;
	UPROPERTY(EditAnywhere)
	bool OverrideMieExponentialDistribution = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve MieExponentialDistribution2;
	UPROPERTY(EditAnywhere)
	bool OverrideOtherAbsorptionScale = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeFloatCurve OtherAbsorptionScale2;
	UPROPERTY(EditAnywhere)
	bool OverrideOtherAbsorption = false;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FRuntimeCurveLinearColor OtherAbsorption2;

private:
	// Curves of older assets. Empty after PostLoad()

	UPROPERTY()
	FCyclicRuntimeFloatCurve FogHeight;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FogDensity;
	UPROPERTY()
	FCyclicRuntimeColorCurve FogInscatteringLuminance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FullyDirectionalInscatteringColorDistance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve NonDirectionalInscatteringColorDistance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve DirectionalInscatteringExponent;
	UPROPERTY()
	FCyclicRuntimeFloatCurve DirectionalInscatteringStartDistance;
	UPROPERTY()
	FCyclicRuntimeColorCurve DirectionalInscatteringLuminance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FogHeightFalloff;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FogMaxOpacity;
	UPROPERTY()
	FCyclicRuntimeFloatCurve StartDistance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FogCutoffDistance;
	UPROPERTY()
	FCyclicRuntimeFloatCurve SecondFogDensity;
	UPROPERTY()
	FCyclicRuntimeFloatCurve SecondFogHeightFalloff;
	UPROPERTY()
	FCyclicRuntimeFloatCurve SecondFogHeightOffset;
	UPROPERTY()
	FCyclicRuntimeColorCurve FogInscatteringColor;
	UPROPERTY()
	FCyclicRuntimeColorCurve DirectionalInscatteringColor;
	UPROPERTY()
	FCyclicRuntimeColorCurve CloudColor;
	UPROPERTY()
	FCyclicRuntimeColorCurve SunLightColor;
	UPROPERTY()
	FCyclicRuntimeColorCurve MoonLightColor;
	UPROPERTY()
	FCyclicRuntimeFloatCurve SunIntensity;
	UPROPERTY()
	FCyclicRuntimeFloatCurve MoonIntensity;
	UPROPERTY()
	FCyclicRuntimeFloatCurve CloudOpacity;
	UPROPERTY()
	FCyclicRuntimeFloatCurve WhiteTemp;
	UPROPERTY()
	FCyclicRuntimeFloatCurve WhiteTint;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorSaturation;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorContrast;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGamma;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGain;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorOffset;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorSaturationShadows;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorContrastShadows;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGammaShadows;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGainShadows;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorOffsetShadows;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorSaturationMidtones;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorContrastMidtones;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGammaMidtones;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGainMidtones;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorOffsetMidtones;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorSaturationHighlights;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorContrastHighlights;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGammaHighlights;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorGainHighlights;
	UPROPERTY()
	FCyclicRuntimeColorCurve ColorOffsetHighlights;
	UPROPERTY()
	FCyclicRuntimeFloatCurve ColorCorrectionHighlightsMin;
	UPROPERTY()
	FCyclicRuntimeFloatCurve ColorCorrectionShadowsMax;
	UPROPERTY()
	FCyclicRuntimeFloatCurve BlueCorrection;
	UPROPERTY()
	FCyclicRuntimeFloatCurve ExpandGamut;
	UPROPERTY()
	FCyclicRuntimeColorCurve SceneColorTint;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FilmSlope;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FilmToe;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FilmShoulder;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FilmBlackClip;
	UPROPERTY()
	FCyclicRuntimeFloatCurve FilmWhiteClip;
	UPROPERTY()
	FCyclicRuntimeColorCurve RayleighScattering;
	UPROPERTY()
	FCyclicRuntimeFloatCurve RayleighScatteringScale;
	UPROPERTY()
	FCyclicRuntimeFloatCurve RayleighExponentialDistribution;
	UPROPERTY()
	FCyclicRuntimeFloatCurve MieScatteringScale;
	UPROPERTY()
	FCyclicRuntimeColorCurve MieScattering;
	UPROPERTY()
	FCyclicRuntimeFloatCurve MieAbsorptionScale;
	UPROPERTY()
	FCyclicRuntimeColorCurve MieAbsorption;
	UPROPERTY()
	FCyclicRuntimeFloatCurve MieAnisotropy;
	UPROPERTY()
	FCyclicRuntimeFloatCurve MieExponentialDistribution;
	UPROPERTY()
	FCyclicRuntimeFloatCurve OtherAbsorptionScale;
	UPROPERTY()
	FCyclicRuntimeColorCurve OtherAbsorption;
};
