#pragma once

#include "Math/Vector2D.h"

namespace UE::Math
{
	/** Axis-aligned rectangle. Invalid until the first point is added. */
	template <typename T>
	struct ENGINE_API TBox2
	{
		using FReal = T;

		TVector2<T> Min;
		TVector2<T> Max;
		bool bIsValid = false;

		constexpr TBox2() = default;
		explicit constexpr TBox2(EForceInit) {}
		constexpr TBox2(const TVector2<T>& min, const TVector2<T>& max) : Min(min), Max(max), bIsValid(true) {}

		constexpr bool operator==(const TBox2&) const = default;
		TBox2& operator+=(const TVector2<T>& point);
		constexpr TVector2<T> GetCenter() const { return (Min + Max) * T(0.5); }
		constexpr TVector2<T> GetExtent() const { return bIsValid ? (Max - Min) * T(0.5) : TVector2<T>(); }
		constexpr TVector2<T> GetSize() const { return bIsValid ? Max - Min : TVector2<T>(); }
		/** Returns false for points on the edges. */
		constexpr bool IsInside(const TVector2<T>& p) const { return p.X > Min.X && p.X < Max.X && p.Y > Min.Y && p.Y < Max.Y; }
		/** Returns true if the rectangles overlap or touch. */
		constexpr bool Intersect(const TBox2& box) const
		{
			return Min.X <= box.Max.X && box.Min.X <= Max.X && Min.Y <= box.Max.Y && box.Min.Y <= Max.Y;
		}
	};

	extern template struct TBox2<double>;
}
