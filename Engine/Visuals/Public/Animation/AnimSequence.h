#pragma once

#include "Animation/AnimSequenceBase.h"
#include "AnimSequence.generated.h"

/** Animation that consists of a single recorded movement. */
UCLASS()
class ENGINE_API UAnimSequence : public UAnimSequenceBase
{
	GENERATED_BODY()
};
