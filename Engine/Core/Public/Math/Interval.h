#pragma once

#include "Math/MathUtility.h"

/** All numbers from Min to Max. Initially empty, with Min greater than Max. The first call of Include sets both to the same number. */
template <typename T>
struct TInterval
{
	T Min = Largest();
	T Max = std::is_floating_point_v<T> ? T(-Largest()) : T(-Largest() - 1);

	constexpr TInterval() = default;
	constexpr TInterval(T min, T max) : Min(min), Max(max) {}

	constexpr bool operator==(const TInterval&) const = default;
	constexpr bool IsValid() const { return Min <= Max; }
	/** Returns Max - Min. Negative if the interval is empty. */
	constexpr T Size() const { return Max - Min; }
	constexpr bool Contains(T value) const { return IsValid() && value >= Min && value <= Max; }
	constexpr void Include(T value)
	{
		Min = FMath::Min(Min, value);
		Max = FMath::Max(Max, value);
	}
	constexpr void Expand(T by)
	{
		if (IsValid())
		{
			Min -= by;
			Max += by;
		}
	}
	/** Returns Min if `alpha` is 0, and Max if it is 1. Returns 0 if the interval is empty. */
	constexpr T Interpolate(float alpha) const { return IsValid() ? Min + T(alpha * Size()) : T(); }

private:
	static constexpr T Largest()
	{
		if constexpr (std::is_same_v<T, float>)
		{
			return FLT_MAX;
		}
		else
		{
			static_assert(std::is_same_v<T, int32>);
			return INT32_MAX;
		}
	}
};

using FFloatInterval = TInterval<float>;
using FInt32Interval = TInterval<int32>;
