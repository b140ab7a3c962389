#pragma once

#include "Components/MeshComponent.h"
#include "SkinnedMeshComponent.generated.h"

/** A mesh with bones. */
UCLASS(Abstract)
class ENGINE_API USkinnedMeshComponent : public UMeshComponent
{
	GENERATED_BODY()
};
