#pragma once

#include "Animation/AnimationAsset.h"
#include "BlendSpace.generated.h"

/** Animations that are blended according to one or two values. */
UCLASS()
class ENGINE_API UBlendSpace : public UAnimationAsset
{
	GENERATED_BODY()
};
