#pragma once

#include "Power/QPBuildableCircuitSwitch.h"
#include "QPBuildablePriorityPowerSwitch.generated.h"

class AQPPriorityPowerSwitchInfo;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPriorityChanged, int32, newPriority);

/** Turned off by its group when power runs short: the highest priority first. One of 0 stays on. */
UCLASS()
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

	/** Server. */
	UFUNCTION(BlueprintCallable)
	void SetPriority(int32 priority);
	UFUNCTION(BlueprintPure)
	int32 GetPriority() const { return mPriority; }
	/** What windows show of it. */
	UFUNCTION(BlueprintPure)
	AQPPriorityPowerSwitchInfo* GetInfo() const { return mInfo; }

	/** Every machine. */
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
