#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** Plane: all points whose dot product with the normal is W. */
	template <typename T>
	struct ENGINE_API TPlane : TVector<T>
	{
		T W = 0;

		constexpr TPlane() = default;
		constexpr TPlane(T x, T y, T z, T w) : TVector<T>(x, y, z), W(w) {}
		/** Creates the plane through the point `base`. `normal` must have unit length. */
		constexpr TPlane(const TVector<T>& base, const TVector<T>& normal) : TVector<T>(normal), W(base | normal) {}
		/** Creates the plane through three points. Seen from the side to which the normal points, the points are in clockwise order. */
		TPlane(const TVector<T>& a, const TVector<T>& b, const TVector<T>& c);

		constexpr bool operator==(const TPlane&) const = default;
		constexpr const TVector<T>& GetNormal() const { return *this; }
		constexpr TVector<T> GetOrigin() const { return GetNormal() * W; }
		/** Returns the signed distance of a point. Positive on the side to which the normal points. */
		constexpr T PlaneDot(const TVector<T>& point) const { return (GetNormal() | point) - W; }
		constexpr TPlane Flip() const { return {-this->X, -this->Y, -this->Z, -W}; }
	};

	extern template struct TPlane<double>;
	extern template struct TPlane<float>;
}
