#pragma once

#include "Animation/AnimInstance.h"
#include "VehicleAnimationInstance.generated.h"

/** The animation of something on wheels. */
UCLASS()
class ENGINE_API UVehicleAnimationInstance : public UAnimInstance
{
	GENERATED_BODY()
};
