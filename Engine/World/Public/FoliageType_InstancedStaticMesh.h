#pragma once

#include "FoliageType.h"
#include "Templates/SubclassOf.h"
#include "FoliageType_InstancedStaticMesh.generated.h"

class UFoliageInstancedStaticMeshComponent;
class UMaterialInterface;
class UStaticMesh;

/** Foliage that is drawn as instances of a mesh. */
UCLASS()
class ENGINE_API UFoliageType_InstancedStaticMesh : public UFoliageType
{
	GENERATED_BODY()

public:
	UObject* GetSource() const override;
	UStaticMesh* GetStaticMesh() const { return Mesh; }
	void SetStaticMesh(UStaticMesh* mesh) { Mesh = mesh; }

	UPROPERTY()
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY()
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;
	/** Component class for the instances and their collision. Null means the default class. */
	UPROPERTY()
	TSubclassOf<UFoliageInstancedStaticMeshComponent> ComponentClass;
};
