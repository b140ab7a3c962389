#pragma once

#include "Components/MeshComponent.h"
#include "SkinnedMeshComponent.generated.h"

class USkeletalMesh;

/** When bones are moved although nobody looks. Montages, sounds and notifies go on either way. */
UENUM()
enum class EVisibilityBasedAnimTickOption : uint8
{
	AlwaysTickPoseAndRefreshBones,
	AlwaysTickPose,
	OnlyTickMontagesWhenNotRendered,
	OnlyTickPoseWhenRendered
};

/** A mesh with bones. They have their places also when the mesh is hidden, or nothing animates it. */
UCLASS(Abstract)
class ENGINE_API USkinnedMeshComponent : public UMeshComponent
{
	GENERATED_BODY()

public:
	USkeletalMesh* GetSkeletalMeshAsset() const { return SkeletalMesh; }
	USkeletalMesh* GetSkinnedAsset() const { return SkeletalMesh; }

	int32 GetNumBones() const;
	/** In the mesh's order. */
	void GetBoneNames(TArray<FName>& outNames) const;
	FName GetBoneName(int32 index) const;
	/** -1 for an unknown name. */
	int32 GetBoneIndex(FName bone) const;
	/** Whether the parent is among the bone's ancestors. */
	bool BoneIsChildOf(FName bone, FName parent) const;
	/** In the world. */
	FTransform GetBoneTransform(int32 index) const;
	FVector GetBoneLocation(FName bone) const;
	/** The bone that a socket sits on; a bone's own name. */
	FName GetSocketBoneName(FName socket) const;
	/** Sockets and bones. */
	bool DoesSocketExist(FName socket) const override;
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;

	/** 0 = by distance, 1 = the finest, and so on. */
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
	/** Where a bone stands in the component. */
	virtual FTransform GetBoneInComponent(int32 index) const;

	UPROPERTY()
	TObjectPtr<USkeletalMesh> SkeletalMesh;
};
