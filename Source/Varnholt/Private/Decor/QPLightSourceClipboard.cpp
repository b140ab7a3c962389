#include "Decor/QPLightSourceClipboard.h"

#include "Character/QPCharacterPlayer.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Engine/Engine.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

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

UQPLightSourceClipboardRCO* UQPLightSourceClipboardRCO::FindLocal(const UWorld* world)
{
	AQPPlayerController* const controller = Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(world));
	return controller && controller->GetPawn<AQPCharacterPlayer>()
			   ? controller->GetRemoteCallObjectOfClass<UQPLightSourceClipboardRCO>()
			   : nullptr;
}

/** Nobody blinds the others. */
static FLightSourceControlData AcceptPlayersData(FLightSourceControlData data)
{
	data.Intensity = FMath::IsFinite(data.Intensity) ? FMath::Clamp(data.Intensity, 0.f, 1.f) : 1.f;
	return data;
}

QP_SERVER_CALL(UQPLightSourceClipboardRCO, Server_PasteSettingsBuildableLight).WithBuildGun();
void UQPLightSourceClipboardRCO::Server_PasteSettingsBuildableLight_Implementation(
	AQPBuildableLightSource* lightSource, FLightSourceControlData data)
{
	if (IsInReachOfBuildGun(lightSource))
	{
		lightSource->SetLightControlData(AcceptPlayersData(data));
	}
}

QP_SERVER_CALL(UQPLightSourceClipboardRCO, Server_PasteSettingsControlPanel).WithBuildGun();
void UQPLightSourceClipboardRCO::Server_PasteSettingsControlPanel_Implementation(
	AQPBuildableLightsControlPanel* controlPanel, FLightSourceControlData data)
{
	if (IsInReachOfBuildGun(controlPanel))
	{
		controlPanel->SetLightDataOnControlledLights(AcceptPlayersData(data));
	}
}

// Lamps.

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
	else if (UQPLightSourceClipboardRCO* const calls = settings ? UQPLightSourceClipboardRCO::FindLocal(GetWorld()) : nullptr)
	{
		calls->Server_PasteSettingsBuildableLight(this, settings->mLightSourceControlData);
	}
	return settings != nullptr;
}

// Panels.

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
	else if (UQPLightSourceClipboardRCO* const calls = settings ? UQPLightSourceClipboardRCO::FindLocal(GetWorld()) : nullptr)
	{
		calls->Server_PasteSettingsControlPanel(this, settings->mLightSourceControlData);
	}
	return settings != nullptr;
}
