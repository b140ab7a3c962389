#pragma once

#include "Math/MathUtility.h"
#include "Math/Vector.h"

namespace UE::Math
{
	/** Point or direction in a plane, for example on the map or the screen. Also used for pairs of input values. */
	template <typename T>
	struct ENGINE_API TVector2
	{
		using FReal = T;

		T X = 0;
		T Y = 0;

		static const TVector2 ZeroVector;
		static const TVector2 UnitVector;

		constexpr TVector2() = default;
		constexpr TVector2(T x, T y) : X(x), Y(y) {}
		explicit constexpr TVector2(T all) : X(all), Y(all) {}
		explicit constexpr TVector2(EForceInit) {}
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TVector2(const TVector2<U>& v) : X(T(v.X)), Y(T(v.Y)) {}
		explicit constexpr TVector2(const TVector<T>& v) : X(v.X), Y(v.Y) {}
		explicit TVector2(const FIntPoint& v);

		// Arithmetic, component by component. | is the dot product. ^ is the Z component of the cross product.

		constexpr TVector2 operator+(const TVector2& v) const { return {X + v.X, Y + v.Y}; }
		constexpr TVector2 operator-(const TVector2& v) const { return {X - v.X, Y - v.Y}; }
		constexpr TVector2 operator*(const TVector2& v) const { return {X * v.X, Y * v.Y}; }
		constexpr TVector2 operator/(const TVector2& v) const { return {X / v.X, Y / v.Y}; }
		constexpr TVector2 operator+(T all) const { return {X + all, Y + all}; }
		constexpr TVector2 operator-(T all) const { return {X - all, Y - all}; }
		constexpr TVector2 operator*(T scale) const { return {X * scale, Y * scale}; }
		constexpr TVector2 operator/(T scale) const { return {X / scale, Y / scale}; }
		constexpr TVector2 operator-() const { return {-X, -Y}; }
		friend constexpr TVector2 operator*(T scale, const TVector2& v) { return v * scale; }
		constexpr TVector2& operator+=(const TVector2& v) { return *this = *this + v; }
		constexpr TVector2& operator-=(const TVector2& v) { return *this = *this - v; }
		constexpr TVector2& operator*=(const TVector2& v) { return *this = *this * v; }
		constexpr TVector2& operator/=(const TVector2& v) { return *this = *this / v; }
		constexpr TVector2& operator*=(T scale) { return *this = *this * scale; }
		constexpr TVector2& operator/=(T scale) { return *this = *this / scale; }
		constexpr T operator|(const TVector2& v) const { return X * v.X + Y * v.Y; }
		constexpr T operator^(const TVector2& v) const { return X * v.Y - Y * v.X; }
		constexpr bool operator==(const TVector2&) const = default;

		static constexpr T DotProduct(const TVector2& a, const TVector2& b) { return a | b; }

		constexpr T SizeSquared() const { return *this | *this; }
		T Size() const { return FMath::Sqrt(SizeSquared()); }
		T Length() const { return Size(); }
		static T Distance(const TVector2& a, const TVector2& b) { return (b - a).Size(); }
		static constexpr T DistSquared(const TVector2& a, const TVector2& b) { return (b - a).SizeSquared(); }

		constexpr bool IsZero() const { return X == 0 && Y == 0; }
		bool IsNearlyZero(T tolerance = T(1.e-4)) const { return FMath::Abs(X) <= tolerance && FMath::Abs(Y) <= tolerance; }
		bool Equals(const TVector2& v, T tolerance = T(1.e-4)) const { return (*this - v).IsNearlyZero(tolerance); }
		bool ContainsNaN() const { return !FMath::IsFinite(X) || !FMath::IsFinite(Y); }

		/** Returns the normalized vector, or zero if the squared length is not above the tolerance. */
		TVector2 GetSafeNormal(T tolerance = UE_SMALL_NUMBER) const;
		constexpr T GetMax() const { return FMath::Max(X, Y); }
		constexpr T GetMin() const { return FMath::Min(X, Y); }
		TVector2 GetAbs() const { return {FMath::Abs(X), FMath::Abs(Y)}; }

		/** For example "X=1.000 Y=2.500". */
		FString ToString() const;
	};

	template <typename T>
	inline constexpr TVector2<T> TVector2<T>::ZeroVector{0, 0};
	template <typename T>
	inline constexpr TVector2<T> TVector2<T>::UnitVector{1, 1};

	extern template struct TVector2<double>;
	extern template struct TVector2<float>;

	ENGINE_API uint32 GetTypeHash(const TVector2<double>& v);
}
