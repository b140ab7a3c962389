#pragma once

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Decor/QPBuildableLightSource.h"
#include "Player/QPRemoteCallObject.h"
#include "QPLightSourceClipboard.generated.h"

class AQPBuildableLightsControlPanel;

/** Light settings that players copy between lights and control panels. */
UCLASS()
class VARNHOLT_API UQPLightSourceClipboardSettings : public UQPFactoryClipboardSettings
{
	GENERATED_BODY()
public:
	static UQPLightSourceClipboardSettings* Make(const FLightSourceControlData& data);

	UPROPERTY(BlueprintReadWrite)
	FLightSourceControlData mLightSourceControlData;
};

/** Sends pasted settings from a player to the server. */
UCLASS()
class VARNHOLT_API UQPLightSourceClipboardRCO : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// The server accepts these calls only for buildings within reach of the build gun

	UFUNCTION(Server, Reliable)
	void Server_PasteSettingsBuildableLight(AQPBuildableLightSource* lightSource, FLightSourceControlData data);
	UFUNCTION(Server, Reliable)
	void Server_PasteSettingsControlPanel(AQPBuildableLightsControlPanel* controlPanel, FLightSourceControlData data);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPLightSourceClipboardRCO = false;
};
