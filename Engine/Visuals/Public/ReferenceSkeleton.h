#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "ReferenceSkeleton.generated.h"

USTRUCT()
struct FMeshBoneInfo
{
	GENERATED_BODY()

	UPROPERTY()
	FName Name;
	/** Index of the parent bone. It is always lower than the index of the bone itself. -1 for the root bone. */
	UPROPERTY()
	int32 ParentIndex = INDEX_NONE;
};

/** Bones of a mesh. The reference pose contains the transform of each bone relative to its parent. */
USTRUCT()
struct ENGINE_API FReferenceSkeleton
{
	GENERATED_BODY()

	int32 GetNum() const { return RefBoneInfo.Num(); }
	bool IsValidIndex(int32 bone) const { return RefBoneInfo.IsValidIndex(bone); }
	/** Returns -1 if there is no bone with this name. */
	int32 FindBoneIndex(FName bone) const;
	FName GetBoneName(int32 bone) const { return RefBoneInfo[bone].Name; }
	int32 GetParentIndex(int32 bone) const { return RefBoneInfo[bone].ParentIndex; }
	const TArray<FTransform>& GetRefBonePose() const { return RefBonePose; }
	/** Returns true if `bone` is a direct or indirect child of `parent`. */
	bool BoneIsChildOf(int32 bone, int32 parent) const;
	/** Returns the transform of the bone in the reference pose, relative to the mesh. */
	FTransform GetBoneTransform(int32 bone) const;
	/** Corrects invalid data from a content file: adds missing transforms, and replaces invalid parent indices with -1. */
	void MakeWhole();
	/** The parent must have been added before. */
	void Add(FName bone, int32 parent, const FTransform& pose);

private:
	UPROPERTY()
	TArray<FMeshBoneInfo> RefBoneInfo;
	UPROPERTY()
	TArray<FTransform> RefBonePose;
};
