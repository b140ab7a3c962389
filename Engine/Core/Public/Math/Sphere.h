#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** Sphere with a center and the radius W. */
	template <typename T>
	struct ENGINE_API TSphere
	{
		using FReal = T;

		TVector<T> Center;
		T W = 0;

		constexpr TSphere() = default;
		explicit constexpr TSphere(EForceInit) {}
		constexpr TSphere(const TVector<T>& center, T radius) : Center(center), W(radius) {}

		constexpr bool operator==(const TSphere&) const = default;
		/** Returns true if the point is in the sphere, on its surface, or at most `tolerance` outside. */
		constexpr bool IsInside(const TVector<T>& point, T tolerance = T(1.e-4)) const
		{
			return TVector<T>::DistSquared(Center, point) <= FMath::Square(W + tolerance);
		}
	};

	extern template struct TSphere<double>;
}
