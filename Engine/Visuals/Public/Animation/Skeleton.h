#pragma once

#include "UObject/Object.h"
#include "Skeleton.generated.h"

/** Stands for a structure of bones. Meshes and animations fit together if they refer to the same skeleton. */
UCLASS()
class ENGINE_API USkeleton : public UObject
{
	GENERATED_BODY()
};
