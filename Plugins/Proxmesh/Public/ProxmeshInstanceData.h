#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "ProxmeshInstanceData.generated.h"

class UMaterialInterface;
class UStaticMesh;
class UStaticMeshComponent;

/** One mesh of a building: its look, its transform relative to the building, and its collision. */
USTRUCT()
struct PROXMESH_API FInstanceData
{
	GENERATED_BODY()

	/** Creates a separate component with this mesh. The component is neither registered nor attached. */
	UStaticMeshComponent* CreateStaticMeshComponent(UObject* outer) const;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY(EditAnywhere)
	FTransform RelativeTransform = FTransform::Identity;
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;
	UPROPERTY(EditAnywhere)
	FName CollisionProfile = TEXT("BlockAll");
	/** Number of custom floats that each instance passes to its materials. Missing values are 0. */
	UPROPERTY(EditAnywhere)
	int32 NumCustomFloats = 20;
	UPROPERTY(EditAnywhere)
	TArray<float> CustomFloats;
	/** 0 for no limit. */
	UPROPERTY(EditAnywhere)
	float DrawDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float SecondDistance = 50000.f;
};

/** The meshes of a class of buildings. All buildings of the class share this object. */
UCLASS(Const)
class PROXMESH_API UProxmeshDataObject : public UObject
{
	GENERATED_BODY()

public:
	/** Can be called from any thread. */
	TArray<FInstanceData> GetInstanceData() const { return Instances; }
	void SetInstanceData(TArray<FInstanceData> instances) { Instances = MoveTemp(instances); }

private:
	friend class AProxmeshManager;

	UPROPERTY(EditAnywhere)
	TArray<FInstanceData> Instances;
};
