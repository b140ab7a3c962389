#pragma once

#include "Buildables/QPBuildingTagInterface.h"
#include "Power/QPBuildableCircuitBridge.h"
#include "QPBuildableCircuitSwitch.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCircuitSwitchPropertyChanged);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCircuitSwitchBuildingTagChanged, bool, hasBuildingTag, const FString&, buildingTag);

/** A bridge that players switch on and off. They can also give it a name. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableCircuitSwitch : public AQPBuildableCircuitBridge, public IQPBuildingTagInterface
{
	GENERATED_BODY()
public:
	AQPBuildableCircuitSwitch();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe) override;

	UFUNCTION(BlueprintPure)
	bool IsSwitchOn() const { return mIsSwitchOn; }
	bool IsBridgeActive() const override { return mIsSwitchOn; }
	UFUNCTION(BlueprintPure)
	bool IsSwitchConnected() const { return mIsBridgeConnected; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetSwitchOn(bool isOn);

	FString GetBuildingTag_Implementation() const override { return mBuildingTag; }
	void SetBuildingTag_Implementation(const FString& buildingTag) override;
	bool HasBuildingTag_Implementation() const override { return mHasBuildingTag; }
	void SetHasBuildingTag_Implementation(bool hasBuildingTag) override;

	// Broadcast on the server and on clients

	UPROPERTY(BlueprintAssignable)
	FOnCircuitSwitchPropertyChanged mOnIsSwitchOnChanged;
	UPROPERTY(BlueprintAssignable)
	FOnCircuitSwitchPropertyChanged mOnIsConnectedChanged;
	UPROPERTY(BlueprintAssignable)
	FOnCircuitSwitchBuildingTagChanged mOnBuildingTagChanged;

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void OnIsSwitchOnChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void OnIsSwitchConnectedChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void OnBuildingTagChanged(bool hasBuildingTag, const FString& buildingTag);

	UFUNCTION()
	void OnRep_IsSwitchOn();
	void OnRep_IsBridgeConnected() override;
	UFUNCTION()
	void OnRep_BuildingTag();
	UFUNCTION()
	void OnRep_HasBuildingTag() { OnRep_BuildingTag(); }

private:
	void BroadcastProductionStatus();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_IsSwitchOn)
	bool mIsSwitchOn = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_HasBuildingTag)
	bool mHasBuildingTag = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BuildingTag)
	FString mBuildingTag;
};
