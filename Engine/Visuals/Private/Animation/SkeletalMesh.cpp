#include "Engine/SkeletalMesh.h"

#include "Engine/SkeletalMeshSocket.h"

int32 FReferenceSkeleton::FindBoneIndex(FName bone) const
{
	return RefBoneInfo.IndexOfByPredicate([bone](const FMeshBoneInfo& info) { return info.Name == bone; });
}

bool FReferenceSkeleton::BoneIsChildOf(int32 bone, int32 parent) const
{
	while (parent != INDEX_NONE && IsValidIndex(bone))
	{
		bone = RefBoneInfo[bone].ParentIndex;
		if (bone == parent)
		{
			return true;
		}
	}
	return false;
}

FTransform FReferenceSkeleton::GetBoneTransform(int32 bone) const
{
	FTransform transform;
	for (; IsValidIndex(bone); bone = RefBoneInfo[bone].ParentIndex)
	{
		transform = transform * RefBonePose[bone];
	}
	return transform;
}

void FReferenceSkeleton::MakeWhole()
{
	RefBonePose.SetNum(RefBoneInfo.Num());
	for (int32 bone = 0; bone < RefBoneInfo.Num(); ++bone)
	{
		int32& parent = RefBoneInfo[bone].ParentIndex;
		parent = parent >= 0 && parent < bone ? parent : INDEX_NONE;
	}
}

void FReferenceSkeleton::Add(FName bone, int32 parent, const FTransform& pose)
{
	check(parent >= INDEX_NONE && parent < RefBoneInfo.Num());
	FMeshBoneInfo info;
	info.Name = bone;
	info.ParentIndex = parent;
	RefBoneInfo.Add(info);
	RefBonePose.Add(pose);
}

void USkeletalMesh::PostLoad()
{
	Super::PostLoad();
	Box.IsValid |= Box.Min != Box.Max;
	RefSkeleton.MakeWhole();
}

USkeletalMeshSocket* USkeletalMesh::FindSocket(FName name) const
{
	const TObjectPtr<USkeletalMeshSocket>* const found =
		Sockets.FindByPredicate([name](const USkeletalMeshSocket* socket) { return socket && socket->SocketName == name; });
	return found ? found->Get() : nullptr;
}
