#pragma once

#include "Math/Matrix.h"

/**
 * Makes rotations from directions.
 *
 * The first axis is exact. The second one is a hint, which is made perpendicular to the first. If the hint is missing or
 * parallel to the first axis, world up is used instead, or world X for a steep first axis. A first axis without length gives
 * the identity. To get a rotator or a quaternion, call Rotator or ToQuat on the result.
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
