#pragma once

#include "Power/QPCircuitConnectionComponent.h"
#include "QPPowerConnectionComponent.generated.h"

class UQPPowerCircuit;
class UQPPowerInfoComponent;

/** Which wires may be fastened. */
UENUM(BlueprintType)
enum class EPowerConnectionType : uint8
{
	PCT_Default,
	PCT_PowerTower,
	PCT_Any
};

/** A connection through which power flows, for the building whose power info it has. A pole's has none. */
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
	/** Whether its circuit has. */
	UFUNCTION(BlueprintPure)
	bool HasPower() const { return mHasPower; }

	/** Run when that changes; for the building. */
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
	/** Hears no longer of the power of the circuit where it was. */
	void LeavePowerCircuit();

	/** The circuit that tells it, and its place among those who are told. */
	TWeakObjectPtr<UQPPowerCircuit> mHeardCircuit;
	int32 mIndexInListeners = INDEX_NONE;
	UPROPERTY()
	bool mHasPower = false;
};
