#include "Components/SkinnedMeshComponent.h"

#include "Engine/SkeletalMesh.h"
#include "Engine/SkeletalMeshSocket.h"

int32 USkinnedMeshComponent::GetNumBones() const
{
	return SkeletalMesh ? SkeletalMesh->GetRefSkeleton().GetNum() : 0;
}

void USkinnedMeshComponent::GetBoneNames(TArray<FName>& outNames) const
{
	outNames.Reset();
	for (int32 index = 0; index < GetNumBones(); ++index)
	{
		outNames.Add(GetBoneName(index));
	}
}

FName USkinnedMeshComponent::GetBoneName(int32 index) const
{
	return index >= 0 && index < GetNumBones() ? SkeletalMesh->GetRefSkeleton().GetBoneName(index) : NAME_None;
}

int32 USkinnedMeshComponent::GetBoneIndex(FName bone) const
{
	return SkeletalMesh && !bone.IsNone() ? SkeletalMesh->GetRefSkeleton().FindBoneIndex(bone) : INDEX_NONE;
}

bool USkinnedMeshComponent::BoneIsChildOf(FName bone, FName parent) const
{
	const int32 boneIndex = GetBoneIndex(bone);
	return boneIndex != INDEX_NONE && SkeletalMesh->GetRefSkeleton().BoneIsChildOf(boneIndex, GetBoneIndex(parent));
}

FTransform USkinnedMeshComponent::GetBoneInComponent(int32 index) const
{
	return SkeletalMesh->GetRefSkeleton().GetBoneTransform(index);
}

FTransform USkinnedMeshComponent::GetBoneTransform(int32 index) const
{
	return index >= 0 && index < GetNumBones() ? GetBoneInComponent(index) * GetComponentTransform() : GetComponentTransform();
}

FVector USkinnedMeshComponent::GetBoneLocation(FName bone) const
{
	return GetBoneTransform(GetBoneIndex(bone)).GetLocation();
}

FName USkinnedMeshComponent::GetSocketBoneName(FName socket) const
{
	const USkeletalMeshSocket* const found = SkeletalMesh ? SkeletalMesh->FindSocket(socket) : nullptr;
	return found ? found->BoneName : GetBoneIndex(socket) != INDEX_NONE ? socket : NAME_None;
}

bool USkinnedMeshComponent::DoesSocketExist(FName socket) const
{
	return !GetSocketBoneName(socket).IsNone();
}

FTransform USkinnedMeshComponent::GetSocketTransform(FName socket, ERelativeTransformSpace space) const
{
	const int32 bone = GetBoneIndex(GetSocketBoneName(socket));
	if (bone == INDEX_NONE)
	{
		return Super::GetSocketTransform(socket, space);
	}
	const USkeletalMeshSocket* const found = SkeletalMesh->FindSocket(socket);
	const FTransform onBone = found ? found->GetSocketLocalTransform() : FTransform::Identity;
	if (space != RTS_ParentBoneSpace)
	{
		return GetInnerTransform(onBone * GetBoneInComponent(bone), space);
	}
	const int32 parent = SkeletalMesh->GetRefSkeleton().GetParentIndex(bone);
	return found || parent == INDEX_NONE ? onBone : GetBoneInComponent(bone).GetRelativeTransform(GetBoneInComponent(parent));
}

int32 USkinnedMeshComponent::GetNumMaterials() const
{
	return SkeletalMesh ? SkeletalMesh->GetMaterials().Num() : 0;
}

int32 USkinnedMeshComponent::GetMaterialIndex(FName slot) const
{
	return SkeletalMesh ? SkeletalMesh->GetMaterials().IndexOfByPredicate(
							  [slot](const FSkeletalMaterial& material) { return material.MaterialSlotName == slot; })
						: INDEX_NONE;
}

UMaterialInterface* USkinnedMeshComponent::GetMeshMaterial(int32 slot) const
{
	return SkeletalMesh && SkeletalMesh->GetMaterials().IsValidIndex(slot)
			   ? SkeletalMesh->GetMaterials()[slot].MaterialInterface.Get()
			   : nullptr;
}

FBoxSphereBounds USkinnedMeshComponent::CalcBounds(const FTransform& localToWorld) const
{
	return SkeletalMesh ? SkeletalMesh->GetBounds().TransformBy(localToWorld) : Super::CalcBounds(localToWorld);
}
