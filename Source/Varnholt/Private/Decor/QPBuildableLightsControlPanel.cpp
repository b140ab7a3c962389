#include "Decor/QPBuildableLightsControlPanel.h"

#include "Net/Replication.h"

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
	for (AQPBuildable* const building : GetControlledBuildables(AQPBuildable::StaticClass()))
	{
		if (AQPBuildableLightSource* const light = Cast<AQPBuildableLightSource>(building))
		{
			light->SetLightControlData(data);
		}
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
