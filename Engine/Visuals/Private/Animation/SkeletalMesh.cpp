#include "Engine/SkeletalMesh.h"

#include "Engine/SkeletalMeshSocket.h"

int32 FReferenceSkeleton::FindBoneIndex(FName bone) const
{
	return RefBoneInfo.IndexOfByPredicate([bone](const FMeshBoneInfo& info) { return info.Name == bone; });
}

bool FReferenceSkeleton::BoneIsChildOf(int32 bone, int32 parent) const
{
	// Parents stand before their children; content that says otherwise ends the walk
	while (IsValidIndex(bone) && RefBoneInfo[bone].ParentIndex < bone && bone != parent)
	{
		bone = RefBoneInfo[bone].ParentIndex;
		if (bone == parent)
		{
			return parent != INDEX_NONE;
		}
	}
	return false;
}

FTransform FReferenceSkeleton::GetBoneTransform(int32 bone) const
{
	FTransform transform;
	for (int32 last = RefBoneInfo.Num(); RefBonePose.IsValidIndex(bone) && bone < last; bone = RefBoneInfo[bone].ParentIndex)
	{
		transform = transform * RefBonePose[bone];
		last = bone;
	}
	return transform;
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

USkeletalMeshSocket* USkeletalMesh::FindSocket(FName name) const
{
	const TObjectPtr<USkeletalMeshSocket>* const found =
		Sockets.FindByPredicate([name](const USkeletalMeshSocket* socket) { return socket && socket->SocketName == name; });
	return found ? found->Get() : nullptr;
}
