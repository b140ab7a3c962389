#include "Math/Vector.h"

#include "Math/Color.h"
#include "Math/IntPoint.h"
#include "Math/IntVector.h"
#include "Math/Quat.h"
#include "Math/Rotator.h"
#include "Math/Vector2D.h"
#include "Math/Vector4.h"

#include "Containers/String.h"
#include "Misc/Parse.h"
#include "Templates/TypeHash.h"

namespace UE::Math
{
	template <typename T>
	TVector<T>::TVector(const TVector2<T>& v, T z) : X(v.X), Y(v.Y), Z(z)
	{
	}

	template <typename T>
	TVector<T>::TVector(const TVector4<T>& v) : X(v.X), Y(v.Y), Z(v.Z)
	{
	}

	template <typename T>
	TVector<T>::TVector(const FIntVector& v) : X(T(v.X)), Y(T(v.Y)), Z(T(v.Z))
	{
	}

	template <typename T>
	TVector<T>::TVector(const FLinearColor& colour) : X(colour.R), Y(colour.G), Z(colour.B)
	{
	}

	template <typename T>
	bool TVector<T>::Normalize(T tolerance)
	{
		const T squared = SizeSquared();
		if (squared > tolerance)
		{
			*this *= 1 / FMath::Sqrt(squared);
			return true;
		}
		return false;
	}

	template <typename T>
	TVector<T> TVector<T>::GetSafeNormal(T tolerance) const
	{
		const T squared = SizeSquared();
		if (squared == 1)
		{
			return *this;
		}
		return squared < tolerance ? ZeroVector : *this / FMath::Sqrt(squared);
	}

	template <typename T>
	TVector<T> TVector<T>::GetSafeNormal2D(T tolerance) const
	{
		return TVector(X, Y, 0).GetSafeNormal(tolerance);
	}

	template <typename T>
	TVector<T> TVector<T>::GetClampedToMaxSize(T max) const
	{
		if (max < T(1.e-4))
		{
			return ZeroVector;
		}
		const T squared = SizeSquared();
		return squared > max * max ? *this * (max / FMath::Sqrt(squared)) : *this;
	}

	template <typename T>
	TVector<T> TVector<T>::GridSnap(T grid) const
	{
		return {FMath::GridSnap(X, grid), FMath::GridSnap(Y, grid), FMath::GridSnap(Z, grid)};
	}

	template <typename T>
	TVector<T> TVector<T>::RotateAngleAxis(T degrees, const TVector& axis) const
	{
		T sine, cosine;
		FMath::SinCos(&sine, &cosine, FMath::DegreesToRadians(degrees));
		return *this * cosine + (axis ^ *this) * sine + axis * ((axis | *this) * (1 - cosine));
	}

	template <typename T>
	TRotator<T> TVector<T>::ToOrientationRotator() const
	{
		return {FMath::RadiansToDegrees(FMath::Atan2(Z, Size2D())), FMath::RadiansToDegrees(FMath::Atan2(Y, X)), 0};
	}

	template <typename T>
	TQuat<T> TVector<T>::ToOrientationQuat() const
	{
		return TQuat<T>(ToOrientationRotator());
	}

	template <typename T>
	TRotator<T> TVector<T>::Rotation() const
	{
		return ToOrientationRotator();
	}

	template <typename T>
	FString TVector<T>::ToString() const
	{
		return FString::Printf(TEXT("X=%3.3f Y=%3.3f Z=%3.3f"), X, Y, Z);
	}

	template <typename T>
	FString TVector<T>::ToCompactString() const
	{
		if (IsNearlyZero())
		{
			return TEXT("V(0)");
		}
		FString text = TEXT("V(");
		const TCHAR* separator = TEXT("");
		for (int32 axis = 0; axis < 3; ++axis)
		{
			if (!FMath::IsNearlyZero((*this)[axis]))
			{
				text += FString::Printf(TEXT("%s%s=%.2f"), separator,
					axis == 0   ? TEXT("X")
					: axis == 1 ? TEXT("Y")
								: TEXT("Z"),
					(*this)[axis]);
				separator = TEXT(", ");
			}
		}
		return text + TEXT(")");
	}

	template <typename T>
	TVector2<T>::TVector2(const FIntPoint& v) : X(T(v.X)), Y(T(v.Y))
	{
	}

	template <typename T>
	TVector2<T> TVector2<T>::GetSafeNormal(T tolerance) const
	{
		const T squared = SizeSquared();
		return squared > tolerance ? *this / FMath::Sqrt(squared) : ZeroVector;
	}

	template <typename T>
	FString TVector2<T>::ToString() const
	{
		return FString::Printf(TEXT("X=%3.3f Y=%3.3f"), X, Y);
	}

	template <typename T>
	TVector4<T>::TVector4(const FLinearColor& colour) : X(colour.R), Y(colour.G), Z(colour.B), W(colour.A)
	{
	}

	template <typename T>
	FString TVector4<T>::ToString() const
	{
		return FString::Printf(TEXT("X=%3.3f Y=%3.3f Z=%3.3f W=%3.3f"), X, Y, Z, W);
	}

	template struct TVector<double>;
	template struct TVector<float>;
	template struct TVector2<double>;
	template struct TVector2<float>;
	template struct TVector4<double>;
	template struct TVector4<float>;

	namespace
	{
		/** Returns a hash of the number. Adding 0 turns -0 into 0, because both are equal and must have the same hash. */
		uint32 HashNumber(double value)
		{
			const uint64 bits = __builtin_bit_cast(uint64, value + 0.);
			return uint32(bits) ^ uint32(bits >> 32) * 23;
		}
	}

	uint32 GetTypeHash(const TVector<double>& v)
	{
		return HashCombine(HashCombine(HashNumber(v.X), HashNumber(v.Y)), HashNumber(v.Z));
	}

	uint32 GetTypeHash(const TVector<float>& v)
	{
		return GetTypeHash(TVector<double>(v));
	}

	uint32 GetTypeHash(const TVector2<double>& v)
	{
		return HashCombine(HashNumber(v.X), HashNumber(v.Y));
	}
}

FString FIntVector::ToString() const
{
	return FString::Printf(TEXT("X=%d Y=%d Z=%d"), X, Y, Z);
}

uint32 GetTypeHash(const FIntVector& v)
{
	return HashCombine(HashCombine(uint32(v.X), uint32(v.Y)), uint32(v.Z));
}

FString FIntPoint::ToString() const
{
	return FString::Printf(TEXT("X=%d Y=%d"), X, Y);
}

uint32 GetTypeHash(const FIntPoint& v)
{
	return HashCombine(uint32(v.X), uint32(v.Y));
}
