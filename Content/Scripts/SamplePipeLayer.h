#pragma once

#include "Pipes/QPPipeBuilder.h"
#include "SamplePipeLayer.generated.h"

/** The keys of a pipe builder: the first press makes ready, each further one builds. The wheel chooses the kind of pipe. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API ASamplePipeLayer : public AQPPipeBuilder
{
	GENERATED_BODY()
protected:
	void AddInputBindings(UInputComponent* inputComponent) override;

private:
	void Build(const FInputActionValue& actionValue);
	void GoOn(const FInputActionValue& actionValue);
	void Look(const FInputActionValue& actionValue);
	void ChooseKind(const FInputActionValue& actionValue);
};
