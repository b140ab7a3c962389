#pragma once

#include "GameFramework/Pawn.h"
#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "QPVehicle.generated.h"

class AQPHologram;

/** Anything that players build and drive. */
UCLASS()
class VARNHOLT_API AQPVehicle : public APawn
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText mDescription;
	/** The preview that places it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPHologram> mHologramClass;

	/** On the speed with which jump pads throw it. */
	float GetJumpPadForceMultiplier() const { return mJumpPadForceMultiplier; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mJumpPadForceMultiplier = 1.f;
};
