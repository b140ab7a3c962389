#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableLightSource.generated.h"

class UQPPowerInfoComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBuildableLightSourceStateChanged, bool, isEnabled);

USTRUCT(BlueprintType)
struct VARNHOLT_API FLightSourceControlData
{
	GENERATED_BODY()

	/** Index in the color palette that all lights share. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	int32 ColorSlotIndex = 0;
	/** From 0 to 1. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	float Intensity = 1.f;
	/** True to switch the light off during the day. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	bool IsTimeOfDayAware = false;
};

/**
 * A lamp, which consumes power while it is on.
 *
 * The server switches it. Each computer shows a pooled light component with the values from IQPPoolDataReaderInterface.
 */
UCLASS()
class VARNHOLT_API AQPBuildableLightSource : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableLightSource();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float GetEmissivePower() const override { return mHasPower ? 1.f : 0.f; }
	bool GetPoolHandleInitialState() const override;

	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UObject> GetClipboardMappingClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	UFUNCTION(BlueprintPure)
	FLinearColor GetCurrentLightColor() const { return mCurrentLightColor; }
	UFUNCTION(BlueprintPure)
	float GetDefaultPowerConsumption() const { return mPowerConsumption; }
	UFUNCTION(BlueprintPure)
	FLightSourceControlData GetLightControlData() const { return mLightControlData; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }
	UFUNCTION(BlueprintPure)
	bool IsLightEnabled() const { return mIsEnabled; }
	/** True if the light is connected to a power circuit that has power, and whose fuse has not blown. */
	UFUNCTION(BlueprintPure)
	bool HasSufficientPowerConnection() const;
	/** True if the light is switched on, and it is night or the time is ignored. Ignores power. */
	UFUNCTION(BlueprintPure)
	bool ShouldLightBeOn() const { return mIsEnabled && (!mLightControlData.IsTimeOfDayAware || !mIsDay); }

	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void SetLightEnabled(bool isEnabled);
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void SetLightControlData(FLightSourceControlData data);
	void OnLightColorSlotsUpdated(const TArray<FLinearColor>& colors);

	UPROPERTY(BlueprintAssignable)
	FBuildableLightSourceStateChanged OnBuildableLightSourceStateChanged;

protected:
	void OnBuildEffectFinished() override;

	UFUNCTION(BlueprintImplementableEvent)
	void OnLightControlDataSet(FLightSourceControlData data);
	UFUNCTION(BlueprintImplementableEvent)
	void OnTimeOfDayChangedEvent(bool isDay);
	UFUNCTION(BlueprintImplementableEvent)
	void OnUpdateMeshInfo(bool isOn);

	UFUNCTION()
	void OnRep_IsEnabled();
	UFUNCTION()
	void OnRep_LightControlData();
	UFUNCTION()
	void OnRep_HasPower() { UpdateMeshDataAndHandles(); }
	UFUNCTION()
	void OnRep_IsDay();

private:
	friend class AQPBuildableSubsystem;

	void OnHasPowerChanged(UQPPowerInfoComponent* powerInfo);
	UFUNCTION()
	void OnTimeOfDayChanged(bool isDay);
	void FollowTimeOfDay(bool isFollowing);
	void UpdatePowerConsumption();
	void UpdateCurrentLightColor();
	void UpdateMeshDataAndHandles();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsEnabled)
	bool mIsEnabled = true;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_LightControlData)
	FLightSourceControlData mLightControlData;
	UPROPERTY(Transient)
	FLinearColor mCurrentLightColor = FLinearColor::White;
	/** Power consumption while the light is on, in MW. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 1.f;
	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	UPROPERTY(ReplicatedUsing = OnRep_HasPower)
	bool mHasPower = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsDay)
	bool mIsDay = false;

	/** Index in the list of lights of AQPBuildableSubsystem. */
	int32 mIndexInLights = INDEX_NONE;
};
