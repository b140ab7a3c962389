#pragma once

#include "Railways/QPLocomotive.h"
#include "SampleEngineCar.generated.h"

/** Locomotive whose driver can look around with the mouse. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API ASampleEngineCar : public AQPLocomotive
{
	GENERATED_BODY()
protected:
	void AddInputBindings(UInputComponent* inputComponent) override;

private:
	void Look(const FInputActionValue& actionValue);
};
