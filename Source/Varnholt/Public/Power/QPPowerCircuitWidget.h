#pragma once

#include "Blueprint/UserWidget.h"
#include "UObject/ScriptDelegates.h"
#include "QPPowerCircuitWidget.generated.h"

class UQPPowerCircuit;

DECLARE_DYNAMIC_DELEGATE_RetVal(UQPPowerCircuit*, FGetPowerCircuit);

/** Shows a power circuit, which it asks for in every frame: buildings change theirs. */
UCLASS()
class VARNHOLT_API UQPPowerCircuitWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	UQPPowerCircuit* GetPowerCircuit() const { return mPowerCircuit; }
	/** There is one now, or none any more. */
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
