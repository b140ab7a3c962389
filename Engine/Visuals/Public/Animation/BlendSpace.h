#pragma once

#include "Animation/AnimationAsset.h"
#include "BlendSpace.generated.h"

/** Movements between which one or two values choose. */
UCLASS()
class ENGINE_API UBlendSpace : public UAnimationAsset
{
	GENERATED_BODY()
};
