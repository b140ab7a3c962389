#pragma once

#include "Math/MathUtility.h"

class FString;
class FArchive;

namespace UE::Math
{
	/**
	 * Point or direction in space: X forward, Y right, Z up, in cm.
	 *
	 * == compares exactly. Equals and IsNearlyZero have a default tolerance of 1e-4 for each component.
	 */
	template <typename T>
	struct ENGINE_API TVector
	{
		using FReal = T;

		T X = 0;
		T Y = 0;
		T Z = 0;

		static const TVector ZeroVector;
		static const TVector OneVector;
		static const TVector ForwardVector;
		static const TVector BackwardVector;
		static const TVector RightVector;
		static const TVector LeftVector;
		static const TVector UpVector;
		static const TVector DownVector;

		constexpr TVector() = default;
		constexpr TVector(T x, T y, T z) : X(x), Y(y), Z(z) {}
		explicit constexpr TVector(T all) : X(all), Y(all), Z(all) {}
		explicit constexpr TVector(EForceInit) {}
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TVector(const TVector<U>& v) : X(T(v.X)), Y(T(v.Y)), Z(T(v.Z)) {}
		TVector(const TVector2<T>& v, T z);
		explicit TVector(const TVector4<T>& v);
		explicit TVector(const FIntVector& v);
		explicit TVector(const FLinearColor& colour);

		// Arithmetic, component by component. | is the dot product and ^ is the cross product. For example, Up ^ Forward is Right.

		constexpr TVector operator+(const TVector& v) const { return {X + v.X, Y + v.Y, Z + v.Z}; }
		constexpr TVector operator-(const TVector& v) const { return {X - v.X, Y - v.Y, Z - v.Z}; }
		constexpr TVector operator*(const TVector& v) const { return {X * v.X, Y * v.Y, Z * v.Z}; }
		constexpr TVector operator/(const TVector& v) const { return {X / v.X, Y / v.Y, Z / v.Z}; }
		constexpr TVector operator+(T all) const { return {X + all, Y + all, Z + all}; }
		constexpr TVector operator-(T all) const { return {X - all, Y - all, Z - all}; }
		constexpr TVector operator*(T scale) const { return {X * scale, Y * scale, Z * scale}; }
		constexpr TVector operator/(T scale) const { return {X / scale, Y / scale, Z / scale}; }
		constexpr TVector operator-() const { return {-X, -Y, -Z}; }
		friend constexpr TVector operator*(T scale, const TVector& v) { return v * scale; }
		constexpr TVector& operator+=(const TVector& v) { return *this = *this + v; }
		constexpr TVector& operator-=(const TVector& v) { return *this = *this - v; }
		constexpr TVector& operator*=(const TVector& v) { return *this = *this * v; }
		constexpr TVector& operator/=(const TVector& v) { return *this = *this / v; }
		constexpr TVector& operator*=(T scale) { return *this = *this * scale; }
		constexpr TVector& operator/=(T scale) { return *this = *this / scale; }
		constexpr T operator|(const TVector& v) const { return X * v.X + Y * v.Y + Z * v.Z; }
		constexpr TVector operator^(const TVector& v) const { return {Y * v.Z - Z * v.Y, Z * v.X - X * v.Z, X * v.Y - Y * v.X}; }
		constexpr bool operator==(const TVector&) const = default;
		constexpr T& operator[](int32 axis) { return axis == 0 ? X : axis == 1 ? Y : Z; }
		constexpr T operator[](int32 axis) const { return axis == 0 ? X : axis == 1 ? Y : Z; }

		static constexpr T DotProduct(const TVector& a, const TVector& b) { return a | b; }
		constexpr T Dot(const TVector& v) const { return *this | v; }
		constexpr TVector Cross(const TVector& v) const { return *this ^ v; }

		// Length and distance

		constexpr T SizeSquared() const { return *this | *this; }
		constexpr T SizeSquared2D() const { return X * X + Y * Y; }
		T Size() const { return FMath::Sqrt(SizeSquared()); }
		T Size2D() const { return FMath::Sqrt(SizeSquared2D()); }
		T Length() const { return Size(); }
		static T Dist(const TVector& a, const TVector& b) { return (b - a).Size(); }
		static T Distance(const TVector& a, const TVector& b) { return (b - a).Size(); }
		static T Dist2D(const TVector& a, const TVector& b) { return (b - a).Size2D(); }
		static constexpr T DistSquared(const TVector& a, const TVector& b) { return (b - a).SizeSquared(); }
		static constexpr T DistSquared2D(const TVector& a, const TVector& b) { return (b - a).SizeSquared2D(); }
		static constexpr T DistSquaredXY(const TVector& a, const TVector& b) { return (b - a).SizeSquared2D(); }

		// Comparisons and validity

		constexpr bool IsZero() const { return X == 0 && Y == 0 && Z == 0; }
		bool IsNearlyZero(T tolerance = T(1.e-4)) const
		{
			return FMath::Abs(X) <= tolerance && FMath::Abs(Y) <= tolerance && FMath::Abs(Z) <= tolerance;
		}
		bool Equals(const TVector& v, T tolerance = T(1.e-4)) const { return (*this - v).IsNearlyZero(tolerance); }
		/** Returns true if the squared length differs from 1 by less than 0.01. */
		bool IsNormalized() const { return FMath::Abs(1 - SizeSquared()) < T(0.01); }
		/** Returns true if any component is infinite or NaN. */
		bool ContainsNaN() const { return !FMath::IsFinite(X) || !FMath::IsFinite(Y) || !FMath::IsFinite(Z); }

		// Unit vectors. The tolerance applies to the squared length.

		/** If the vector is too short, returns false and does not change it. */
		bool Normalize(T tolerance = UE_SMALL_NUMBER);
		/** Returns the normalized vector, or zero if the vector is too short. */
		TVector GetSafeNormal(T tolerance = UE_SMALL_NUMBER) const;
		TVector GetSafeNormal2D(T tolerance = UE_SMALL_NUMBER) const;

		// Minimum, maximum and limited values

		constexpr T GetMax() const { return FMath::Max3(X, Y, Z); }
		constexpr T GetMin() const { return FMath::Min3(X, Y, Z); }
		T GetAbsMax() const { return GetAbs().GetMax(); }
		T GetAbsMin() const { return GetAbs().GetMin(); }
		TVector GetAbs() const { return {FMath::Abs(X), FMath::Abs(Y), FMath::Abs(Z)}; }
		constexpr TVector ComponentMin(const TVector& v) const
		{
			return {FMath::Min(X, v.X), FMath::Min(Y, v.Y), FMath::Min(Z, v.Z)};
		}
		constexpr TVector ComponentMax(const TVector& v) const
		{
			return {FMath::Max(X, v.X), FMath::Max(Y, v.Y), FMath::Max(Z, v.Z)};
		}
		static constexpr TVector Min(const TVector& a, const TVector& b) { return a.ComponentMin(b); }
		static constexpr TVector Max(const TVector& a, const TVector& b) { return a.ComponentMax(b); }
		TVector GetClampedToMaxSize(T max) const;
		TVector GridSnap(T grid) const;

		// Projections, reflections and rotations

		/** Projects this vector onto another vector of any length. */
		constexpr TVector ProjectOnTo(const TVector& v) const { return v * ((*this | v) / (v | v)); }
		constexpr TVector ProjectOnToNormal(const TVector& normal) const { return normal * (*this | normal); }
		/** Returns the signed distance of a point from a plane. Positive on the side to which the normal points. */
		static constexpr T PointPlaneDist(const TVector& point, const TVector& planeBase, const TVector& planeNormal)
		{
			return (point - planeBase) | planeNormal;
		}
		static constexpr TVector PointPlaneProject(const TVector& point, const TVector& planeBase, const TVector& planeNormal)
		{
			return point - planeNormal * PointPlaneDist(point, planeBase, planeNormal);
		}
		static constexpr TVector VectorPlaneProject(const TVector& v, const TVector& planeNormal)
		{
			return v - v.ProjectOnToNormal(planeNormal);
		}
		constexpr TVector MirrorByVector(const TVector& normal) const { return *this - normal * (2 * (*this | normal)); }
		/** Rotates about an axis of unit length. A positive angle about Up turns X to Y. */
		TVector RotateAngleAxis(T degrees, const TVector& axis) const;

		// Return the rotation whose X axis points along this vector, without roll. For the zero vector, all angles are 0.

		TRotator<T> ToOrientationRotator() const;
		TQuat<T> ToOrientationQuat() const;
		TRotator<T> Rotation() const;

		/** For example "X=1.000 Y=2.500 Z=0.000". */
		FString ToString() const;
		/** Returns "V(0)", or only the components that are not 0: "V(X=1.00, Z=2.50)". */
		FString ToCompactString() const;
	};

	template <typename T>
	inline constexpr TVector<T> TVector<T>::ZeroVector{0, 0, 0};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::OneVector{1, 1, 1};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::ForwardVector{1, 0, 0};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::BackwardVector{-1, 0, 0};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::RightVector{0, 1, 0};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::LeftVector{0, -1, 0};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::UpVector{0, 0, 1};
	template <typename T>
	inline constexpr TVector<T> TVector<T>::DownVector{0, 0, -1};

	extern template struct TVector<double>;
	extern template struct TVector<float>;

	ENGINE_API uint32 GetTypeHash(const TVector<double>& v);
	ENGINE_API uint32 GetTypeHash(const TVector<float>& v);
}
