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
	/** Always before the bone itself; -1 for the root. */
	UPROPERTY()
	int32 ParentIndex = INDEX_NONE;
};

/** The bones of a mesh in their order, and where each stands relative to its parent while nothing moves it. */
USTRUCT()
struct ENGINE_API FReferenceSkeleton
{
	GENERATED_BODY()

	int32 GetNum() const { return RefBoneInfo.Num(); }
	bool IsValidIndex(int32 bone) const { return RefBoneInfo.IsValidIndex(bone); }
	/** -1 for an unknown name. */
	int32 FindBoneIndex(FName bone) const;
	FName GetBoneName(int32 bone) const { return RefBoneInfo[bone].Name; }
	int32 GetParentIndex(int32 bone) const { return RefBoneInfo[bone].ParentIndex; }
	const TArray<FTransform>& GetRefBonePose() const { return RefBonePose; }
	/** Whether the parent is among the bone's ancestors. */
	bool BoneIsChildOf(int32 bone, int32 parent) const;
	/** Relative to the mesh. */
	FTransform GetBoneTransform(int32 bone) const;
	/** After content has filled it: a place for each bone, and no parent that does not stand before its child. */
	void MakeWhole();
	/** The parent stands already. */
	void Add(FName bone, int32 parent, const FTransform& pose);

private:
	UPROPERTY()
	TArray<FMeshBoneInfo> RefBoneInfo;
	UPROPERTY()
	TArray<FTransform> RefBonePose;
};
