#pragma once

#include "Power/QPCircuitConnectionComponent.h"
#include "QPPowerConnectionComponent.generated.h"

class UQPPowerCircuit;
class UQPPowerInfoComponent;

/** Kinds of wires that can be attached to a power connection. */
UENUM(BlueprintType)
enum class EPowerConnectionType : uint8
{
	PCT_Default,
	PCT_PowerTower,
	PCT_Any
};

/** Circuit connection for power. Stores a pointer to the power info of its building, which is null for poles. */
UCLASS()
class VARNHOLT_API UQPPowerConnectionComponent : public UQPCircuitConnectionComponent
{
	GENERATED_BODY()
public:
	UQPPowerConnectionComponent();

	void OnUnregister() override;

	UFUNCTION(BlueprintPure)
	UQPPowerInfoComponent* GetPowerInfo() const { return mPowerInfo; }
	UFUNCTION(BlueprintCallable)
	void SetPowerInfo(UQPPowerInfoComponent* powerInfo);
	UFUNCTION(BlueprintPure)
	UQPPowerCircuit* GetPowerCircuit() const;
	UFUNCTION(BlueprintPure)
	EPowerConnectionType GetPowerConnectionType() const { return mPowerConnectionType; }
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }

	/** Bound by the building. */
	TDelegate<void(bool)> mOnHasPowerChanged;

protected:
	void OnCircuitIDChanged() override;

	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> mPowerInfo;
	UPROPERTY(EditDefaultsOnly)
	EPowerConnectionType mPowerConnectionType = EPowerConnectionType::PCT_Default;

private:
	friend class UQPPowerCircuit;

	void OnCircuitHasPowerChanged(bool hasPower);
	/** Stops listening to mObservedCircuit. */
	void LeavePowerCircuit();

	TWeakObjectPtr<UQPPowerCircuit> mObservedCircuit;
	int32 mIndexInListeners = INDEX_NONE;
	UPROPERTY()
	bool mHasPower = false;
};
