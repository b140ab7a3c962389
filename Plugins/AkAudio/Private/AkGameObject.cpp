#include "AkGameObject.h"

#include "AkAudioDevice.h"
#include "AkRtpc.h"

UAkGameObject::UAkGameObject(const FObjectInitializer& initializer) : Super(initializer) {}

uint32 UAkGameObject::PostAkEvent(
	UAkAudioEvent* event, int32 callbackMask, const FOnAkPostEventCallback& callback, const FString&)
{
	FAkAudioDevice* const device = FAkAudioDevice::Get();
	return device ? device->Post(event, *this, callbackMask, callback) : 0;
}

uint32 UAkGameObject::PostAssociatedAkEvent(int32 callbackMask, const FOnAkPostEventCallback& callback)
{
	return PostAkEvent(AkAudioEvent, callbackMask, callback);
}

void UAkGameObject::SetRTPCValue(const UAkRtpc* parameter, float value, int32, const FString& name)
{
	if (FAkAudioDevice* const device = FAkAudioDevice::Get())
	{
		device->SetParameter(GetParameterName(parameter, name), value, this);
	}
}

void UAkGameObject::Stop()
{
	if (FAkAudioDevice* const device = HasActiveEvents() ? FAkAudioDevice::Get() : nullptr)
	{
		device->EndOn(*this, [](const FAkAudioDevice::FPlaying&) { return true; });
	}
}

void UAkGameObject::OnComponentDestroyed(bool destroyingHierarchy)
{
	if (FAkAudioDevice* const device = HasActiveEvents() ? FAkAudioDevice::Get() : nullptr)
	{
		device->EndOn(
			*this, [](const FAkAudioDevice::FPlaying& playing) { return playing.bIsEndless || !playing.bOutlivesObject; });
	}
	Super::OnComponentDestroyed(destroyingHierarchy);
}
