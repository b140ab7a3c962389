#include "Decor/QPLightSourceClipboard.h"

#include "Decor/QPBuildableLightsControlPanel.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "UObject/Package.h"

UQPLightSourceClipboardSettings* UQPLightSourceClipboardSettings::Make(const FLightSourceControlData& data)
{
	UQPLightSourceClipboardSettings* const settings = NewObject<UQPLightSourceClipboardSettings>(GetTransientPackage());
	settings->mLightSourceControlData = data;
	return settings;
}

void UQPLightSourceClipboardRCO::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPLightSourceClipboardRCO, mForceNetField_UQPLightSourceClipboardRCO, COND_InitialOnly);
}

/** Limits the brightness, so that players cannot blind others. */
static FLightSourceControlData AcceptPlayersData(FLightSourceControlData data)
{
	data.Intensity = FMath::Clamp(data.Intensity, 0.f, 1.f);
	return data;
}

QP_SERVER_CALL(UQPLightSourceClipboardRCO, Server_PasteSettingsBuildableLight).WithBuildGun();
void UQPLightSourceClipboardRCO::Server_PasteSettingsBuildableLight_Implementation(
	AQPBuildableLightSource* lightSource, FLightSourceControlData data)
{
	if (IsValid(lightSource))
	{
		lightSource->SetLightControlData(AcceptPlayersData(data));
	}
}

QP_SERVER_CALL(UQPLightSourceClipboardRCO, Server_PasteSettingsControlPanel).WithBuildGun();
void UQPLightSourceClipboardRCO::Server_PasteSettingsControlPanel_Implementation(
	AQPBuildableLightsControlPanel* controlPanel, FLightSourceControlData data)
{
	if (IsValid(controlPanel))
	{
		controlPanel->SetLightDataOnControlledLights(AcceptPlayersData(data));
	}
}

TSubclassOf<UObject> AQPBuildableLightSource::GetClipboardMappingClass_Implementation()
{
	return UQPLightSourceClipboardSettings::StaticClass();
}

UQPFactoryClipboardSettings* AQPBuildableLightSource::CopySettings_Implementation()
{
	return UQPLightSourceClipboardSettings::Make(mLightControlData);
}

bool AQPBuildableLightSource::PasteSettings_Implementation(UQPFactoryClipboardSettings* clipboard)
{
	const UQPLightSourceClipboardSettings* const settings = Cast<UQPLightSourceClipboardSettings>(clipboard);
	if (settings && HasAuthority())
	{
		SetLightControlData(settings->mLightSourceControlData);
	}
	else if (auto* const calls = settings ? UQPRemoteCallObject::FindLocal<UQPLightSourceClipboardRCO>(GetWorld()) : nullptr)
	{
		calls->Server_PasteSettingsBuildableLight(this, settings->mLightSourceControlData);
	}
	return settings != nullptr;
}

TSubclassOf<UObject> AQPBuildableLightsControlPanel::GetClipboardMappingClass_Implementation()
{
	return UQPLightSourceClipboardSettings::StaticClass();
}

UQPFactoryClipboardSettings* AQPBuildableLightsControlPanel::CopySettings_Implementation()
{
	return UQPLightSourceClipboardSettings::Make(mLightControlData);
}

bool AQPBuildableLightsControlPanel::PasteSettings_Implementation(UQPFactoryClipboardSettings* clipboard)
{
	const UQPLightSourceClipboardSettings* const settings = Cast<UQPLightSourceClipboardSettings>(clipboard);
	if (settings && HasAuthority())
	{
		SetLightDataOnControlledLights(settings->mLightSourceControlData);
	}
	else if (auto* const calls = settings ? UQPRemoteCallObject::FindLocal<UQPLightSourceClipboardRCO>(GetWorld()) : nullptr)
	{
		calls->Server_PasteSettingsControlPanel(this, settings->mLightSourceControlData);
	}
	return settings != nullptr;
}
