#include "Environment/QPAtmosphereUpdater.h"

#include "Components/ExponentialHeightFogComponent.h"
#include "Engine/Engine.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"

UQPAtmosphereUpdater* UQPAtmosphereUpdater::AtmosphereUpdaterStatic = nullptr;

void UQPAtmosphereUpdater::Tick(float)
{
	for (const FWorldContext& context : CastChecked<UEngine>(GetOuter())->GetWorldContexts())
	{
		const UWorld* const world = context.World();
		const AQPWorldSettings* const settings =
			world && !world->bIsTearingDown ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
		if (settings)
		{
			ApplyFogSettings(*settings);
		}
	}
}

void UQPAtmosphereUpdater::ApplyFogSettings(const AQPWorldSettings& settings)
{
	AExponentialHeightFog* const actor = settings.GetExponentialHeightFog();
	if (!actor)
	{
		return;
	}
	const FExponentialFogSettings& fog = settings.GetDefaultHeightFogSettings();
	UExponentialHeightFogComponent& component = *actor->GetComponent();
	component.SetFogDensity(fog.FogDensity);
	component.SetFogInscatteringColor(fog.FogInscatteringLuminance);
	component.SetFullyDirectionalInscatteringColorDistance(fog.FullyDirectionalInscatteringColorDistance);
	component.SetNonDirectionalInscatteringColorDistance(fog.NonDirectionalInscatteringColorDistance);
	component.SetDirectionalInscatteringExponent(fog.DirectionalInscatteringExponent);
	component.SetDirectionalInscatteringStartDistance(fog.DirectionalInscatteringStartDistance);
	component.SetDirectionalInscatteringColor(fog.DirectionalInscatteringLuminance);
	component.SetFogHeightFalloff(fog.FogHeightFalloff);
	component.SetFogMaxOpacity(fog.FogMaxOpacity);
	component.SetStartDistance(fog.StartDistance);
	component.SetFogCutoffDistance(fog.FogCutoffDistance);
	component.SetSecondFogDensity(fog.SecondFogDensity);
	component.SetSecondFogHeightFalloff(fog.SecondFogHeightFalloff);
	component.SetSecondFogHeightOffset(fog.SecondFogHeightOffset);
	const FVector location = actor->GetActorLocation();
	actor->SetActorLocation(FVector(location.X, location.Y, fog.FogHeight));
}

void UQPAtmosphereUpdater::FinishDestroy()
{
	if (AtmosphereUpdaterStatic == this)
	{
		AtmosphereUpdaterStatic = nullptr;
	}
	Super::FinishDestroy();
}
