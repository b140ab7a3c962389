#include "Environment/QPAmbientSoundSpline.h"

#include "AkAudioEvent.h"
#include "Components/SplineComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "NearEffects.h"
#include "Splines/QPSoundSplineComponent.h"

AQPAmbientSoundSpline::AQPAmbientSoundSpline()
{
	mSpline = CreateDefaultSubobject<USplineComponent>(TEXT("Spline"));
	RootComponent = mSpline;
	mSoundSpline = CreateDefaultSubobject<UQPSoundSplineComponent>(TEXT("SoundSpline"));
	mSoundSpline->SetupAttachment(mSpline);
	mSoundSpline->SetAutoActivate(false);
}

void AQPAmbientSoundSpline::BeginPlay()
{
	constexpr float Margin = 500.f;
	Super::BeginPlay();
	if (const UAkAudioEvent* const event = mSoundSpline->AkAudioEvent)
	{
		mSignificanceRange = event->MaxAttenuationRadius * mSoundSpline->AttenuationScalingFactor + Margin;
	}
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPAmbientSoundSpline::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

float AQPAmbientSoundSpline::GetSignificanceRange()
{
	return float(GetComponentsBoundingBox(true).GetExtent().GetMax()) + mSignificanceRange;
}

void AQPAmbientSoundSpline::GainedSignificance_Implementation()
{
	StartNearEffects(*this);
}

void AQPAmbientSoundSpline::LostSignificance_Implementation()
{
	StopNearEffects(*this);
}
