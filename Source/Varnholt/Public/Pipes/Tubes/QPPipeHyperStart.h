#pragma once

#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperPart.h"
#include "QPPipeHyperStart.generated.h"

/** Where players get into the tubes, and out. Content lets them in: see UQPCharacterMovementComponent::EnterPipeHyper. */
UCLASS()
class VARNHOLT_API AQPPipeHyperStart : public AQPBuildablePipeHyperPart
{
	GENERATED_BODY()
public:
	/** It works while a tube is joined to it. */
	bool CanProduce_Implementation() const override { return mConnection0 && mConnection0->IsConnected(); }
	float GetOpeningOffset() const { return mOpeningOffset; }
	float GetInitialMinSpeedFactor() const { return mInitialMinSpeedFactor; }

protected:
	/** How far in front of it travellers come out. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mOpeningOffset = 350;
	/** How much faster than the slowest travellers they start. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mInitialMinSpeedFactor = 1.4f;
};
