#pragma once

#include "Animation/BlendSpace.h"
#include "AimOffsetBlendSpace.generated.h"

/** Poses of a character that aims in different directions. They are blended according to the direction. */
UCLASS()
class ENGINE_API UAimOffsetBlendSpace : public UBlendSpace
{
	GENERATED_BODY()
};
