#pragma once

#include "Components/MeshComponent.h"
#include "SkinnedMeshComponent.generated.h"

class USkeletalMesh;

/** Determines when bones are updated if the mesh is not visible. Montages, sounds and notifies continue with all of these values. */
UENUM()
enum class EVisibilityBasedAnimTickOption : uint8
{
	AlwaysTickPoseAndRefreshBones,
	AlwaysTickPose,
	OnlyTickMontagesWhenNotRendered,
	OnlyTickPoseWhenRendered
};

/** Base class for meshes with bones. Bone transforms are available even if the mesh is hidden or not animated. */
UCLASS(Abstract)
class ENGINE_API USkinnedMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	USkeletalMesh* GetSkeletalMeshAsset() const { return SkeletalMesh; }
	USkeletalMesh* GetSkinnedAsset() const { return SkeletalMesh; }

	int32 GetNumBones() const;
	/** Gets the names of all bones, in the order in which the mesh stores them. */
	void GetBoneNames(TArray<FName>& outNames) const;
	FName GetBoneName(int32 index) const;
	/** Returns -1 if there is no bone with this name. */
	int32 GetBoneIndex(FName bone) const;
	/** Returns true if the bone is a direct or indirect child of `parent`. */
	bool BoneIsChildOf(FName bone, FName parent) const;
	/** Returns the world transform of the bone with this index. */
	FTransform GetBoneTransform(int32 index) const;
	FVector GetBoneLocation(FName bone) const;
	/** Returns the bone to which a socket is attached. Returns `socket` itself if it is a bone. */
	FName GetSocketBoneName(FName socket) const;
	/** Returns true if there is a socket or a bone with this name. */
	bool DoesSocketExist(FName socket) const override;
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;

	/** Sets the level of detail that is drawn. 1 is the most detailed level. 0 means that the level depends on the distance. */
	void SetForcedLOD(int32 level) { ForcedLodModel = level; }
	int32 GetNumMaterials() const override;
	int32 GetMaterialIndex(FName slot) const override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;

	UPROPERTY()
	EVisibilityBasedAnimTickOption VisibilityBasedAnimTickOption = EVisibilityBasedAnimTickOption::AlwaysTickPose;
	UPROPERTY()
	int32 ForcedLodModel = 0;

protected:
	UMaterialInterface* GetMeshMaterial(int32 slot) const override;
	virtual FTransform GetBoneInComponent(int32 index) const;

	UPROPERTY()
	TObjectPtr<USkeletalMesh> SkeletalMesh;
};
