#include "Components/DirectionalLightComponent.h"
#include "Components/ExponentialHeightFogComponent.h"
#include "Components/SkyAtmosphereComponent.h"
#include "Components/SkyLightComponent.h"
#include "Components/SpotLightComponent.h"
#include "Engine/DirectionalLight.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/SkyLight.h"

void ULightComponentBase::SetCastShadows(bool cast)
{
	CastShadows = cast;
	MarkRenderStateDirty();
}

void ULightComponent::SetIntensity(float intensity)
{
	Intensity = intensity;
}

void ULightComponent::SetLightColor(FLinearColor color, bool srgb)
{
	LightColor = color.ToFColor(srgb);
}

void ULightComponent::SetLightFunctionMaterial(UMaterialInterface* material)
{
	LightFunctionMaterial = material;
	MarkRenderStateDirty();
}

void ULocalLightComponent::SetAttenuationRadius(float radius)
{
	AttenuationRadius = radius;
}

void UPointLightComponent::SetLightFalloffExponent(float exponent)
{
	LightFalloffExponent = exponent;
}

void UPointLightComponent::SetUseInverseSquaredFalloff(bool use)
{
	bUseInverseSquaredFalloff = use;
	MarkRenderStateDirty();
}

void USpotLightComponent::SetInnerConeAngle(float angle)
{
	InnerConeAngle = angle;
}

void USpotLightComponent::SetOuterConeAngle(float angle)
{
	OuterConeAngle = angle;
}

void USkyLightComponent::SetIntensity(float intensity)
{
	Intensity = intensity;
}

void USkyLightComponent::SetLightColor(FLinearColor color)
{
	LightColor = color.ToFColor(true);
}

void USkyLightComponent::SetOcclusionTint(const FColor& tint)
{
	OcclusionTint = tint;
}

ADirectionalLight::ADirectionalLight(const FObjectInitializer& initializer) : Super(initializer)
{
	LightComponent = CreateDefaultSubobject<UDirectionalLightComponent>(TEXT("LightComponent0"));
	RootComponent = LightComponent;
}

ASkyLight::ASkyLight(const FObjectInitializer& initializer) : Super(initializer)
{
	LightComponent = CreateDefaultSubobject<USkyLightComponent>(TEXT("SkyLightComponent0"));
	RootComponent = LightComponent;
}

AExponentialHeightFog::AExponentialHeightFog(const FObjectInitializer& initializer) : Super(initializer)
{
	Component = CreateDefaultSubobject<UExponentialHeightFogComponent>(TEXT("HeightFogComponent0"));
	RootComponent = Component;
}

ASkyAtmosphere::ASkyAtmosphere(const FObjectInitializer& initializer) : Super(initializer)
{
	SkyAtmosphereComponent = CreateDefaultSubobject<USkyAtmosphereComponent>(TEXT("SkyAtmosphereComponent"));
	RootComponent = SkyAtmosphereComponent;
}
