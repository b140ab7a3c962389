#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** Vector of four numbers, mostly passed to materials. */
	template <typename T>
	struct ENGINE_API TVector4
	{
		using FReal = T;

		T X = 0;
		T Y = 0;
		T Z = 0;
		T W = 0;

		constexpr TVector4() = default;
		constexpr TVector4(T x, T y, T z, T w) : X(x), Y(y), Z(z), W(w) {}
		constexpr TVector4(const TVector<T>& v, T w = 1) : X(v.X), Y(v.Y), Z(v.Z), W(w) {}
		explicit TVector4(const FLinearColor& colour);
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TVector4(const TVector4<U>& v)
			: X(T(v.X)), Y(T(v.Y)), Z(T(v.Z)), W(T(v.W))
		{
		}

		constexpr TVector4 operator+(const TVector4& v) const { return {X + v.X, Y + v.Y, Z + v.Z, W + v.W}; }
		constexpr TVector4 operator-(const TVector4& v) const { return {X - v.X, Y - v.Y, Z - v.Z, W - v.W}; }
		constexpr TVector4 operator*(T scale) const { return {X * scale, Y * scale, Z * scale, W * scale}; }
		constexpr bool operator==(const TVector4&) const = default;
		constexpr T operator[](int32 i) const { return i == 0 ? X : i == 1 ? Y : i == 2 ? Z : W; }

		/** For example "X=1.000 Y=2.500 Z=0.000 W=1.000". */
		FString ToString() const;
	};

	extern template struct TVector4<double>;
	extern template struct TVector4<float>;
}
