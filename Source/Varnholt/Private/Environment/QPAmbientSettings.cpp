#include "Environment/QPAmbientSettings.h"

#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkRtpc.h"

static void Post(UAkComponent* audioComponent, UAkAudioEvent* event)
{
	check(audioComponent);
	if (event)
	{
		audioComponent->PostAkEvent(event);
	}
}

void UQPAmbientSettings::OnEnterOuterVolume_Implementation(UAkComponent* audioComponent) const
{
	Post(audioComponent, mOnEnterOuterVolumeEvent);
}

void UQPAmbientSettings::OnExitOuterVolume_Implementation(UAkComponent* audioComponent) const
{
	Post(audioComponent, mOnExitOuterVolumeEvent);
}

void UQPAmbientSettings::OnEnterInnerVolume_Implementation(UAkComponent* audioComponent) const
{
	if (mOnEnterInnerVolumeEvent && mCaveRTPC)
	{
		audioComponent->SetRTPCValue(mCaveRTPC, mCaveRTPCValue, 0, FString());
	}
	Post(audioComponent, mOnEnterInnerVolumeEvent);
}

void UQPAmbientSettings::OnExitInnerVolume_Implementation(UAkComponent* audioComponent) const
{
	if (mOnExitInnerVolumeEvent && mCaveRTPC)
	{
		audioComponent->SetRTPCValue(mCaveRTPC, 0.f, 0, FString());
	}
	Post(audioComponent, mOnExitInnerVolumeEvent);
}
