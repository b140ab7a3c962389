#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "QPRainOcclusion.generated.h"

class UStaticMesh;

/** Simple shape that represents a building when the game determines where no rain falls. */
UENUM(BlueprintType)
enum class EQPRainOcclusionShape : uint8
{
	/** A box around each mesh. */
	ROCS_Box,
	/** The boxes that the building defines. */
	ROCS_Box_Special,
	ROCS_Ramp,
	ROCS_Triangle,
	ROCS_CornerRamp,
	ROCS_CustomMesh
};

/** Part of the shape that stays in place when its height is scaled. */
UENUM(BlueprintType)
enum class EQPRainOcclusionShapeScaling : uint8
{
	ROCSS_Center,
	ROCSS_Top,
	ROCSS_Bot
};

/** One component of a building. No rain falls below this component. */
struct FSimpleComponentInfo
{
	/** The bounds of this mesh define the size of the component. If the mesh is null, Bounds is used instead. */
	TWeakObjectPtr<const UStaticMesh> Mesh;
	FBox Bounds;
	FRotator Rotation;
	FVector Scale;
	/** Z component of the up vector: 1 if upright, below 0 if upside down. */
	float UpZ = 0;
	EQPRainOcclusionShapeScaling ScalingMode;
	float CustomScale;
};

struct FSimpleBuildingInfo
{
	TArray<FSimpleComponentInfo> Components;
	EQPRainOcclusionShape Shape;
};
