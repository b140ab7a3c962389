#pragma once

#include "Math/Matrix.h"

/**
 * Rotations made from directions.
 *
 * The first axis is kept exactly, the second is a hint that is made perpendicular; world up, or world X for a steep
 * first axis, stands in for a hint that is missing or parallel. A first axis of no length gives the identity.
 * For a rotator or quaternion, ask the result.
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
