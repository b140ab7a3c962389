#include "Environment/QPAtmosphereVolume.h"

#include "Components/BrushComponent.h"
#include "Engine/World.h"
#include "Environment/QPBiome.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPWorldSettings.h"

AQPAtmosphereVolume::AQPAtmosphereVolume(const FObjectInitializer& initializer) : Super(initializer)
{
	GetBrushComponent()->SetCollisionProfileName(TEXT("NoCollision"));
	mBiome = CreateDefaultSubobject<UQPBiome>(TEXT("Biome"));
}

void AQPAtmosphereVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	GetWorld()->InsertPostProcessVolume(this);
	AQPWorldSettings* const settings = AQPWorldSettings::Get(this);
	if (settings && !settings->mFogVolumes.Contains(this))
	{
		int32 place = 0;
		while (place < settings->mFogVolumes.Num() && settings->mFogVolumes[place]->GetPriority() <= mPriority)
		{
			++place;
		}
		settings->mFogVolumes.Insert(this, place);
	}
}

void AQPAtmosphereVolume::PostUnregisterAllComponents()
{
	if (UWorld* const world = GetWorld())
	{
		world->RemovePostProcessVolume(this);
	}
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mFogVolumes.Remove(this);
	}
}

FPostProcessVolumeProperties AQPAtmosphereVolume::GetProperties() const
{
	mPostProcessSettings = FPostProcessSettings();
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(this);
	if (time && mBiome)
	{
		mBiome->GetPostProcessSettings(time->GetTimeOfDayHours(), mPostProcessSettings);
	}
	return {&mPostProcessSettings, mPriority, mBlendDistance, mBlendWeight, !IsHidden(), false};
}
