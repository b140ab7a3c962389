#pragma once

#include "Components/MeshComponent.h"
#include "StaticMeshComponent.generated.h"

class UStaticMesh;

/** Shows a static mesh and uses its collision shapes. */
UCLASS()
class ENGINE_API UStaticMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Returns false if the mesh does not change. Static and registered components can be changed, too. */
	virtual bool SetStaticMesh(UStaticMesh* mesh);
	UStaticMesh* GetStaticMesh() const { return StaticMesh; }
	/** 0 selects the level by distance, 1 is the most detailed level. */
	void SetForcedLodModel(int32 level) { ForcedLodModel = level; }
	void SetWorldPositionOffsetDisableDistance(int32 distance) { WorldPositionOffsetDisableDistance = distance; }

	int32 GetNumMaterials() const override;
	int32 GetMaterialIndex(FName slot) const override;
	bool DoesSocketExist(FName socket) const override;
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	UBodySetup* GetBodySetup() override;

	UPROPERTY()
	int32 ForcedLodModel = 0;
	/** Distance beyond which materials do not move vertices. 0 means no limit. */
	UPROPERTY()
	int32 WorldPositionOffsetDisableDistance = 0;

protected:
	UMaterialInterface* GetMeshMaterial(int32 slot) const override;

private:
	UPROPERTY(Replicated)
	TObjectPtr<UStaticMesh> StaticMesh;
};
