#pragma once

#include "UObject/Object.h"
#include "Skeleton.generated.h"

/** Identifies a hierarchy of bones. An animation can be played on a mesh if both refer to the same skeleton. */
UCLASS()
class ENGINE_API USkeleton : public UObject
{
	GENERATED_BODY()
};
