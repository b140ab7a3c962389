#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/ScriptDelegates.h"
#include "QPPowerCircuitWidget.generated.h"

class UQPPowerCircuit;

DECLARE_DYNAMIC_DELEGATE_RetVal(UQPPowerCircuit*, FGetPowerCircuit);

/** Shows a power circuit. Requests the circuit in every frame, because the circuit of a building can change. */
UCLASS()
class VARNHOLT_API UQPPowerCircuitWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	UQPPowerCircuit* GetPowerCircuit() const { return mPowerCircuit; }
	/** Called when the result of GetPowerCircuit() has changed from null to a circuit, or back to null. */
	UFUNCTION(BlueprintImplementableEvent)
	void IsPowerCircuitValidChanged(bool valid);

	UPROPERTY(EditAnywhere)
	FGetPowerCircuit mGetPowerCircuitEvent;

protected:
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	UPROPERTY()
	TObjectPtr<UQPPowerCircuit> mPowerCircuit;
};
