// Lists of biome properties. X is applied to the name of each property
#pragma once

// clang-format off
#define FOG_LOOKS(X) \
	X(FogHeight) X(FogDensity) X(FogInscatteringLuminance) X(FullyDirectionalInscatteringColorDistance) \
	X(NonDirectionalInscatteringColorDistance) X(DirectionalInscatteringExponent) X(DirectionalInscatteringStartDistance) \
	X(DirectionalInscatteringLuminance) X(FogHeightFalloff) X(FogMaxOpacity) X(StartDistance) X(FogCutoffDistance) \
	X(SecondFogDensity) X(SecondFogHeightFalloff) X(SecondFogHeightOffset)

#define SUN_AND_MOON_LOOKS(X) \
	X(SunLightColor) X(MoonLightColor) X(SunIntensity) X(MoonIntensity)

#define PICTURE_LOOKS(X) \
	X(WhiteTemp) X(WhiteTint) X(ColorSaturation) X(ColorContrast) X(ColorGamma) X(ColorGain) X(ColorOffset) \
	X(ColorSaturationShadows) X(ColorContrastShadows) X(ColorGammaShadows) X(ColorGainShadows) X(ColorOffsetShadows) \
	X(ColorSaturationMidtones) X(ColorContrastMidtones) X(ColorGammaMidtones) X(ColorGainMidtones) X(ColorOffsetMidtones) \
	X(ColorSaturationHighlights) X(ColorContrastHighlights) X(ColorGammaHighlights) X(ColorGainHighlights) \
	X(ColorOffsetHighlights) X(ColorCorrectionHighlightsMin) X(ColorCorrectionShadowsMax) X(BlueCorrection) X(ExpandGamut) \
	X(SceneColorTint) X(FilmSlope) X(FilmToe) X(FilmShoulder) X(FilmBlackClip) X(FilmWhiteClip)

#define AIR_LOOKS(X) \
	X(RayleighScattering) X(RayleighScatteringScale) X(RayleighExponentialDistribution) X(MieScatteringScale) \
	X(MieScattering) X(MieAbsorptionScale) X(MieAbsorption) X(MieAnisotropy) X(MieExponentialDistribution) \
	X(OtherAbsorptionScale) X(OtherAbsorption)
// clang-format on
