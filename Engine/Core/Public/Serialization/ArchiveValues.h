#pragma once

// Texts, mathematical types and times in archives. Included by Serialization/Archive.h, which is the header to name.

#include "Math/MathFwd.h"
#include "Serialization/Archive.h"

struct FDateTime;
struct FFrameTime;
struct FTimespan;

/**
 * The number of characters with the terminating zero, then the characters: one byte each after a positive number, UTF-16
 * after a negative one. An empty text is the number 0 alone.
 */
ENGINE_API FArchive& operator<<(FArchive& archive, FString& value);

/** Doubles; floats in archives older than FPackageFileVersion::LargeWorldCoordinates. */
ENGINE_API FArchive& operator<<(FArchive& archive, FVector& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector2D& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector4& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FRotator& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FQuat& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FPlane& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FMatrix& value);
/** Rotation, translation, scale. */
ENGINE_API FArchive& operator<<(FArchive& archive, FTransform& value);
/** The corners, then a byte: whether the box is valid. */
ENGINE_API FArchive& operator<<(FArchive& archive, FBox& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FBoxSphereBounds& value);

/** Floats, whatever the archive's version. */
ENGINE_API FArchive& operator<<(FArchive& archive, FVector3f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector2f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FRotator3f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FQuat4f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FTransform3f& value);

ENGINE_API FArchive& operator<<(FArchive& archive, FIntVector& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FIntPoint& value);
/** Blue, green, red, alpha. */
ENGINE_API FArchive& operator<<(FArchive& archive, FColor& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FLinearColor& value);

/** Four words. */
ENGINE_API FArchive& operator<<(FArchive& archive, FGuid& value);
/** Ticks of 100 ns. */
ENGINE_API FArchive& operator<<(FArchive& archive, FDateTime& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FTimespan& value);
/** The frame, then the part of it as a float. */
ENGINE_API FArchive& operator<<(FArchive& archive, FFrameTime& value);
