#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "QPRainOcclusion.generated.h"

class UStaticMesh;

/** What keeps the rain off in a building's place. */
UENUM(BlueprintType)
enum class EQPRainOcclusionShape : uint8
{
	/** A box around each mesh. */
	ROCS_Box,
	/** The boxes that the building names. */
	ROCS_Box_Special,
	ROCS_Ramp,
	ROCS_Triangle,
	ROCS_CornerRamp,
	ROCS_CustomMesh
};

/** What stays where it is when a shape is made higher or lower. */
UENUM(BlueprintType)
enum class EQPRainOcclusionShapeScaling : uint8
{
	ROCSS_Center,
	ROCSS_Top,
	ROCSS_Bot
};

/** One piece of a building, as the rain sees it. */
struct FSimpleComponentInfo
{
	/** Without one, the bounds alone say how large it is. */
	TWeakObjectPtr<const UStaticMesh> Mesh;
	FBox Bounds;
	FRotator Rotation;
	FVector Scale;
	/** 1 upright, below 0 upside down. */
	float UpZ = 0;
	EQPRainOcclusionShapeScaling ScalingMode;
	float CustomScale;
};

struct FSimpleBuildingInfo
{
	TArray<FSimpleComponentInfo> Components;
	EQPRainOcclusionShape Shape;
};
