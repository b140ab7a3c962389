#pragma once

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "GrassInstancedStaticMeshComponent.generated.h"

/** Instances that a worker thread has built, and that the component only shows. */
UCLASS()
class ENGINE_API UGrassInstancedStaticMeshComponent : public UHierarchicalInstancedStaticMeshComponent
{
	GENERATED_BODY()
};
