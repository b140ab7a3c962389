#pragma once

// Reflected members of structs in Engine/Core. These structs cannot be marked with USTRUCT, because the reflection system depends on
// Engine/Core.

#include "Layout/Margin.h"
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
#include "Serialization/Archive.h"
#include "UObject/SoftObjectPath.h"
#include "NoExportTypes.generated.h"

/** Traits of structs that have an operator<< for FArchive. Some also have an operator==. */
template <typename T>
struct TCoreStructTraits : TStructOpsTypeTraitsBase2<T>
{
	enum
	{
		WithArchiveOperator = requires(FArchive & archive, T& value){archive << value;}
	, WithIdenticalViaEquality = requires(const T& value) { value == value; }
	,
};
}
;

// clang-format off
template <> struct TStructOpsTypeTraits<FVector> : TCoreStructTraits<FVector> {};
template <> struct TStructOpsTypeTraits<FVector2D> : TCoreStructTraits<FVector2D> {};
template <> struct TStructOpsTypeTraits<FVector4> : TCoreStructTraits<FVector4> {};
template <> struct TStructOpsTypeTraits<FRotator> : TCoreStructTraits<FRotator> {};
template <> struct TStructOpsTypeTraits<FQuat> : TCoreStructTraits<FQuat> {};
template <> struct TStructOpsTypeTraits<FPlane> : TCoreStructTraits<FPlane> {};
template <> struct TStructOpsTypeTraits<FVector3f> : TCoreStructTraits<FVector3f> {};
template <> struct TStructOpsTypeTraits<FVector2f> : TCoreStructTraits<FVector2f> {};
template <> struct TStructOpsTypeTraits<FQuat4f> : TCoreStructTraits<FQuat4f> {};
template <> struct TStructOpsTypeTraits<FIntVector> : TCoreStructTraits<FIntVector> {};
template <> struct TStructOpsTypeTraits<FIntPoint> : TCoreStructTraits<FIntPoint> {};
template <> struct TStructOpsTypeTraits<FColor> : TCoreStructTraits<FColor> {};
template <> struct TStructOpsTypeTraits<FLinearColor> : TCoreStructTraits<FLinearColor> {};
template <> struct TStructOpsTypeTraits<FTransform> : TCoreStructTraits<FTransform> {};
template <> struct TStructOpsTypeTraits<FBox> : TCoreStructTraits<FBox> {};
template <> struct TStructOpsTypeTraits<FBox2D> : TCoreStructTraits<FBox2D> {};
template <> struct TStructOpsTypeTraits<FBoxSphereBounds> : TCoreStructTraits<FBoxSphereBounds> {};
template <> struct TStructOpsTypeTraits<FRandomStream> : TCoreStructTraits<FRandomStream> {};
template <> struct TStructOpsTypeTraits<FFloatInterval> : TCoreStructTraits<FFloatInterval> {};
template <> struct TStructOpsTypeTraits<FInt32Interval> : TCoreStructTraits<FInt32Interval> {};
template <> struct TStructOpsTypeTraits<FInt32RangeBound> : TCoreStructTraits<FInt32RangeBound> {};
template <> struct TStructOpsTypeTraits<FFloatRangeBound> : TCoreStructTraits<FFloatRangeBound> {};
template <> struct TStructOpsTypeTraits<FInt32Range> : TCoreStructTraits<FInt32Range> {};
template <> struct TStructOpsTypeTraits<FFloatRange> : TCoreStructTraits<FFloatRange> {};
template <> struct TStructOpsTypeTraits<FGuid> : TCoreStructTraits<FGuid> {};
template <> struct TStructOpsTypeTraits<FDateTime> : TCoreStructTraits<FDateTime> {};
template <> struct TStructOpsTypeTraits<FTimespan> : TCoreStructTraits<FTimespan> {};
template <> struct TStructOpsTypeTraits<FFrameNumber> : TCoreStructTraits<FFrameNumber> {};
template <> struct TStructOpsTypeTraits<FFrameTime> : TCoreStructTraits<FFrameTime> {};
template <> struct TStructOpsTypeTraits<FMargin> : TCoreStructTraits<FMargin> {};
template <> struct TStructOpsTypeTraits<FFrameRate> : TCoreStructTraits<FFrameRate> {};
// clang-format on

/** As text, an FSoftObjectPath is written as a plain path, and not as a struct with members in brackets. */
template <>
struct TStructOpsTypeTraits<FSoftObjectPath> : TCoreStructTraits<FSoftObjectPath>
{
	enum
	{
		WithExportTextItem = true,
		WithImportTextItem = true
	};
};
template <>
struct TStructOpsTypeTraits<FSoftClassPath> : TStructOpsTypeTraits<FSoftObjectPath>
{
};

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

UENUM()
namespace EAxis
{
	enum Type : int
	{
		None,
		X,
		Y,
		Z,
	};
}

UENUM()
namespace EEasingFunc
{
	enum Type : int
	{
		Linear,
		Step,
		SinusoidalIn,
		SinusoidalOut,
		SinusoidalInOut,
		EaseIn,
		EaseOut,
		EaseInOut,
		ExpoIn,
		ExpoOut,
		ExpoInOut,
		CircularIn,
		CircularOut,
		CircularInOut,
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
struct FMargin
{
	UPROPERTY()
	float Left;
	UPROPERTY()
	float Top;
	UPROPERTY()
	float Right;
	UPROPERTY()
	float Bottom;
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

USTRUCT(NoExport)
struct FSoftObjectPath
{
};

USTRUCT(NoExport)
struct FSoftClassPath : public FSoftObjectPath
{
};

#endif
