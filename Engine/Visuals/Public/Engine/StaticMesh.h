#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "Math/BoxSphereBounds.h"
#include "StaticMeshResources.h"
#include "UObject/Object.h"
#include "StaticMesh.generated.h"

class UBodySetup;
class UMaterialInterface;
class UStaticMeshSocket;

/** A named place for a material. */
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
 * A shape without bones.
 *
 * Content says how large it is, where its sockets are and what it collides with. Triangles are for the few that are read by code.
 */
UCLASS()
class ENGINE_API UStaticMesh : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	/** What content says, else the box around the collision shapes; not valid without either. */
	FBox GetBoundingBox() const;
	FBoxSphereBounds GetBounds() const { return FBoxSphereBounds(GetBoundingBox()); }
	void SetBoundingBox(const FBox& box) { Box = box; }

	const TArray<FStaticMaterial>& GetStaticMaterials() const { return StaticMaterials; }
	TArray<FStaticMaterial>& GetStaticMaterials() { return StaticMaterials; }
	/** Null for a slot that is empty or absent. */
	UMaterialInterface* GetMaterial(int32 slot) const;
	/** -1 for a name that no slot has. */
	int32 GetMaterialIndex(FName slotName) const;
	/** Pieces that are drawn one by one. As many as slots, unless there are triangles that say otherwise. */
	int32 GetNumSections(int32 lod) const;

	/** The first of that name, or null. */
	UStaticMeshSocket* FindSocket(FName name) const;

	/** Null without triangles. */
	const FStaticMeshRenderData* GetRenderData() const { return HasValidRenderData() ? &RenderData : nullptr; }
	bool HasValidRenderData() const { return !RenderData.LODResources.IsEmpty(); }

	/** Null without collision shapes. */
	UBodySetup* GetBodySetup() const { return BodySetup; }
	void SetBodySetup(UBodySetup* setup) { BodySetup = setup; }

	void PostLoad() override;

	/** In their stored order. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UStaticMeshSocket>> Sockets;
	/** Whether code may read the triangles. */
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
