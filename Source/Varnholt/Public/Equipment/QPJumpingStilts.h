#pragma once

#include "Equipment/QPEquipment.h"
#include "QPJumpingStilts.generated.h"

/** Stilts that let the wearer sprint faster and jump higher. */
UCLASS()
class VARNHOLT_API AQPJumpingStilts : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPJumpingStilts() { mEquipmentSlot = EEquipmentSlot::ES_LEGS; }

	float GetAdjustedMaxSpeed(float speed) const override { return speed * mSprintSpeedFactor; }
	float GetAdjustedZJumpSpeed(float speed) const override { return speed * mJumpSpeedFactor; }

private:
	UPROPERTY(EditDefaultsOnly)
	float mSprintSpeedFactor = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	float mJumpSpeedFactor = 1.5f;
};
