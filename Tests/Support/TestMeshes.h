#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "UObject/NameTypes.h"

class UMaterialInterface;
class USkeletalMesh;
class UStaticMesh;

/** A named place on a mesh; on a bone, if the mesh has any. */
struct FTestSocket
{
	FName Name;
	FTransform Place;
	FName Bone;
};

struct FTestBone
{
	FName Name;
	FName Parent;
	FTransform Place;
};

/** A mesh with a slot for each material, and a box to collide with. */
UStaticMesh* MakeTestMesh(
	const FBox& box, const TArray<UMaterialInterface*>& materials = {}, const TArray<FTestSocket>& sockets = {});

/** A mesh with bones, parents first. */
USkeletalMesh* MakeTestSkeletalMesh(const TArray<FTestBone>& bones, const TArray<FTestSocket>& sockets = {});
