#pragma once

#include "Components/SceneComponent.h"
#include "GameFramework/Info.h"
#include "SkyAtmosphereComponent.generated.h"

/**
 * Atmosphere in which air, dust and ozone scatter the light. The default values are those of the earth. Scattering and absorption scales
 * are per km. Exponential distributions are heights in km.
 */
UCLASS()
class ENGINE_API USkyAtmosphereComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetRayleighScatteringScale(float value) { RayleighScatteringScale = value; }
	void SetRayleighScattering(FLinearColor value) { RayleighScattering = value; }
	void SetRayleighExponentialDistribution(float value) { RayleighExponentialDistribution = value; }
	void SetMieScatteringScale(float value) { MieScatteringScale = value; }
	void SetMieScattering(FLinearColor value) { MieScattering = value; }
	void SetMieAbsorptionScale(float value) { MieAbsorptionScale = value; }
	void SetMieAbsorption(FLinearColor value) { MieAbsorption = value; }
	void SetMieAnisotropy(float value) { MieAnisotropy = value; }
	void SetMieExponentialDistribution(float value) { MieExponentialDistribution = value; }
	void SetOtherAbsorptionScale(float value) { OtherAbsorptionScale = value; }
	void SetOtherAbsorption(FLinearColor value) { OtherAbsorption = value; }

	UPROPERTY()
	float RayleighScatteringScale = 0.0331f;
	UPROPERTY()
	FLinearColor RayleighScattering = FLinearColor(0.175287f, 0.409607f, 1.f);
	UPROPERTY()
	float RayleighExponentialDistribution = 8.f;
	UPROPERTY()
	float MieScatteringScale = 0.003996f;
	UPROPERTY()
	FLinearColor MieScattering = FLinearColor::White;
	UPROPERTY()
	float MieAbsorptionScale = 0.000444f;
	UPROPERTY()
	FLinearColor MieAbsorption = FLinearColor::White;
	/** Main direction in which dust scatters the light. 1 is forward, -1 is back towards the light, and 0 is evenly in all directions. */
	UPROPERTY()
	float MieAnisotropy = 0.8f;
	UPROPERTY()
	float MieExponentialDistribution = 1.2f;
	UPROPERTY()
	float OtherAbsorptionScale = 0.001881f;
	UPROPERTY()
	FLinearColor OtherAbsorption = FLinearColor(0.345561f, 1.f, 0.045189f);
};

UCLASS()
class ENGINE_API ASkyAtmosphere : public AInfo
{
	GENERATED_BODY()

public:
	explicit ASkyAtmosphere(const FObjectInitializer& initializer = FObjectInitializer::Get());

	USkyAtmosphereComponent* GetComponent() const { return SkyAtmosphereComponent; }

private:
	UPROPERTY()
	TObjectPtr<USkyAtmosphereComponent> SkyAtmosphereComponent;
};
