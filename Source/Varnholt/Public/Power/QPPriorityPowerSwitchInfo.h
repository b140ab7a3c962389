#pragma once

#include "GameFramework/Info.h"
#include "QPPriorityPowerSwitchInfo.generated.h"

class AQPBuildablePriorityPowerSwitch;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSwitchNameChanged, const FString&, newSwitchName);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnIsSwitchOnChanged, bool, isSwitchOn);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSwitchPriorityChanged, int32, newSwitchPriority);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnSwitchCircuitsChanged, int32, circuitGroupID0, int32, circuitGroupID1);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSwitchRemoved);

/** Replicated data of a priority switch, for all players at any distance. Created and destroyed by the switch on the server. */
UCLASS()
class VARNHOLT_API AQPPriorityPowerSwitchInfo : public AInfo
{
	GENERATED_BODY()
public:
	AQPPriorityPowerSwitchInfo();

	/** Has to be called before BeginPlay. */
	void Init(AQPBuildablePriorityPowerSwitch* prioritySwitch);
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void OnRemoved() const { mOnSwitchRemovedDelegate.Broadcast(); }

	// Changing the switch (server)

	UFUNCTION(BlueprintCallable)
	void SetPriority(int32 priority);
	UFUNCTION(BlueprintCallable)
	void SetSwitchOn(bool isOn);

	UFUNCTION(BlueprintPure)
	FString GetSwitchName() const { return mSwitchName; }
	UFUNCTION(BlueprintPure)
	int32 GetPriority() const { return mSwitchPriority; }
	UFUNCTION(BlueprintPure)
	bool IsSwitchOn() const { return mIsSwitchOn; }
	/** ID of the circuit group at the first connection of the switch. -1 while that connection belongs to no circuit. */
	UFUNCTION(BlueprintPure)
	int32 GetCircuitGroupID0() const { return mCircuitGroupID0; }
	UFUNCTION(BlueprintPure)
	int32 GetCircuitGroupID1() const { return mCircuitGroupID1; }

	UPROPERTY(BlueprintAssignable)
	FOnSwitchNameChanged mOnSwitchNameChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnIsSwitchOnChanged mOnIsSwitchOnChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnSwitchPriorityChanged mOnSwitchPriorityChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnSwitchCircuitsChanged mOnCircuitsChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnSwitchRemoved mOnSwitchRemovedDelegate;

private:
	UFUNCTION()
	void OnSwitchBuildingTagChanged(bool hasBuildingTag, const FString& buildingTag);
	UFUNCTION()
	void OnIsSwitchOnChanged();
	UFUNCTION()
	void OnSwitchPriorityChanged(int32 newPriority);
	UFUNCTION()
	void OnCircuitsChanged();
	UFUNCTION()
	void OnRep_SwitchName() const { mOnSwitchNameChangedDelegate.Broadcast(mSwitchName); }
	UFUNCTION()
	void OnRep_SwitchPriority() const { mOnSwitchPriorityChangedDelegate.Broadcast(mSwitchPriority); }
	UFUNCTION()
	void OnRep_IsSwitchOn() const { mOnIsSwitchOnChangedDelegate.Broadcast(mIsSwitchOn); }
	UFUNCTION()
	void OnRep_GroupIDX() const { mOnCircuitsChangedDelegate.Broadcast(mCircuitGroupID0, mCircuitGroupID1); }

	/** Null on clients. */
	TWeakObjectPtr<AQPBuildablePriorityPowerSwitch> mPrioritySwitch;
	UPROPERTY(ReplicatedUsing = OnRep_SwitchName)
	FString mSwitchName;
	UPROPERTY(ReplicatedUsing = OnRep_SwitchPriority)
	int32 mSwitchPriority = 0;
	UPROPERTY(ReplicatedUsing = OnRep_IsSwitchOn)
	bool mIsSwitchOn = false;
	UPROPERTY(ReplicatedUsing = OnRep_GroupIDX)
	int32 mCircuitGroupID0 = INDEX_NONE;
	UPROPERTY(ReplicatedUsing = OnRep_GroupIDX)
	int32 mCircuitGroupID1 = INDEX_NONE;
};
