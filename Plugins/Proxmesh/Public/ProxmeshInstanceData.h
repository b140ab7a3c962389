#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "ProxmeshInstanceData.generated.h"

class UMaterialInterface;
class UStaticMesh;
class UStaticMeshComponent;

/** One mesh of a building: what it looks like, where it stands on the building, and how it collides. */
USTRUCT()
struct PROXMESH_API FInstanceData
{
	GENERATED_BODY()

	/** The same mesh as a component of its own, neither registered nor attached. */
	UStaticMeshComponent* CreateStaticMeshComponent(UObject* outer) const;

	UPROPERTY(EditAnywhere)
	TObjectPtr<UStaticMesh> Mesh;
	UPROPERTY(EditAnywhere)
	FTransform RelativeTransform = FTransform::Identity;
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UMaterialInterface>> OverrideMaterials;
	UPROPERTY(EditAnywhere)
	FName CollisionProfile = TEXT("BlockAll");
	/** How many floats each instance hands to its materials. What is not given reads 0. */
	UPROPERTY(EditAnywhere)
	int32 NumCustomFloats = 20;
	UPROPERTY(EditAnywhere)
	TArray<float> CustomFloats;
	/** 0 = unlimited. */
	UPROPERTY(EditAnywhere)
	float DrawDistance = 0.f;
	UPROPERTY(EditAnywhere)
	float SecondDistance = 50000.f;
};

/** The meshes of one class of buildings, which all share it. */
UCLASS(Const)
class PROXMESH_API UProxmeshDataObject : public UObject
{
	GENERATED_BODY()

public:
	/** Any thread. */
	TArray<FInstanceData> GetInstanceData() const { return Instances; }
	void SetInstanceData(TArray<FInstanceData> instances) { Instances = MoveTemp(instances); }

private:
	friend class AProxmeshManager;

	UPROPERTY(EditAnywhere)
	TArray<FInstanceData> Instances;
};
