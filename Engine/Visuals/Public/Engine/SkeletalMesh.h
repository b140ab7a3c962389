#pragma once

#include "Interfaces/Interface_AssetUserData.h"
#include "Math/BoxSphereBounds.h"
#include "ReferenceSkeleton.h"
#include "UObject/Object.h"
#include "SkeletalMesh.generated.h"

class UMaterialInterface;
class UPhysicsAsset;
class USkeletalMeshSocket;
class USkeleton;

/** Material of a mesh, and the name of its slot. */
USTRUCT()
struct FSkeletalMaterial
{
	GENERATED_BODY()

	FSkeletalMaterial() = default;
	FSkeletalMaterial(UMaterialInterface* material, FName slotName = NAME_None)
		: MaterialInterface(material), MaterialSlotName(slotName)
	{
	}

	UPROPERTY()
	TObjectPtr<UMaterialInterface> MaterialInterface;
	UPROPERTY()
	FName MaterialSlotName;
};

/** A mesh with bones. */
UCLASS()
class ENGINE_API USkeletalMesh : public UObject, public IInterface_AssetUserData
{
	GENERATED_BODY()

public:
	FBoxSphereBounds GetBounds() const { return FBoxSphereBounds(Box); }
	void SetBoundingBox(const FBox& box) { Box = box; }
	const FReferenceSkeleton& GetRefSkeleton() const { return RefSkeleton; }
	FReferenceSkeleton& GetRefSkeleton() { return RefSkeleton; }

	const TArray<FSkeletalMaterial>& GetMaterials() const { return Materials; }
	void SetMaterials(TArray<FSkeletalMaterial> materials) { Materials = MoveTemp(materials); }
	/** Returns the number of sections in the most detailed level. Each section has one material. 0 if the mesh is empty. */
	int32 GetNumSections() const { return NumSections == INDEX_NONE ? Materials.Num() : NumSections; }

	/** Returns the first socket with this name, or null. */
	USkeletalMeshSocket* FindSocket(FName name) const;

	/** Skeleton and physics asset. Both may be null. */
	USkeleton* GetSkeleton() const { return Skeleton; }
	void SetSkeleton(USkeleton* skeleton) { Skeleton = skeleton; }
	UPhysicsAsset* GetPhysicsAsset() const { return PhysicsAsset; }
	void SetPhysicsAsset(UPhysicsAsset* asset) { PhysicsAsset = asset; }

	void PostLoad() override;

	UPROPERTY(Instanced)
	TArray<TObjectPtr<USkeletalMeshSocket>> Sockets;

protected:
	TArray<TObjectPtr<UAssetUserData>>& GetAssetUserDataList() override { return AssetUserData; }

private:
	UPROPERTY()
	FBox Box;
	UPROPERTY()
	FReferenceSkeleton RefSkeleton;
	UPROPERTY()
	TArray<FSkeletalMaterial> Materials;
	/** Number of sections in the most detailed level. -1 means that there is one section for each material. */
	UPROPERTY()
	int32 NumSections = INDEX_NONE;
	UPROPERTY()
	TObjectPtr<USkeleton> Skeleton;
	UPROPERTY()
	TObjectPtr<UPhysicsAsset> PhysicsAsset;
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UAssetUserData>> AssetUserData;
};
