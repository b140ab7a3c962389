#include "Decor/QPBuildableLightsControlPanel.h"

#include "Net/Replication.h"
#include "TimerManager.h"

void AQPBuildableLightsControlPanel::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableLightsControlPanel, mLightControlData);
	DOREPLIFETIME(AQPBuildableLightsControlPanel, mIsEnabled);
}

void AQPBuildableLightsControlPanel::SetLightControlData(FLightSourceControlData data)
{
	mLightControlData = data;
	MarkChanged(mLightControlData);
}

void AQPBuildableLightsControlPanel::SetLightDataOnControlledLights(FLightSourceControlData data)
{
	SetLightControlData(data);
	if (GetWorldTimerManager().IsTimerActive(mLampsTimer))
	{
		mPendingLampData = data;
	}
	else
	{
		SetLamps(data);
	}
}

void AQPBuildableLightsControlPanel::SetLamps(const FLightSourceControlData& data)
{
	// Minimum time between two changes, in seconds, because a panel may control thousands of lamps.
	constexpr float interval = 0.1f;
	GetWorldTimerManager().SetTimer(mLampsTimer, this, &AQPBuildableLightsControlPanel::SetPendingLamps, interval, false);
	for (AQPBuildable* const building : GetControlledBuildables(AQPBuildable::StaticClass()))
	{
		if (AQPBuildableLightSource* const light = Cast<AQPBuildableLightSource>(building))
		{
			light->SetLightControlData(data);
		}
	}
}

void AQPBuildableLightsControlPanel::SetPendingLamps()
{
	if (mPendingLampData)
	{
		SetLamps(*Exchange(mPendingLampData, {}));
	}
}

void AQPBuildableLightsControlPanel::SetLightEnabled(bool isEnabled)
{
	if (isEnabled != mIsEnabled)
	{
		mIsEnabled = isEnabled;
		MarkChanged(mIsEnabled);
		OnLightControlPanelStateChanged.Broadcast(mIsEnabled);
	}
}
