#pragma once

#include "Math/Color.h"
#include "UObject/ObjectMacros.h"
#include "QPFogSettings.generated.h"

/** Fog of a level. Heights and distances are in cm. An Override flag is true if a biome has set the value. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FExponentialFogSettings
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float FogHeight = 5000.f;
	UPROPERTY(EditAnywhere)
	float FogDensity = 0.02f;
	UPROPERTY(EditAnywhere)
	FLinearColor FogInscatteringLuminance = FLinearColor::Black;
	UPROPERTY(EditAnywhere)
	float FullyDirectionalInscatteringColorDistance = 100000.f;
	UPROPERTY(EditAnywhere)
	float NonDirectionalInscatteringColorDistance = 1000.f;
	UPROPERTY(EditAnywhere)
	float DirectionalInscatteringExponent = 4.f;
	UPROPERTY(EditAnywhere)
	float DirectionalInscatteringStartDistance = 10000.f;
	UPROPERTY(EditAnywhere)
	FLinearColor DirectionalInscatteringLuminance = FLinearColor::Black;
	UPROPERTY(EditAnywhere)
	float FogHeightFalloff = 0.2f;
	UPROPERTY(EditAnywhere)
	float FogMaxOpacity = 1.f;
	UPROPERTY(EditAnywhere)
	float StartDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float FogCutoffDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float SecondFogDensity = 0.f;
	UPROPERTY(EditAnywhere)
	float SecondFogHeightFalloff = 0.2f;
	UPROPERTY(EditAnywhere)
	float SecondFogHeightOffset = 0.f;

	bool OverrideFogHeight = false;
	bool OverrideFogDensity = false;
	bool OverrideFogInscatteringLuminance = false;
	bool OverrideFullyDirectionalInscatteringColorDistance = false;
	bool OverrideNonDirectionalInscatteringColorDistance = false;
	bool OverrideDirectionalInscatteringExponent = false;
	bool OverrideDirectionalInscatteringStartDistance = false;
	bool OverrideDirectionalInscatteringLuminance = false;
	bool OverrideFogHeightFalloff = false;
	bool OverrideFogMaxOpacity = false;
	bool OverrideStartDistance = false;
	bool OverrideFogCutoffDistance = false;
	bool OverrideSecondFogDensity = false;
	bool OverrideSecondFogHeightFalloff = false;
	bool OverrideSecondFogHeightOffset = false;
};
