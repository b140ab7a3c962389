#pragma once

#include "Animation/BlendSpace.h"
#include "AimOffsetBlendSpace.generated.h"

/** Poses for aiming in different directions. */
UCLASS()
class ENGINE_API UAimOffsetBlendSpace : public UBlendSpace
{
	GENERATED_BODY()
};
