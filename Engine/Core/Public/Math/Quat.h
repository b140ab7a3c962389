#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** A rotation as a unit quaternion. A * B applies B first. */
	template <typename T>
	struct ENGINE_API TQuat
	{
		using FReal = T;

		T X = 0;
		T Y = 0;
		T Z = 0;
		T W = 1;

		static const TQuat Identity;

		constexpr TQuat() = default;
		constexpr TQuat(T x, T y, T z, T w) : X(x), Y(y), Z(z), W(w) {}
		explicit constexpr TQuat(EForceInit) {}
		/** Creates a rotation about an axis, which must have unit length. */
		TQuat(const TVector<T>& axis, T radians);
		explicit TQuat(const TRotator<T>& rotator);
		/** Creates the rotation of a matrix, which must not be scaled. */
		explicit TQuat(const TMatrix<T>& matrix);
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TQuat(const TQuat<U>& q) : X(T(q.X)), Y(T(q.Y)), Z(T(q.Z)), W(T(q.W))
		{
		}

		constexpr TQuat operator*(const TQuat& q) const
		{
			return {W * q.X + X * q.W + Y * q.Z - Z * q.Y, W * q.Y - X * q.Z + Y * q.W + Z * q.X,
				W * q.Z + X * q.Y - Y * q.X + Z * q.W, W * q.W - X * q.X - Y * q.Y - Z * q.Z};
		}
		constexpr TQuat& operator*=(const TQuat& q) { return *this = *this * q; }
		constexpr TVector<T> operator*(const TVector<T>& v) const { return RotateVector(v); }
		constexpr TQuat operator+(const TQuat& q) const { return {X + q.X, Y + q.Y, Z + q.Z, W + q.W}; }
		constexpr TQuat operator-(const TQuat& q) const { return {X - q.X, Y - q.Y, Z - q.Z, W - q.W}; }
		constexpr TQuat operator-() const { return {-X, -Y, -Z, -W}; }
		constexpr TQuat operator*(T scale) const { return {X * scale, Y * scale, Z * scale, W * scale}; }
		constexpr T operator|(const TQuat& q) const { return X * q.X + Y * q.Y + Z * q.Z + W * q.W; }
		constexpr bool operator==(const TQuat&) const = default;

		constexpr T SizeSquared() const { return *this | *this; }
		T Size() const { return FMath::Sqrt(SizeSquared()); }
		/** Sets the quaternion to the identity if its squared length is below the tolerance. */
		void Normalize(T tolerance = UE_SMALL_NUMBER);
		TQuat GetNormalized(T tolerance = UE_SMALL_NUMBER) const;
		bool IsNormalized() const { return FMath::Abs(1 - SizeSquared()) < T(0.01); }
		/** Returns true if both are the same rotation. A quaternion and its negation are the same rotation. */
		bool Equals(const TQuat& q, T tolerance = T(1.e-4)) const;
		bool IsIdentity(T tolerance = UE_SMALL_NUMBER) const { return Equals(Identity, tolerance); }
		bool ContainsNaN() const;

		constexpr TQuat Inverse() const { return {-X, -Y, -Z, W}; }
		constexpr TVector<T> RotateVector(const TVector<T>& v) const
		{
			const TVector<T> q{X, Y, Z};
			const TVector<T> t = (q ^ v) * T(2);
			return v + t * W + (q ^ t);
		}
		constexpr TVector<T> UnrotateVector(const TVector<T>& v) const { return Inverse().RotateVector(v); }
		constexpr TVector<T> GetAxisX() const { return RotateVector({1, 0, 0}); }
		constexpr TVector<T> GetAxisY() const { return RotateVector({0, 1, 0}); }
		constexpr TVector<T> GetAxisZ() const { return RotateVector({0, 0, 1}); }
		constexpr TVector<T> GetForwardVector() const { return GetAxisX(); }
		constexpr TVector<T> GetRightVector() const { return GetAxisY(); }
		constexpr TVector<T> GetUpVector() const { return GetAxisZ(); }
		constexpr TVector<T> Vector() const { return GetAxisX(); }

		TRotator<T> Rotator() const;
		/** Returns roll, pitch and yaw in degrees, in this order. */
		TVector<T> Euler() const;
		/** Both functions return an angle in radians. */
		T GetAngle() const;
		T AngularDistance(const TQuat& q) const;

		/** Return the smallest rotation that turns one direction into the other. */
		static TQuat FindBetweenNormals(const TVector<T>& from, const TVector<T>& to);
		static TQuat FindBetweenVectors(const TVector<T>& from, const TVector<T>& to);
		/** Interpolate between two rotations, along the shorter way. */
		static TQuat Slerp(const TQuat& a, const TQuat& b, T alpha);
		static TQuat Slerp_NotNormalized(const TQuat& a, const TQuat& b, T alpha);

		FString ToString() const;
	};

	template <typename T>
	inline constexpr TQuat<T> TQuat<T>::Identity{0, 0, 0, 1};

	extern template struct TQuat<double>;
	extern template struct TQuat<float>;
}
