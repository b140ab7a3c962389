#include "Math/Matrix.h"
#include "Math/Quat.h"
#include "Math/RotationMatrix.h"
#include "Math/Rotator.h"

#include "Containers/String.h"
#include "Misc/Parse.h"

namespace UE::Math
{
	template <typename T>
	TRotator<T>::TRotator(const TQuat<T>& quat) : TRotator(quat.Rotator())
	{
	}

	template <typename T>
	T TRotator<T>::ClampAxis(T degrees)
	{
		degrees = FMath::Fmod(degrees, T(360));
		return degrees < 0 ? degrees + 360 : degrees;
	}

	template <typename T>
	T TRotator<T>::NormalizeAxis(T degrees)
	{
		degrees = ClampAxis(degrees);
		return degrees > 180 ? degrees - 360 : degrees;
	}

	template <typename T>
	bool TRotator<T>::IsNearlyZero(T tolerance) const
	{
		return FMath::Abs(NormalizeAxis(Pitch)) <= tolerance && FMath::Abs(NormalizeAxis(Yaw)) <= tolerance &&
			   FMath::Abs(NormalizeAxis(Roll)) <= tolerance;
	}

	template <typename T>
	TVector<T> TRotator<T>::Vector() const
	{
		T sinPitch, cosPitch, sinYaw, cosYaw;
		FMath::SinCos(&sinPitch, &cosPitch, FMath::DegreesToRadians(FMath::Fmod(Pitch, T(360))));
		FMath::SinCos(&sinYaw, &cosYaw, FMath::DegreesToRadians(FMath::Fmod(Yaw, T(360))));
		return {cosPitch * cosYaw, cosPitch * sinYaw, sinPitch};
	}

	template <typename T>
	TQuat<T> TRotator<T>::Quaternion() const
	{
		return TQuat<T>(*this);
	}

	template <typename T>
	TRotator<T> TRotator<T>::GetInverse() const
	{
		return Quaternion().Inverse().Rotator();
	}

	template <typename T>
	TVector<T> TRotator<T>::RotateVector(const TVector<T>& v) const
	{
		return Quaternion().RotateVector(v);
	}

	template <typename T>
	TVector<T> TRotator<T>::UnrotateVector(const TVector<T>& v) const
	{
		return Quaternion().UnrotateVector(v);
	}

	template <typename T>
	FString TRotator<T>::ToString() const
	{
		return FString::Printf(TEXT("P=%f Y=%f R=%f"), Pitch, Yaw, Roll);
	}

	template <typename T>
	FString TRotator<T>::ToCompactString() const
	{
		if (IsNearlyZero())
		{
			return TEXT("R(0)");
		}
		FString text = TEXT("R(");
		const TCHAR* separator = TEXT("");
		const auto add = [&](const TCHAR* name, T angle)
		{
			if (!FMath::IsNearlyZero(angle))
			{
				text += FString::Printf(TEXT("%s%s=%.2f"), separator, name, angle);
				separator = TEXT(", ");
			}
		};
		add(TEXT("P"), Pitch);
		add(TEXT("Y"), Yaw);
		add(TEXT("R"), Roll);
		return text + TEXT(")");
	}

	template <typename T>
	TQuat<T>::TQuat(const TVector<T>& axis, T radians)
	{
		T sine;
		FMath::SinCos(&sine, &W, radians / 2);
		X = sine * axis.X;
		Y = sine * axis.Y;
		Z = sine * axis.Z;
	}

	template <typename T>
	TQuat<T>::TQuat(const TRotator<T>& rotator)
	{
		const T halfDegrees = FMath::DegreesToRadians(T(0.5));
		T sp, cp, sy = 0, cy = 1, sr, cr;
		if (rotator.Yaw != 0)
		{
			FMath::SinCos(&sy, &cy, FMath::Fmod(rotator.Yaw, T(360)) * halfDegrees);
		}
		// Faster path for rotations that have only a yaw. This is the case for most objects.
		if (rotator.Pitch == 0 && rotator.Roll == 0)
		{
			X = Y = 0;
			Z = sy;
			W = cy;
			return;
		}
		FMath::SinCos(&sp, &cp, FMath::Fmod(rotator.Pitch, T(360)) * halfDegrees);
		FMath::SinCos(&sr, &cr, FMath::Fmod(rotator.Roll, T(360)) * halfDegrees);
		X = cr * sp * sy - sr * cp * cy;
		Y = -cr * sp * cy - sr * cp * sy;
		Z = cr * cp * sy - sr * sp * cy;
		W = cr * cp * cy + sr * sp * sy;
	}

	template <typename T>
	TQuat<T>::TQuat(const TMatrix<T>& matrix)
	{
		const auto& m = matrix.M;
		const T diagonal[3] = {m[0][0], m[1][1], m[2][2]};
		const T trace = diagonal[0] + diagonal[1] + diagonal[2];
		if (trace > 0)
		{
			const T twice = FMath::Sqrt(trace + 1);
			W = twice / 2;
			const T scale = T(0.5) / twice;
			X = (m[1][2] - m[2][1]) * scale;
			Y = (m[2][0] - m[0][2]) * scale;
			Z = (m[0][1] - m[1][0]) * scale;
			return;
		}
		// Computes the largest of X, Y and Z first, because the other components are divided by it.
		const int32 i = diagonal[0] >= diagonal[1] && diagonal[0] >= diagonal[2] ? 0 : diagonal[1] >= diagonal[2] ? 1 : 2;
		const int32 j = (i + 1) % 3;
		const int32 k = (i + 2) % 3;
		const T twice = FMath::Sqrt(FMath::Max(T(0), diagonal[i] - diagonal[j] - diagonal[k] + 1));
		const T scale = twice > 0 ? T(0.5) / twice : T(0);
		T axes[3];
		axes[i] = twice / 2;
		axes[j] = (m[i][j] + m[j][i]) * scale;
		axes[k] = (m[i][k] + m[k][i]) * scale;
		X = axes[0];
		Y = axes[1];
		Z = axes[2];
		W = (m[j][k] - m[k][j]) * scale;
	}

	template <typename T>
	void TQuat<T>::Normalize(T tolerance)
	{
		*this = GetNormalized(tolerance);
	}

	template <typename T>
	TQuat<T> TQuat<T>::GetNormalized(T tolerance) const
	{
		const T squared = SizeSquared();
		return squared >= tolerance ? *this * (1 / FMath::Sqrt(squared)) : Identity;
	}

	template <typename T>
	bool TQuat<T>::Equals(const TQuat& q, T tolerance) const
	{
		const auto isSmall = [tolerance](const TQuat& d)
		{
			return FMath::Abs(d.X) <= tolerance && FMath::Abs(d.Y) <= tolerance && FMath::Abs(d.Z) <= tolerance &&
				   FMath::Abs(d.W) <= tolerance;
		};
		return isSmall(*this - q) || isSmall(*this + q);
	}

	template <typename T>
	bool TQuat<T>::ContainsNaN() const
	{
		return !FMath::IsFinite(X) || !FMath::IsFinite(Y) || !FMath::IsFinite(Z) || !FMath::IsFinite(W);
	}

	template <typename T>
	TRotator<T> TQuat<T>::Rotator() const
	{
		const T sinPitch = 2 * (X * Z - W * Y);
		const T forwardY = 2 * (W * Z + X * Y);
		const T forwardX = 1 - 2 * (Y * Y + Z * Z);
		TRotator<T> rotator;
		if (X == 0 && Y == 0)
		{
			rotator.Yaw = Z == 0 ? T(0) : FMath::RadiansToDegrees(FMath::Atan2(forwardY, forwardX));
			return rotator;
		}
		const T cosPitch = FMath::Sqrt(forwardX * forwardX + forwardY * forwardY);
		rotator.Pitch = FMath::RadiansToDegrees(FMath::Atan2(sinPitch, cosPitch));
		if (cosPitch > T(sizeof(T) == 8 ? 1.e-8 : 1.e-4))
		{
			rotator.Yaw = FMath::RadiansToDegrees(FMath::Atan2(forwardY, forwardX));
			rotator.Roll = FMath::RadiansToDegrees(FMath::Atan2(-2 * (W * X + Y * Z), 1 - 2 * (X * X + Y * Y)));
		}
		else
		{
			// The pitch is 90 or -90 degrees, so yaw and roll rotate about the same axis. Stores the whole rotation in the yaw.
			const T turn = 2 * FMath::RadiansToDegrees(FMath::Atan2(X, W));
			rotator.Yaw = TRotator<T>::NormalizeAxis(sinPitch > 0 ? turn : -turn);
		}
		return rotator;
	}

	template <typename T>
	TVector<T> TQuat<T>::Euler() const
	{
		return Rotator().Euler();
	}

	template <typename T>
	T TQuat<T>::GetAngle() const
	{
		return 2 * FMath::Atan2(TVector<T>(X, Y, Z).Size(), W);
	}

	template <typename T>
	T TQuat<T>::AngularDistance(const TQuat& q) const
	{
		const T dot = *this | q;
		return FMath::Acos(2 * dot * dot - 1);
	}

	template <typename T>
	TQuat<T> TQuat<T>::FindBetweenNormals(const TVector<T>& from, const TVector<T>& to)
	{
		const T w = 1 + (from | to);
		if (w > T(sizeof(T) == 8 ? 1.e-14 : 1.e-6))
		{
			const TVector<T> axis = from ^ to;
			return TQuat(axis.X, axis.Y, axis.Z, w).GetNormalized();
		}
		// The directions are opposite. The result is half a turn about any perpendicular axis.
		const TVector<T> axis =
			FMath::Abs(from.X) > FMath::Abs(from.Y) ? TVector<T>(-from.Z, 0, from.X) : TVector<T>(0, -from.Z, from.Y);
		return TQuat(axis.X, axis.Y, axis.Z, 0).GetNormalized();
	}

	template <typename T>
	TQuat<T> TQuat<T>::FindBetweenVectors(const TVector<T>& from, const TVector<T>& to)
	{
		const TVector<T> a = from.GetSafeNormal();
		const TVector<T> b = to.GetSafeNormal();
		return a.IsZero() || b.IsZero() ? Identity : FindBetweenNormals(a, b);
	}

	template <typename T>
	TQuat<T> TQuat<T>::Slerp(const TQuat& a, const TQuat& b, T alpha)
	{
		return Slerp_NotNormalized(a, b, alpha).GetNormalized();
	}

	template <typename T>
	TQuat<T> TQuat<T>::Slerp_NotNormalized(const TQuat& a, const TQuat& b, T alpha)
	{
		const T dot = a | b;
		const T cosine = FMath::Abs(dot);
		T partA = 1 - alpha;
		T partB = alpha;
		if (cosine < T(0.9999))
		{
			const T angle = FMath::Acos(cosine);
			const T inverseSine = 1 / FMath::Sin(angle);
			partA = FMath::Sin((1 - alpha) * angle) * inverseSine;
			partB = FMath::Sin(alpha * angle) * inverseSine;
		}
		return a * partA + b * (dot < 0 ? -partB : partB);
	}

	template <typename T>
	FString TQuat<T>::ToString() const
	{
		return FString::Printf(TEXT("X=%.9f Y=%.9f Z=%.9f W=%.9f"), X, Y, Z, W);
	}

	template struct TRotator<double>;
	template struct TRotator<float>;
	template struct TQuat<double>;
	template struct TQuat<float>;
}

namespace
{
	/**
	 * Creates a rotation matrix. Axis `first` (0 is X) points along `firstAxis`, and axis `second` as closely as possible along
	 * `secondHint`.
	 */
	FMatrix MakeFromAxes(int32 first, const FVector& firstAxis, int32 second, const FVector& secondHint)
	{
		FVector axes[3];
		axes[first] = firstAxis.GetSafeNormal();
		if (axes[first].IsZero())
		{
			return FMatrix::Identity;
		}
		FVector hint = secondHint.GetSafeNormal();
		if (hint.IsZero() || FMath::IsNearlyEqual(FMath::Abs(axes[first] | hint), 1.))
		{
			hint = FMath::Abs(axes[first].Z) < 0.9999 ? FVector::UpVector : FVector::ForwardVector;
		}
		const int32 third = 3 - first - second;
		if (second == (first + 1) % 3)
		{
			axes[third] = (axes[first] ^ hint).GetSafeNormal();
			axes[second] = axes[third] ^ axes[first];
		}
		else
		{
			axes[third] = (hint ^ axes[first]).GetSafeNormal();
			axes[second] = axes[first] ^ axes[third];
		}
		return {axes[0], axes[1], axes[2], FVector::ZeroVector};
	}
}

FRotationMatrix::FRotationMatrix(const FRotator& rotator) : FMatrix(Make(rotator.Quaternion())) {}

FMatrix FRotationMatrix::Make(const FQuat& quat)
{
	return {quat.GetAxisX(), quat.GetAxisY(), quat.GetAxisZ(), FVector::ZeroVector};
}

FMatrix FRotationMatrix::MakeFromX(const FVector& x)
{
	return MakeFromAxes(0, x, 2, FVector::ZeroVector);
}
FMatrix FRotationMatrix::MakeFromZ(const FVector& z)
{
	return MakeFromAxes(2, z, 1, FVector::ZeroVector);
}
FMatrix FRotationMatrix::MakeFromXY(const FVector& x, const FVector& y)
{
	return MakeFromAxes(0, x, 1, y);
}
FMatrix FRotationMatrix::MakeFromXZ(const FVector& x, const FVector& z)
{
	return MakeFromAxes(0, x, 2, z);
}
FMatrix FRotationMatrix::MakeFromYZ(const FVector& y, const FVector& z)
{
	return MakeFromAxes(1, y, 2, z);
}
FMatrix FRotationMatrix::MakeFromZX(const FVector& z, const FVector& x)
{
	return MakeFromAxes(2, z, 0, x);
}
FMatrix FRotationMatrix::MakeFromZY(const FVector& z, const FVector& y)
{
	return MakeFromAxes(2, z, 1, y);
}
