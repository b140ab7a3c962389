#pragma once

#include "UObject/Object.h"
#include "Skeleton.generated.h"

/** What meshes and animations that fit together have in common. */
UCLASS()
class ENGINE_API USkeleton : public UObject
{
	GENERATED_BODY()
};
