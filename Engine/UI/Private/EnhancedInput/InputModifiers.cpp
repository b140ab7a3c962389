#include "InputModifiers.h"

FVector UInputModifierSwizzleAxis::ModifyRaw(const FVector& value, float) const
{
	switch (Order)
	{
	case EInputAxisSwizzle::ZYX:
		return FVector(value.Z, value.Y, value.X);
	case EInputAxisSwizzle::XZY:
		return FVector(value.X, value.Z, value.Y);
	case EInputAxisSwizzle::YZX:
		return FVector(value.Y, value.Z, value.X);
	case EInputAxisSwizzle::ZXY:
		return FVector(value.Z, value.X, value.Y);
	default:
		return FVector(value.Y, value.X, value.Z);
	}
}
