#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "UObject/NameTypes.h"

class UMaterialInterface;
class USkeletalMesh;
class UStaticMesh;

/** A named transform on a mesh. Relative to a bone if the mesh has bones. */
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

/** Creates a mesh with a slot for each material and a collision box. */
UStaticMesh* MakeTestMesh(
	const FBox& box, const TArray<UMaterialInterface*>& materials = {}, const TArray<FTestSocket>& sockets = {});

/** Creates a mesh with bones. Parents come before their children. */
USkeletalMesh* MakeTestSkeletalMesh(const TArray<FTestBone>& bones, const TArray<FTestSocket>& sockets = {});
