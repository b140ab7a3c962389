#pragma once

#include "Animation/AnimInstance.h"
#include "VehicleAnimationInstance.generated.h"

UCLASS()
class ENGINE_API UVehicleAnimationInstance : public UAnimInstance
{
	GENERATED_BODY()
};
