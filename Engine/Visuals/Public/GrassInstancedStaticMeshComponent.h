#pragma once

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "GrassInstancedStaticMeshComponent.generated.h"

/** Shows many instances of a mesh, such as grass. The instances are built by a worker thread. */
UCLASS()
class ENGINE_API UGrassInstancedStaticMeshComponent : public UHierarchicalInstancedStaticMeshComponent
{
	GENERATED_BODY()
};
