#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "Math/BoxSphereBounds.h"
#include "StaticMeshResources.h"
#include "UObject/Object.h"
#include "StaticMesh.generated.h"

class UBodySetup;
class UMaterialInterface;
class UStaticMeshSocket;

/** Material of a mesh, and the name of its slot. */
USTRUCT()
struct FStaticMaterial
{
	GENERATED_BODY()

	FStaticMaterial() = default;
	FStaticMaterial(UMaterialInterface* material, FName slotName = NAME_None)
		: MaterialInterface(material), MaterialSlotName(slotName)
	{
	}

	UPROPERTY()
	TObjectPtr<UMaterialInterface> MaterialInterface;
	UPROPERTY()
	FName MaterialSlotName;
};

/**
 * Mesh without bones.
 *
 * Content files contain its size, sockets and collision shapes. They contain triangles only for the few meshes whose triangles are read by
 * code.
 */
UCLASS()
class ENGINE_API UStaticMesh : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	/** Returns the bounds from the content file, or else those of the collision shapes. Invalid if there are neither. */
	FBox GetBoundingBox() const;
	FBoxSphereBounds GetBounds() const { return FBoxSphereBounds(GetBoundingBox()); }
	void SetBoundingBox(const FBox& box) { Box = box; }

	const TArray<FStaticMaterial>& GetStaticMaterials() const { return StaticMaterials; }
	TArray<FStaticMaterial>& GetStaticMaterials() { return StaticMaterials; }
	/** Returns null if the slot is empty or does not exist. */
	UMaterialInterface* GetMaterial(int32 slot) const;
	/** Returns -1 if there is no slot with this name. */
	int32 GetMaterialIndex(FName slotName) const;
	/** Returns the number of sections in a level of detail, or the number of materials if the mesh has no triangles. */
	int32 GetNumSections(int32 lod) const;

	/** Returns the first socket with this name, or null. */
	UStaticMeshSocket* FindSocket(FName name) const;

	/** Returns the triangles of the mesh, or null if it has none. */
	const FStaticMeshRenderData* GetRenderData() const { return HasValidRenderData() ? &RenderData : nullptr; }
	bool HasValidRenderData() const { return !RenderData.LODResources.IsEmpty(); }

	/** Returns the collision shapes, or null if there are none. */
	UBodySetup* GetBodySetup() const { return BodySetup; }
	void SetBodySetup(UBodySetup* setup) { BodySetup = setup; }

	void PostLoad() override;

	/** Sockets in the order in which the content file contains them. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UStaticMeshSocket>> Sockets;
	/** True if the triangles are available to code. */
	UPROPERTY()
	uint8 bAllowCPUAccess : 1 = false;

protected:
	TArray<TObjectPtr<UAssetUserData>>& GetAssetUserDataList() override { return AssetUserData; }

private:
	UPROPERTY()
	FBox Box;
	UPROPERTY()
	TArray<FStaticMaterial> StaticMaterials;
	UPROPERTY(Instanced)
	TObjectPtr<UBodySetup> BodySetup;
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UAssetUserData>> AssetUserData;
	UPROPERTY()
	FStaticMeshRenderData RenderData;
};
