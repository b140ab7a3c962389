#pragma once

#include "Decor/QPBuildableLightSource.h"
#include "Engine/TimerHandle.h"
#include "Misc/Optional.h"
#include "Power/QPBuildableControlPanelHost.h"
#include "QPBuildableLightsControlPanel.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FLightControlPanelStateChanged, bool, isEnabled);

UCLASS(Abstract)
class VARNHOLT_API AQPBuildableLightsControlPanel : public AQPBuildableControlPanelHost
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UObject> GetClipboardMappingClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	UFUNCTION(BlueprintPure)
	FLightSourceControlData GetLightControlData() const { return mLightControlData; }
	UFUNCTION(BlueprintPure)
	bool IsLightEnabled() const { return mIsEnabled; }

	/** Changes only the settings that the panel shows. To change the lamps, call SetLightDataOnControlledLights. */
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void SetLightControlData(FLightSourceControlData data);
	/** Changes the panel and its lamps. While a player drags a slider, the lamps follow ten times per second. */
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void SetLightDataOnControlledLights(FLightSourceControlData data);
	/** Changes only the state of the panel. The lamps are switched by listeners of OnLightControlPanelStateChanged. */
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void SetLightEnabled(bool isEnabled);

	UPROPERTY(BlueprintAssignable)
	FLightControlPanelStateChanged OnLightControlPanelStateChanged;

protected:
	UFUNCTION()
	virtual void OnRep_IsEnabled() { OnLightControlPanelStateChanged.Broadcast(mIsEnabled); }

private:
	void SetLamps(const FLightSourceControlData& data);
	void SetPendingLamps();

	UPROPERTY(SaveGame, Replicated)
	FLightSourceControlData mLightControlData;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsEnabled)
	bool mIsEnabled = true;
	/** Active for a moment after the lamps were changed. Until then, further changes wait in mPendingLampData. */
	FTimerHandle mLampsTimer;
	TOptional<FLightSourceControlData> mPendingLampData;
};
