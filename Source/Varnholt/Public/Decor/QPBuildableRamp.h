#pragma once

#include "Decor/QPBuildableFoundation.h"
#include "QPBuildableRamp.generated.h"

/** A floor that slopes. */
UCLASS()
class VARNHOLT_API AQPBuildableRamp : public AQPBuildableFoundation
{
	GENERATED_BODY()
public:
	AQPBuildableRamp() { mOcclusionShape = EQPRainOcclusionShape::ROCS_Ramp; }

	/** Degrees. */
	UFUNCTION(BlueprintPure)
	float CalculateRampAngle() const;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsDoubleRamp = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsRoof = false;
	/** Its slope is below. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsInverted = false;
};
