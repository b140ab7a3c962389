#pragma once

#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperPart.h"
#include "QPPipeHyperStart.generated.h"

/** Entrance and exit of the tubes. Its Blueprint class lets players enter: see UQPCharacterMovementComponent::EnterPipeHyper. */
UCLASS()
class VARNHOLT_API AQPPipeHyperStart : public AQPBuildablePipeHyperPart
{
	GENERATED_BODY()
public:
	bool CanProduce_Implementation() const override { return mConnection0 && mConnection0->IsConnected(); }
	float GetOpeningOffset() const { return mOpeningOffset; }
	float GetInitialMinSpeedFactor() const { return mInitialMinSpeedFactor; }

protected:
	/** Distance between the entrance and travelers who come out, in cm. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mOpeningOffset = 350;
	/** Initial speed of travelers, as a multiple of the minimum speed in tubes (FPlayerPipeHyperData::mMinPipeSpeed). */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mInitialMinSpeedFactor = 1.4f;
};
