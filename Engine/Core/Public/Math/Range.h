#pragma once

#include "CoreTypes.h"

namespace ERangeBoundTypes
{
	enum Type : uint8
	{
		Exclusive,
		Inclusive,
		Open,
	};
}

/** Limit of a range: a value that belongs to the range, a value that does not, or no limit at all. */
template <typename T>
struct TRangeBound
{
	constexpr TRangeBound() = default;
	constexpr TRangeBound(T value) : Type(ERangeBoundTypes::Inclusive), Value(value) {}
	static constexpr TRangeBound Exclusive(T value) { return {ERangeBoundTypes::Exclusive, value}; }
	static constexpr TRangeBound Inclusive(T value) { return {ERangeBoundTypes::Inclusive, value}; }
	static constexpr TRangeBound Open() { return {}; }

	constexpr bool operator==(const TRangeBound& other) const { return Type == other.Type && (IsOpen() || Value == other.Value); }
	constexpr bool IsOpen() const { return Type == ERangeBoundTypes::Open; }
	constexpr bool IsClosed() const { return !IsOpen(); }
	constexpr bool IsInclusive() const { return Type == ERangeBoundTypes::Inclusive; }
	constexpr T GetValue() const { return Value; }

	// Public only for the reflection system. Other code has to use the member functions.

	ERangeBoundTypes::Type Type = ERangeBoundTypes::Open;
	T Value{};

private:
	constexpr TRangeBound(ERangeBoundTypes::Type type, T value) : Type(type), Value(value) {}
};

/** All values between two bounds. No limits by default. TRange(a, b) includes a and excludes b. */
template <typename T>
struct TRange
{
	using BoundsType = TRangeBound<T>;

	constexpr TRange() = default;
	constexpr TRange(T lower, T upper) : LowerBound(BoundsType::Inclusive(lower)), UpperBound(BoundsType::Exclusive(upper)) {}
	constexpr TRange(const BoundsType& lower, const BoundsType& upper) : LowerBound(lower), UpperBound(upper) {}
	static constexpr TRange Inclusive(T lower, T upper) { return {BoundsType::Inclusive(lower), BoundsType::Inclusive(upper)}; }
	static constexpr TRange All() { return {}; }

	constexpr bool operator==(const TRange&) const = default;
	constexpr T GetLowerBoundValue() const { return LowerBound.GetValue(); }
	constexpr T GetUpperBoundValue() const { return UpperBound.GetValue(); }

	constexpr bool Contains(T value) const
	{
		const bool aboveLower =
			LowerBound.IsOpen() || LowerBound.GetValue() < value || (LowerBound.IsInclusive() && LowerBound.GetValue() == value);
		const bool belowUpper =
			UpperBound.IsOpen() || value < UpperBound.GetValue() || (UpperBound.IsInclusive() && UpperBound.GetValue() == value);
		return aboveLower && belowUpper;
	}
	constexpr bool IsEmpty() const
	{
		if (LowerBound.IsOpen() || UpperBound.IsOpen())
		{
			return false;
		}
		return UpperBound.GetValue() < LowerBound.GetValue() ||
			   (UpperBound.GetValue() == LowerBound.GetValue() && !(LowerBound.IsInclusive() && UpperBound.IsInclusive()));
	}

	// Public only for the reflection system. Other code has to use the member functions.

	BoundsType LowerBound;
	BoundsType UpperBound;
};

using FInt32RangeBound = TRangeBound<int32>;
using FFloatRangeBound = TRangeBound<float>;
using FInt32Range = TRange<int32>;
using FFloatRange = TRange<float>;
