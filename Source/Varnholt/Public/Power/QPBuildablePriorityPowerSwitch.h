#pragma once

#include "Power/QPBuildableCircuitSwitch.h"
#include "QPBuildablePriorityPowerSwitch.generated.h"

class AQPPriorityPowerSwitchInfo;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPriorityChanged, int32, newPriority);

/**
 * A switch that its circuit group turns off when power is short. Switches with the highest priority value are turned off first. Those with
 * priority 0 are never turned off.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePriorityPowerSwitch : public AQPBuildableCircuitSwitch
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe) override;
	void AcceptCircuitGroup(UQPPowerCircuitGroup* circuitGroup) override;
	using Super::AcceptCircuitGroup;

	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetPriority(int32 priority);
	UFUNCTION(BlueprintPure)
	int32 GetPriority() const { return mPriority; }
	/** Replicated data for the user interface. */
	UFUNCTION(BlueprintPure)
	AQPPriorityPowerSwitchInfo* GetInfo() const { return mInfo; }

	/** Broadcast on the server and on clients. */
	UPROPERTY(BlueprintAssignable)
	FOnPriorityChanged mOnPriorityChanged;

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void OnPriorityChanged(int32 newPriority);

private:
	void EnsureInfoCreated();
	UFUNCTION()
	void OnRep_Priority();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Priority)
	int32 mPriority = 0;
	UPROPERTY(Replicated)
	TObjectPtr<AQPPriorityPowerSwitchInfo> mInfo;
};
