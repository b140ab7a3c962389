#pragma once

// Serialization of texts, mathematical types and times. Include Serialization/Archive.h instead of this header.

#include "Math/MathFwd.h"
#include "Serialization/Archive.h"

struct FDateTime;
struct FFrameTime;
struct FTimespan;

/**
 * Stored as the number of characters including the terminating zero, followed by the characters. If the number is positive, each character
 * takes one byte. If it is negative, the characters are UTF-16. An empty text is stored as the number 0.
 */
ENGINE_API FArchive& operator<<(FArchive& archive, FString& value);

/** Stored as doubles. Archives older than FPackageFileVersion::LargeWorldCoordinates contain floats. */
ENGINE_API FArchive& operator<<(FArchive& archive, FVector& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector2D& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector4& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FRotator& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FQuat& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FPlane& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FMatrix& value);
/** Stored as rotation, translation and scale. */
ENGINE_API FArchive& operator<<(FArchive& archive, FTransform& value);
/** Stored as the two corners, followed by a byte that is 1 if the box is valid. */
ENGINE_API FArchive& operator<<(FArchive& archive, FBox& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FBoxSphereBounds& value);

/** Always stored as floats, even in archives that store other vectors as doubles. */
ENGINE_API FArchive& operator<<(FArchive& archive, FVector3f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FVector2f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FRotator3f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FQuat4f& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FTransform3f& value);

ENGINE_API FArchive& operator<<(FArchive& archive, FIntVector& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FIntPoint& value);
/** FColor is stored as blue, green, red and alpha. */
ENGINE_API FArchive& operator<<(FArchive& archive, FColor& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FLinearColor& value);

/** Stored as four 32-bit words. */
ENGINE_API FArchive& operator<<(FArchive& archive, FGuid& value);
/** Stored as ticks of 100 ns. */
ENGINE_API FArchive& operator<<(FArchive& archive, FDateTime& value);
ENGINE_API FArchive& operator<<(FArchive& archive, FTimespan& value);
/** Stored as the frame number, then the fraction as a float. */
ENGINE_API FArchive& operator<<(FArchive& archive, FFrameTime& value);
