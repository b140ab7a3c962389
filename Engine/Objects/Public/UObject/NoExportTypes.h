#pragma once

// The members of Core's plain structs, as the reflection sees them: Core stands below the reflection and cannot mark its own types.

#include "Math/Box2D.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Interval.h"
#include "Math/Math.h"
#include "Math/Plane.h"
#include "Math/RandomStream.h"
#include "Math/Range.h"
#include "Math/Vector4.h"
#include "Misc/DateTime.h"
#include "Misc/FrameTime.h"
#include "Misc/Guid.h"
#include "UObject/ObjectMacros.h"
#include "NoExportTypes.generated.h"

#if !CPP

UENUM()
namespace ERangeBoundTypes
{
	enum Type : uint8
	{
		Exclusive,
		Inclusive,
		Open,
	};
}

USTRUCT(NoExport)
struct FVector
{
	UPROPERTY()
	double X;
	UPROPERTY()
	double Y;
	UPROPERTY()
	double Z;
};

USTRUCT(NoExport)
struct FVector2D
{
	UPROPERTY()
	double X;
	UPROPERTY()
	double Y;
};

USTRUCT(NoExport)
struct FVector4
{
	UPROPERTY()
	double X;
	UPROPERTY()
	double Y;
	UPROPERTY()
	double Z;
	UPROPERTY()
	double W;
};

USTRUCT(NoExport)
struct FRotator
{
	UPROPERTY()
	double Pitch;
	UPROPERTY()
	double Yaw;
	UPROPERTY()
	double Roll;
};

USTRUCT(NoExport)
struct FQuat
{
	UPROPERTY()
	double X;
	UPROPERTY()
	double Y;
	UPROPERTY()
	double Z;
	UPROPERTY()
	double W;
};

USTRUCT(NoExport)
struct FPlane
{
	UPROPERTY()
	double X;
	UPROPERTY()
	double Y;
	UPROPERTY()
	double Z;
	UPROPERTY()
	double W;
};

USTRUCT(NoExport)
struct FVector3f
{
	UPROPERTY()
	float X;
	UPROPERTY()
	float Y;
	UPROPERTY()
	float Z;
};

USTRUCT(NoExport)
struct FVector2f
{
	UPROPERTY()
	float X;
	UPROPERTY()
	float Y;
};

USTRUCT(NoExport)
struct FQuat4f
{
	UPROPERTY()
	float X;
	UPROPERTY()
	float Y;
	UPROPERTY()
	float Z;
	UPROPERTY()
	float W;
};

USTRUCT(NoExport)
struct FIntVector
{
	UPROPERTY()
	int32 X;
	UPROPERTY()
	int32 Y;
	UPROPERTY()
	int32 Z;
};

USTRUCT(NoExport)
struct FIntPoint
{
	UPROPERTY()
	int32 X;
	UPROPERTY()
	int32 Y;
};

USTRUCT(NoExport)
struct FColor
{
	UPROPERTY()
	uint8 B;
	UPROPERTY()
	uint8 G;
	UPROPERTY()
	uint8 R;
	UPROPERTY()
	uint8 A;
};

USTRUCT(NoExport)
struct FLinearColor
{
	UPROPERTY()
	float R;
	UPROPERTY()
	float G;
	UPROPERTY()
	float B;
	UPROPERTY()
	float A;
};

USTRUCT(NoExport)
struct FTransform
{
	UPROPERTY()
	FQuat Rotation;
	UPROPERTY()
	FVector Translation;
	UPROPERTY()
	FVector Scale3D;
};

USTRUCT(NoExport)
struct FBox
{
	UPROPERTY()
	FVector Min;
	UPROPERTY()
	FVector Max;
	UPROPERTY()
	uint8 IsValid;
};

USTRUCT(NoExport)
struct FBox2D
{
	UPROPERTY()
	FVector2D Min;
	UPROPERTY()
	FVector2D Max;
	UPROPERTY()
	bool bIsValid;
};

USTRUCT(NoExport)
struct FBoxSphereBounds
{
	UPROPERTY()
	FVector Origin;
	UPROPERTY()
	FVector BoxExtent;
	UPROPERTY()
	double SphereRadius;
};

USTRUCT(NoExport)
struct FRandomStream
{
	UPROPERTY()
	int32 InitialSeed;
	UPROPERTY()
	uint32 Seed;
};

USTRUCT(NoExport)
struct FFloatInterval
{
	UPROPERTY()
	float Min;
	UPROPERTY()
	float Max;
};

USTRUCT(NoExport)
struct FInt32Interval
{
	UPROPERTY()
	int32 Min;
	UPROPERTY()
	int32 Max;
};

USTRUCT(NoExport)
struct FInt32RangeBound
{
	UPROPERTY()
	ERangeBoundTypes::Type Type;
	UPROPERTY()
	int32 Value;
};

USTRUCT(NoExport)
struct FFloatRangeBound
{
	UPROPERTY()
	ERangeBoundTypes::Type Type;
	UPROPERTY()
	float Value;
};

USTRUCT(NoExport)
struct FInt32Range
{
	UPROPERTY()
	FInt32RangeBound LowerBound;
	UPROPERTY()
	FInt32RangeBound UpperBound;
};

USTRUCT(NoExport)
struct FFloatRange
{
	UPROPERTY()
	FFloatRangeBound LowerBound;
	UPROPERTY()
	FFloatRangeBound UpperBound;
};

USTRUCT(NoExport)
struct FGuid
{
	UPROPERTY()
	uint32 A;
	UPROPERTY()
	uint32 B;
	UPROPERTY()
	uint32 C;
	UPROPERTY()
	uint32 D;
};

USTRUCT(NoExport)
struct FDateTime
{
	UPROPERTY()
	int64 Ticks;
};

USTRUCT(NoExport)
struct FTimespan
{
	UPROPERTY()
	int64 Ticks;
};

USTRUCT(NoExport)
struct FFrameNumber
{
	UPROPERTY()
	int32 Value;
};

USTRUCT(NoExport)
struct FFrameTime
{
	UPROPERTY()
	FFrameNumber FrameNumber;
	UPROPERTY()
	float SubFrame;
};

USTRUCT(NoExport)
struct FFrameRate
{
	UPROPERTY()
	int32 Numerator;
	UPROPERTY()
	int32 Denominator;
};

#endif
