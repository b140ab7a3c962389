#include "Environment/QPAmbientVolume.h"

#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Components/BrushComponent.h"
#include "Environment/QPAmbientSettings.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPWorldSettings.h"

AQPAmbientVolume::AQPAmbientVolume(const FObjectInitializer& initializer) : Super(initializer)
{
	GetBrushComponent()->SetCollisionProfileName(TEXT("NoCollision"));
	mAudioComponent = CreateDefaultSubobject<UAkComponent>(TEXT("AudioComponent"));
	mAudioComponent->SetupAttachment(RootComponent);
}

void AQPAmbientVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mAmbientVolumes.AddUnique(this);
	}
}

void AQPAmbientVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mAmbientVolumes.Remove(this);
	}
}

void AQPAmbientVolume::BeginPlay()
{
	constexpr float Margin = 500.f;
	Super::BeginPlay();
	if (const float closeDistance = GetCloseDistance())
	{
		mSignificanceRange = closeDistance + Margin;
	}
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPAmbientVolume::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason != EEndPlayReason::Quit)
	{
		UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	}
	Super::EndPlay(reason);
}

const UQPAmbientSettings* AQPAmbientVolume::GetAmbientSettings() const
{
	return mAmbientSettings.GetDefaultObject();
}

float AQPAmbientVolume::GetCloseDistance() const
{
	const UQPAmbientSettings* const settings = GetAmbientSettings();
	const UAkAudioEvent* const event = settings ? settings->GetEnterOuterVolumeEvent() : nullptr;
	return event ? event->MaxAttenuationRadius * mAudioComponent->AttenuationScalingFactor + mAdditionalAttenuationDistance : 0.f;
}

void AQPAmbientVolume::SetCameraIsClose(bool isClose)
{
	if (Exchange(mIsCameraClose, isClose) != isClose)
	{
		isClose ? GetAmbientSettings()->OnEnterOuterVolume(mAudioComponent)
				: GetAmbientSettings()->OnExitOuterVolume(mAudioComponent);
	}
}

void AQPAmbientVolume::SetCameraIsInside(bool isInside)
{
	if (Exchange(mIsCameraInside, isInside) != isInside)
	{
		isInside ? GetAmbientSettings()->OnEnterInnerVolume(mAudioComponent)
				 : GetAmbientSettings()->OnExitInnerVolume(mAudioComponent);
	}
}

float AQPAmbientVolume::GetSignificanceRange()
{
	return float(GetBounds().SphereRadius) + mSignificanceRange;
}

void AQPAmbientVolume::GainedSignificance_Native()
{
	if (!mIsSignificant)
	{
		Execute_GainedSignificance(this);
	}
}

void AQPAmbientVolume::LostSignificance_Native()
{
	if (mIsSignificant)
	{
		Execute_LostSignificance(this);
	}
}

void AQPAmbientVolume::GainedSignificance_Implementation()
{
	mIsSignificant = true;
	if (!mAudioComponent->IsRegistered())
	{
		mAudioComponent->RegisterComponent();
		mAudioComponent->Activate(true);
	}
}

void AQPAmbientVolume::LostSignificance_Implementation()
{
	mIsSignificant = false;
	if (GetAmbientSettings())
	{
		// Reset here, because the camera may still be marked as near or inside if the player was teleported away.
		SetCameraIsInside(false);
		SetCameraIsClose(false);
	}
	if (IsValid(mAudioComponent) && mAudioComponent->IsRegistered())
	{
		mAudioComponent->Deactivate();
		mAudioComponent->UnregisterComponent();
	}
}
