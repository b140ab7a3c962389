#pragma once

#include "Math/Matrix.h"

/**
 * Creates rotations from directions.
 *
 * The result has exactly the given first axis. The second axis is only a hint: it is made perpendicular to the first axis. If the second
 * axis is missing or parallel to the first, world up is used instead, or world X if the first axis is nearly vertical. If the first axis
 * has no length, the result is the identity. To get a rotator or a quaternion, call Rotator or ToQuat on the result.
 */
struct ENGINE_API FRotationMatrix : FMatrix
{
	explicit FRotationMatrix(const FRotator& rotator);
	static FMatrix Make(const FRotator& rotator) { return FRotationMatrix(rotator); }
	static FMatrix Make(const FQuat& quat);

	static FMatrix MakeFromX(const FVector& x);
	static FMatrix MakeFromZ(const FVector& z);
	static FMatrix MakeFromXY(const FVector& x, const FVector& y);
	static FMatrix MakeFromXZ(const FVector& x, const FVector& z);
	static FMatrix MakeFromYZ(const FVector& y, const FVector& z);
	static FMatrix MakeFromZX(const FVector& z, const FVector& x);
	static FMatrix MakeFromZY(const FVector& z, const FVector& y);
};
