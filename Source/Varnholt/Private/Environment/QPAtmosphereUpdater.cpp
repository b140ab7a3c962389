#include "Environment/QPAtmosphereUpdater.h"

#include "Components/ExponentialHeightFogComponent.h"
#include "Components/SkyAtmosphereComponent.h"
#include "Engine/Engine.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Environment/QPAtmosphereVolume.h"
#include "Environment/QPBiome.h"
#include "Environment/QPSkySettings.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreDelegates.h"
#include "QPBiomeLooks.h"

UQPAtmosphereUpdater* UQPAtmosphereUpdater::AtmosphereUpdaterStatic = nullptr;

static TAutoConsoleVariable<bool> DebugVolumes(
	TEXT("Atmosphere.DebugVolumes"), false, TEXT("Controls debugging of atmosphere volume blending"));

UQPAtmosphereUpdater::UQPAtmosphereUpdater()
{
	if (!HasAnyFlags(RF_ClassDefaultObject))
	{
		DebugVolumes->OnChangedDelegate().AddUObject(this, &UQPAtmosphereUpdater::AtmosphereDebuggingChanged);
		AtmosphereDebuggingChanged(DebugVolumes.AsVariable());
	}
}

void UQPAtmosphereUpdater::BeginDestroy()
{
	Super::BeginDestroy();
	DebugVolumes->OnChangedDelegate().RemoveAll(this);
	FCoreDelegates::OnGetOnScreenMessages.Remove(mOnScreenMessagesHandle);
}

void UQPAtmosphereUpdater::FinishDestroy()
{
	if (AtmosphereUpdaterStatic == this)
	{
		AtmosphereUpdaterStatic = nullptr;
	}
	Super::FinishDestroy();
}

void UQPAtmosphereUpdater::Tick(float)
{
	for (const FWorldContext& context : CastChecked<UEngine>(GetOuter())->GetWorldContexts())
	{
		if (ShouldUpdateWorld(context.World()))
		{
			UpdateWorld(*context.World());
		}
	}
}

bool UQPAtmosphereUpdater::ShouldUpdateWorld(const UWorld* world)
{
	return IsValid(world) && !world->bIsTearingDown &&
		   (world->WorldType == EWorldType::Game || world->WorldType == EWorldType::Editor ||
			   world->WorldType == EWorldType::PIE);
}

void UQPAtmosphereUpdater::UpdateWorld(UWorld& world)
{
	const AQPWorldSettings* const settings = Cast<AQPWorldSettings>(world.GetWorldSettings());
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(&world);
	if (!IsValid(settings) || !IsValid(time))
	{
		mBlendingVolumes.Empty();
		return;
	}
	const float hour = time->GetTimeOfDayHours();
	FExponentialFogSettings fog = settings->GetDefaultHeightFogSettings();
	FSkySphereSettings light;
	FSkyAtmosphereSettings air;
	AQPSkySphere* const sky = settings->GetSkySphere();
	if (sky)
	{
		sky->GetSkySphereSettings(hour, light);
	}
	const ULocalPlayer* const player = CastChecked<UEngine>(GetOuter())->GetFirstGamePlayer(&world);
	if (player && !player->LastViewLocation.ContainsNaN())
	{
		FindBlendingVolumes(*settings, player->LastViewLocation);
		for (const FAtmosphereVolumeBlend& blend : mBlendingVolumes)
		{
			const UQPBiome& biome = *blend.Volume->GetBiome();
			FExponentialFogSettings fogThere;
			FSkySphereSettings lightThere;
			FSkyAtmosphereSettings airThere;
			biome.GetFogSettings(hour, fogThere);
			biome.GetSkySphereSettings(hour, lightThere);
			biome.GetAtmosphereSettings(hour, airThere);
			InterpolateFogSettings(fog, fogThere, blend.Weight);
			InterpolateSkySphereSettings(light, lightThere, blend.Weight);
			InterpolateAtmosphereSettings(air, airThere, blend.Weight);
		}
		light.SunIntensity *= mDirectionalLightIntensityMultiplier;
		light.MoonIntensity *= mDirectionalLightIntensityMultiplier;
	}
	ApplyFogSettings(fog, *settings);
	if (sky)
	{
		sky->ApplySkySphereSettings(light);
	}
	ApplySkyAtmosphereSettings(air, *settings);
}

void UQPAtmosphereUpdater::FindBlendingVolumes(const AQPWorldSettings& settings, const FVector& viewpoint)
{
	mBlendingVolumes.Reset();
	for (AQPAtmosphereVolume* const volume : settings.mFogVolumes)
	{
		float distance = 0.f;
		if (!volume->IsHidden() && volume->GetBiome())
		{
			volume->EncompassesPoint(viewpoint, 0.f, &distance);
			if (distance >= 0.f && distance < volume->GetBlendDistance())
			{
				mBlendingVolumes.Add({volume, 1.f - distance / volume->GetBlendDistance()});
			}
		}
	}
	// Limits the total weight to 1. Volumes with low priority lose weight first, and those with equal priority by the same factor.
	float used = 0.f;
	for (int32 end = mBlendingVolumes.Num(); end > 0;)
	{
		const float priority = mBlendingVolumes[end - 1].Volume->GetPriority();
		int32 begin = end;
		float wanted = 0.f;
		while (begin > 0 && FMath::IsNearlyEqual(mBlendingVolumes[begin - 1].Volume->GetPriority(), priority))
		{
			wanted += mBlendingVolumes[--begin].Weight;
		}
		const float left = FMath::Max(1.f - used, 0.f);
		const float factor = wanted > left ? left / wanted : 1.f;
		for (int32 index = begin; index < end; ++index)
		{
			mBlendingVolumes[index].Weight *= factor;
		}
		used += wanted * factor;
		end = begin;
	}
}

template <typename T>
static void Blend(T& value, const T& other, bool isSet, float weight)
{
	if (isSet)
	{
		value += (other - value) * weight;
	}
}

#define BLEND(Look) Blend(settings.Look, other.Look, other.Override##Look, weight);

void UQPAtmosphereUpdater::InterpolateFogSettings(
	FExponentialFogSettings& settings, const FExponentialFogSettings& other, float weight)
{
	FOG_LOOKS(BLEND)
}

void UQPAtmosphereUpdater::InterpolateSkySphereSettings(
	FSkySphereSettings& settings, const FSkySphereSettings& other, float weight)
{
	SUN_AND_MOON_LOOKS(BLEND)
}

void UQPAtmosphereUpdater::InterpolateAtmosphereSettings(
	FSkyAtmosphereSettings& settings, const FSkyAtmosphereSettings& other, float weight)
{
	AIR_LOOKS(BLEND)
}

#undef BLEND

void UQPAtmosphereUpdater::ApplyFogSettings(const FExponentialFogSettings& fog, const AQPWorldSettings& world)
{
	AExponentialHeightFog* const actor = world.GetExponentialHeightFog();
	if (!actor)
	{
		return;
	}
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

void UQPAtmosphereUpdater::ApplySkyAtmosphereSettings(const FSkyAtmosphereSettings& air, const AQPWorldSettings& world)
{
	if (const ASkyAtmosphere* const actor = world.GetSkyAtmosphere())
	{
		USkyAtmosphereComponent& component = *actor->GetComponent();
#define APPLY(Look) component.Set##Look(air.Look);
		AIR_LOOKS(APPLY)
#undef APPLY
	}
}

void UQPAtmosphereUpdater::AtmosphereDebuggingChanged(IConsoleVariable* variable)
{
	if (variable->GetBool() == mIsDebuggingVolumes)
	{
		return;
	}
	mIsDebuggingVolumes = variable->GetBool();
	if (!mIsDebuggingVolumes)
	{
		FCoreDelegates::OnGetOnScreenMessages.Remove(mOnScreenMessagesHandle);
		return;
	}
	mOnScreenMessagesHandle = FCoreDelegates::OnGetOnScreenMessages.AddWeakLambda(this,
		[this](FCoreDelegates::FSeverityMessageMap& messages)
		{
			const auto add = [&messages](const FString& line)
			{ messages.Add(FCoreDelegates::EOnScreenMessageSeverity::Info, FText::FromString(line)); };
			if (mBlendingVolumes.IsEmpty())
			{
				add(TEXT("Not affected by any atmosphere volumes"));
				return;
			}
			add(FString::Printf(TEXT("Affected by the following %i atmosphere volumes:"), mBlendingVolumes.Num()));
			for (const FAtmosphereVolumeBlend& blend : mBlendingVolumes)
			{
				const AQPAtmosphereVolume* const volume = blend.Volume.Get();
				if (blend.Weight > 0.f)
				{
					add(volume ? FString::Printf(TEXT("Blend: %.01f %%, Priority: %.02f, Volume: %s"), blend.Weight * 100.f,
									 volume->GetPriority(), *volume->GetName())
							   : FString(TEXT("Invalid volume")));
				}
			}
		});
}
