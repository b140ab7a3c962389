#pragma once

#include "Components/MeshComponent.h"
#include "SkinnedMeshComponent.generated.h"

class USkeletalMesh;

/** When bones are updated while the mesh is not rendered. Montages, sounds and notifies continue in any case. */
UENUM()
enum class EVisibilityBasedAnimTickOption : uint8
{
	AlwaysTickPoseAndRefreshBones,
	AlwaysTickPose,
	OnlyTickMontagesWhenNotRendered,
	OnlyTickPoseWhenRendered
};

/** A mesh with bones. Bone transforms are available even if the mesh is hidden or not animated. */
UCLASS(Abstract)
class ENGINE_API USkinnedMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	USkeletalMesh* GetSkeletalMeshAsset() const { return SkeletalMesh; }
	USkeletalMesh* GetSkinnedAsset() const { return SkeletalMesh; }

	int32 GetNumBones() const;
	/** Bone names in the order of the mesh. */
	void GetBoneNames(TArray<FName>& outNames) const;
	FName GetBoneName(int32 index) const;
	/** Returns -1 for an unknown name. */
	int32 GetBoneIndex(FName bone) const;
	/** Returns true if `parent` is an ancestor of the bone. */
	bool BoneIsChildOf(FName bone, FName parent) const;
	/** Returns the world transform. */
	FTransform GetBoneTransform(int32 index) const;
	FVector GetBoneLocation(FName bone) const;
	/** Returns the bone of a socket. For the name of a bone, returns that name. */
	FName GetSocketBoneName(FName socket) const;
	/** Returns true for sockets and bones. */
	bool DoesSocketExist(FName socket) const override;
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;

	/** 0 selects the level by distance, 1 is the most detailed level. */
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
	/** Returns the bone's transform relative to the component. */
	virtual FTransform GetBoneInComponent(int32 index) const;

	UPROPERTY()
	TObjectPtr<USkeletalMesh> SkeletalMesh;
};
