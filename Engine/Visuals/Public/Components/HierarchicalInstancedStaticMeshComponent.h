#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "HierarchicalInstancedStaticMeshComponent.generated.h"

/** Instances in great numbers: foliage, buildings. */
UCLASS()
class ENGINE_API UHierarchicalInstancedStaticMeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()
};
