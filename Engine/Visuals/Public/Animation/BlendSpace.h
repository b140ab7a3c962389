#pragma once

#include "Animation/AnimationAsset.h"
#include "BlendSpace.generated.h"

/** Several animations that are blended according to one or two values, such as speed and direction. */
UCLASS()
class ENGINE_API UBlendSpace : public UAnimationAsset
{
	GENERATED_BODY()
};
