#pragma once

#include "Components/MeshComponent.h"
#include "StaticMeshComponent.generated.h"

class UStaticMesh;

/** Shows a mesh without bones. The collision shapes of the mesh are also those of the component. */
UCLASS()
class ENGINE_API UStaticMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	explicit UStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Sets the mesh, even if the component is static or registered. Returns false if it already has this mesh. */
	virtual bool SetStaticMesh(UStaticMesh* mesh);
	UStaticMesh* GetStaticMesh() const { return StaticMesh; }
	/** Sets the level of detail that is drawn. 1 is the most detailed level. 0 means that the level depends on the distance. */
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
	/** Distance from the camera beyond which materials do not move the vertices of the mesh, in cm. 0 means no limit. */
	UPROPERTY()
	int32 WorldPositionOffsetDisableDistance = 0;

protected:
	UMaterialInterface* GetMeshMaterial(int32 slot) const override;

private:
	UPROPERTY(Replicated)
	TObjectPtr<UStaticMesh> StaticMesh;
};
