#pragma once

#include "Pipes/QPPipeBuilder.h"
#include "SamplePipeLayer.generated.h"

/** Input of the pipe builder. The first press of the primary button prepares it, each further press builds. The wheel chooses the pipe. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API ASamplePipeLayer : public AQPPipeBuilder
{
	GENERATED_BODY()
public:
	/** Returns the recipe of the pipe that the driver has chosen. */
	TSubclassOf<UQPRecipe> GetPipeRecipe() const { return mSplineAndSupportData[GetRecipeIndex()].SplineRecipeClass; }

protected:
	void AddInputBindings(UInputComponent* inputComponent) override;

private:
	void Build(const FInputActionValue& actionValue);
	void GoOn(const FInputActionValue& actionValue);
	void Look(const FInputActionValue& actionValue);
	void ChooseKind(const FInputActionValue& actionValue);
};
