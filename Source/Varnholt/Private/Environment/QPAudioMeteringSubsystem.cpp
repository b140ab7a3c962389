#include "Environment/QPAudioMeteringSubsystem.h"

#include "AkAudioDevice.h"
#include "UObject/ObjectGlobals.h"

UQPAudioBusMonitor* UQPAudioMeteringSubsystem::GetAudioBusMonitor(const FString& busName)
{
	TObjectPtr<UQPAudioBusMonitor>& monitor = mRegisteredMonitors.FindOrAdd(busName);
	if (!monitor)
	{
		monitor = NewObject<UQPAudioBusMonitor>(this);
		monitor->BusName = busName;
		monitor->SetMeteringFlags(monitor->MeteringFlags);
	}
	return monitor;
}

void UQPAudioBusMonitor::SetMeteringFlags(EAkMeteringFlags flags)
{
	MeteringFlags = flags;
	if (FAkAudioDevice* const device = FAkAudioDevice::Get())
	{
		device->RegisterBusMeteringDelegate(BusName, flags, this);
	}
}

void UQPAudioBusMonitor::OnBusMetering(const FString&, const FAkBusMeteringInfo& info)
{
	OnBusMeteringInfoUpdate.Broadcast(info);
	OnBusMeteringInfoUpdateNative.Broadcast(info);
}
