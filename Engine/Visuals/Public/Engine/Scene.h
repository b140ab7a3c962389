#pragma once

#include "CoreMinimal.h"
#include "Math/Vector4.h"
#include "UObject/ObjectMacros.h"
#include "Scene.generated.h"

/**
 * Settings for post-processing. Each setting has an override flag. If the flag is not set, the setting is taken from the volume or camera
 * with the next lower priority.
 */
USTRUCT()
struct FPostProcessSettings
{
	GENERATED_BODY()

	UPROPERTY()
	uint8 bOverride_WhiteTemp : 1 = false;
	UPROPERTY()
	uint8 bOverride_WhiteTint : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorSaturation : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorContrast : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGamma : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGain : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorOffset : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorSaturationShadows : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorContrastShadows : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGammaShadows : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGainShadows : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorOffsetShadows : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorSaturationMidtones : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorContrastMidtones : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGammaMidtones : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGainMidtones : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorOffsetMidtones : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorSaturationHighlights : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorContrastHighlights : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGammaHighlights : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorGainHighlights : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorOffsetHighlights : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorCorrectionHighlightsMin : 1 = false;
	UPROPERTY()
	uint8 bOverride_ColorCorrectionShadowsMax : 1 = false;
	UPROPERTY()
	uint8 bOverride_BlueCorrection : 1 = false;
	UPROPERTY()
	uint8 bOverride_ExpandGamut : 1 = false;
	UPROPERTY()
	uint8 bOverride_SceneColorTint : 1 = false;
	UPROPERTY()
	uint8 bOverride_FilmSlope : 1 = false;
	UPROPERTY()
	uint8 bOverride_FilmToe : 1 = false;
	UPROPERTY()
	uint8 bOverride_FilmShoulder : 1 = false;
	UPROPERTY()
	uint8 bOverride_FilmBlackClip : 1 = false;
	UPROPERTY()
	uint8 bOverride_FilmWhiteClip : 1 = false;

	UPROPERTY()
	float WhiteTemp = 6500.f;
	UPROPERTY()
	float WhiteTint = 0.f;
	UPROPERTY()
	FVector4 ColorSaturation = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorContrast = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGamma = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGain = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorOffset = FVector4(0, 0, 0, 0);
	UPROPERTY()
	FVector4 ColorSaturationShadows = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorContrastShadows = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGammaShadows = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGainShadows = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorOffsetShadows = FVector4(0, 0, 0, 0);
	UPROPERTY()
	FVector4 ColorSaturationMidtones = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorContrastMidtones = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGammaMidtones = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGainMidtones = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorOffsetMidtones = FVector4(0, 0, 0, 0);
	UPROPERTY()
	FVector4 ColorSaturationHighlights = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorContrastHighlights = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGammaHighlights = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorGainHighlights = FVector4(1, 1, 1, 1);
	UPROPERTY()
	FVector4 ColorOffsetHighlights = FVector4(0, 0, 0, 0);
	UPROPERTY()
	float ColorCorrectionHighlightsMin = 0.5f;
	UPROPERTY()
	float ColorCorrectionShadowsMax = 0.09f;
	UPROPERTY()
	float BlueCorrection = 0.6f;
	UPROPERTY()
	float ExpandGamut = 1.f;
	UPROPERTY()
	FLinearColor SceneColorTint = FLinearColor::White;
	UPROPERTY()
	float FilmSlope = 0.88f;
	UPROPERTY()
	float FilmToe = 0.55f;
	UPROPERTY()
	float FilmShoulder = 0.26f;
	UPROPERTY()
	float FilmBlackClip = 0.f;
	UPROPERTY()
	float FilmWhiteClip = 0.04f;
};
