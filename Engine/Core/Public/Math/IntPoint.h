#pragma once

#include "Math/Vector2D.h"

/** Cell of a 2D grid, or a size in pixels. */
struct ENGINE_API FIntPoint
{
	int32 X = 0;
	int32 Y = 0;

	static const FIntPoint ZeroValue;
	static const FIntPoint NoneValue;

	constexpr FIntPoint() = default;
	constexpr FIntPoint(int32 x, int32 y) : X(x), Y(y) {}
	explicit constexpr FIntPoint(int32 all) : X(all), Y(all) {}

	constexpr FIntPoint operator+(const FIntPoint& v) const { return {X + v.X, Y + v.Y}; }
	constexpr FIntPoint operator-(const FIntPoint& v) const { return {X - v.X, Y - v.Y}; }
	constexpr FIntPoint operator*(int32 scale) const { return {X * scale, Y * scale}; }
	constexpr FIntPoint operator/(int32 divisor) const { return {X / divisor, Y / divisor}; }
	constexpr FIntPoint& operator+=(const FIntPoint& v) { return *this = *this + v; }
	constexpr FIntPoint& operator-=(const FIntPoint& v) { return *this = *this - v; }
	constexpr bool operator==(const FIntPoint&) const = default;

	/** For example "X=3 Y=4". */
	FString ToString() const;
};

inline constexpr FIntPoint FIntPoint::ZeroValue{0, 0};
inline constexpr FIntPoint FIntPoint::NoneValue{INDEX_NONE, INDEX_NONE};

ENGINE_API uint32 GetTypeHash(const FIntPoint& v);
