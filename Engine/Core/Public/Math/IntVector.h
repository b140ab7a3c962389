#pragma once

#include "Math/Vector.h"

/** Cell of a 3D grid. */
struct ENGINE_API FIntVector
{
	int32 X = 0;
	int32 Y = 0;
	int32 Z = 0;

	static const FIntVector ZeroValue;
	static const FIntVector NoneValue;

	constexpr FIntVector() = default;
	constexpr FIntVector(int32 x, int32 y, int32 z) : X(x), Y(y), Z(z) {}
	explicit constexpr FIntVector(int32 all) : X(all), Y(all), Z(all) {}
	/** Creates a vector from the components of `v`, without their fractional parts. */
	explicit FIntVector(const FVector& v) : X(FMath::TruncToInt(v.X)), Y(FMath::TruncToInt(v.Y)), Z(FMath::TruncToInt(v.Z)) {}

	constexpr FIntVector operator+(const FIntVector& v) const { return {X + v.X, Y + v.Y, Z + v.Z}; }
	constexpr FIntVector operator-(const FIntVector& v) const { return {X - v.X, Y - v.Y, Z - v.Z}; }
	constexpr FIntVector operator*(const FIntVector& v) const { return {X * v.X, Y * v.Y, Z * v.Z}; }
	constexpr FIntVector operator*(int32 scale) const { return {X * scale, Y * scale, Z * scale}; }
	constexpr FIntVector operator/(int32 divisor) const { return {X / divisor, Y / divisor, Z / divisor}; }
	constexpr FIntVector operator-() const { return {-X, -Y, -Z}; }
	constexpr FIntVector& operator+=(const FIntVector& v) { return *this = *this + v; }
	constexpr FIntVector& operator-=(const FIntVector& v) { return *this = *this - v; }
	constexpr FIntVector& operator*=(int32 scale) { return *this = *this * scale; }
	constexpr FIntVector& operator/=(int32 divisor) { return *this = *this / divisor; }
	constexpr bool operator==(const FIntVector&) const = default;
	constexpr int32& operator[](int32 axis) { return axis == 0 ? X : axis == 1 ? Y : Z; }
	constexpr int32 operator[](int32 axis) const { return axis == 0 ? X : axis == 1 ? Y : Z; }

	constexpr bool IsZero() const { return X == 0 && Y == 0 && Z == 0; }
	constexpr int32 GetMax() const { return FMath::Max3(X, Y, Z); }
	constexpr int32 GetMin() const { return FMath::Min3(X, Y, Z); }
	/** For example "X=3 Y=4 Z=5". */
	FString ToString() const;
};

inline constexpr FIntVector FIntVector::ZeroValue{0, 0, 0};
inline constexpr FIntVector FIntVector::NoneValue{INDEX_NONE, INDEX_NONE, INDEX_NONE};

ENGINE_API uint32 GetTypeHash(const FIntVector& v);
