#pragma once

#include "Animation/BlendSpace.h"
#include "AimOffsetBlendSpace.generated.h"

/** Poses for where somebody aims. */
UCLASS()
class ENGINE_API UAimOffsetBlendSpace : public UBlendSpace
{
	GENERATED_BODY()
};
