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
	/** Always lower than the bone's own index. -1 for the root. */
	UPROPERTY()
	int32 ParentIndex = INDEX_NONE;
};

/** The bones of a mesh in order, with their transforms relative to the parent in the reference pose. */
USTRUCT()
struct ENGINE_API FReferenceSkeleton
{
	GENERATED_BODY()

	int32 GetNum() const { return RefBoneInfo.Num(); }
	bool IsValidIndex(int32 bone) const { return RefBoneInfo.IsValidIndex(bone); }
	/** Returns -1 for an unknown name. */
	int32 FindBoneIndex(FName bone) const;
	FName GetBoneName(int32 bone) const { return RefBoneInfo[bone].Name; }
	int32 GetParentIndex(int32 bone) const { return RefBoneInfo[bone].ParentIndex; }
	const TArray<FTransform>& GetRefBonePose() const { return RefBonePose; }
	/** Returns true if `parent` is an ancestor of the bone. */
	bool BoneIsChildOf(int32 bone, int32 parent) const;
	/** Returns the transform relative to the mesh. */
	FTransform GetBoneTransform(int32 bone) const;
	/**
	 * Corrects the data from a content file: each bone gets a transform, and a parent that does not come before its child is replaced with
	 * -1.
	 */
	void MakeWhole();
	/** The parent has to exist already. */
	void Add(FName bone, int32 parent, const FTransform& pose);

private:
	UPROPERTY()
	TArray<FMeshBoneInfo> RefBoneInfo;
	UPROPERTY()
	TArray<FTransform> RefBonePose;
};
