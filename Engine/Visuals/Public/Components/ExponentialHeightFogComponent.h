#pragma once

#include "Components/SceneComponent.h"
#include "ExponentialHeightFogComponent.generated.h"

/** Additional fog layer at another height. */
USTRUCT()
struct FExponentialHeightFogData
{
	GENERATED_BODY()

	UPROPERTY()
	float FogDensity = 0.f;
	UPROPERTY()
	float FogHeightFalloff = 0.2f;
	UPROPERTY()
	float FogHeightOffset = 0.f;
};

/** Fog that becomes thinner as the height increases. FogDensity is its density at the height of the component. */
UCLASS()
class ENGINE_API UExponentialHeightFogComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetFogDensity(float value) { FogDensity = value; }
	void SetFogHeightFalloff(float value) { FogHeightFalloff = value; }
	void SetFogMaxOpacity(float value) { FogMaxOpacity = value; }
	void SetStartDistance(float value) { StartDistance = value; }
	void SetFogCutoffDistance(float value) { FogCutoffDistance = value; }
	void SetFogInscatteringColor(FLinearColor value) { FogInscatteringLuminance = value; }
	void SetDirectionalInscatteringColor(FLinearColor value) { DirectionalInscatteringLuminance = value; }
	void SetDirectionalInscatteringExponent(float value) { DirectionalInscatteringExponent = value; }
	void SetDirectionalInscatteringStartDistance(float value) { DirectionalInscatteringStartDistance = value; }
	void SetFullyDirectionalInscatteringColorDistance(float value) { FullyDirectionalInscatteringColorDistance = value; }
	void SetNonDirectionalInscatteringColorDistance(float value) { NonDirectionalInscatteringColorDistance = value; }
	void SetSecondFogDensity(float value) { SecondFogData.FogDensity = value; }
	void SetSecondFogHeightFalloff(float value) { SecondFogData.FogHeightFalloff = value; }
	void SetSecondFogHeightOffset(float value) { SecondFogData.FogHeightOffset = value; }

	UPROPERTY()
	float FogDensity = 0.02f;
	UPROPERTY()
	float FogHeightFalloff = 0.2f;
	UPROPERTY()
	FExponentialHeightFogData SecondFogData;
	UPROPERTY()
	FLinearColor FogInscatteringLuminance = FLinearColor::Black;
	UPROPERTY()
	float FullyDirectionalInscatteringColorDistance = 100000.f;
	UPROPERTY()
	float NonDirectionalInscatteringColorDistance = 1000.f;
	UPROPERTY()
	float DirectionalInscatteringExponent = 4.f;
	UPROPERTY()
	float DirectionalInscatteringStartDistance = 10000.f;
	UPROPERTY()
	FLinearColor DirectionalInscatteringLuminance = FLinearColor::Black;
	UPROPERTY()
	float FogMaxOpacity = 1.f;
	UPROPERTY()
	float StartDistance = 0.f;
	UPROPERTY()
	float FogCutoffDistance = 0.f;
};
