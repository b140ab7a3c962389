#pragma once

#include "Components/PrimitiveComponent.h"
#include "MeshComponent.generated.h"

/** A component that shows a mesh, in the mesh's own materials or in others. */
UCLASS(Abstract)
class ENGINE_API UMeshComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** In place of the mesh's own. May be shorter than the slots and hold nulls; empty when nothing was replaced. */
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;
};
