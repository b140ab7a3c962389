#pragma once

#include "CoreTypes.h"
#include "Math/MathFwd.h"

#include <float.h>

inline constexpr float UE_PI = 3.1415926535897932f;
inline constexpr float UE_HALF_PI = 1.57079632679f;
inline constexpr float UE_TWO_PI = 6.28318530717f;
inline constexpr float UE_SMALL_NUMBER = 1.e-8f;
inline constexpr float UE_KINDA_SMALL_NUMBER = 1.e-4f;
inline constexpr float UE_BIG_NUMBER = 3.4e+38f;
inline constexpr double UE_DOUBLE_PI = 3.141592653589793238462643383279502884197169399;
inline constexpr double UE_DOUBLE_HALF_PI = UE_DOUBLE_PI / 2;
inline constexpr double UE_DOUBLE_TWO_PI = UE_DOUBLE_PI * 2;
inline constexpr double UE_DOUBLE_SMALL_NUMBER = 1.e-8;
inline constexpr double UE_DOUBLE_KINDA_SMALL_NUMBER = 1.e-4;

/** Easing curve of FMath::Ease. */
namespace EEasingFunc
{
	enum Type : int
	{
		Linear,
		Step,
		SinusoidalIn,
		SinusoidalOut,
		SinusoidalInOut,
		EaseIn,
		EaseOut,
		EaseInOut,
		ExpoIn,
		ExpoOut,
		ExpoInOut,
		CircularIn,
		CircularOut,
		CircularInOut,
	};
}

/** Satisfied by a mix of floats and doubles, with at least one of each. */
template <typename... T>
concept CFloatsAndDoubles = ((std::is_same_v<T, float> || std::is_same_v<T, double>)&&...) && (std::is_same_v<T, float> || ...) &&
							(std::is_same_v<T, double> || ...);

/**
 * Scalar, random and geometric functions.
 *
 * Functions compute in the precision of their arguments. Mixed floats and doubles are computed as doubles. Integers of different types
 * cannot be mixed.
 */
struct ENGINE_API FMath
{
	// Minimum, maximum and limits

	template <typename T>
	static constexpr T Min(T a, T b)
	{
		return b < a ? b : a;
	}
	template <typename T>
	static constexpr T Max(T a, T b)
	{
		return a < b ? b : a;
	}
	template <typename T>
	static constexpr T Min3(T a, T b, T c)
	{
		return Min(Min(a, b), c);
	}
	template <typename T>
	static constexpr T Max3(T a, T b, T c)
	{
		return Max(Max(a, b), c);
	}
	/** Limits a value to the range from `low` to `high`. Returns `low` if `low` > `high` or `value` is NaN. */
	template <typename T>
	static constexpr T Clamp(T value, T low, T high)
	{
		const T limited = high < value ? high : value;
		return limited > low ? limited : low;
	}
	template <typename T>
	static constexpr T Abs(T value)
	{
		return value < T(0) ? -value : value;
	}
	static float Abs(float value) { return __builtin_fabsf(value); }
	static double Abs(double value) { return __builtin_fabs(value); }
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static constexpr double Min(A a, B b) { return Min(double(a), double(b)); }
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static constexpr double Max(A a, B b) { return Max(double(a), double(b)); }
	template <typename A, typename B, typename C>
	requires CFloatsAndDoubles<A, B, C>
	static constexpr double Clamp(A value, B low, C high) { return Clamp(double(value), double(low), double(high)); }
	/** Returns -1, 0 or 1. */
	template <typename T>
	static constexpr T Sign(T value)
	{
		return value > T(0) ? T(1) : value < T(0) ? T(-1) : T(0);
	}
	template <typename T>
	static constexpr T Square(T value)
	{
		return value * value;
	}
	template <typename T>
	static constexpr T Cube(T value)
	{
		return value * value * value;
	}

	// Comparison. The tolerance has the same type as the values.

	template <typename T>
	static constexpr bool IsNearlyZero(T value, std::type_identity_t<T> tolerance = T(1.e-8))
	{
		return Abs(value) <= tolerance;
	}
	template <typename T>
	static constexpr bool IsNearlyEqual(T a, T b, std::type_identity_t<T> tolerance = T(1.e-8))
	{
		return Abs(a - b) <= tolerance;
	}
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static constexpr bool IsNearlyEqual(A a, B b, double tolerance = 1.e-8)
	{
		return IsNearlyEqual(double(a), double(b), tolerance);
	}
	static bool IsFinite(float value) { return Abs(value) <= FLT_MAX; }
	static bool IsFinite(double value) { return Abs(value) <= DBL_MAX; }

	// Rounding. Returns the smallest integer if the result does not fit, or the value is infinite or NaN.

	static int32 TruncToInt(float value) { return value >= -2147483648.f && value < 2147483648.f ? int32(value) : INT32_MIN; }
	static int32 TruncToInt(double value) { return value > -2147483649. && value < 2147483648. ? int32(value) : INT32_MIN; }
	static int64 TruncToInt64(double value)
	{
		return value >= -9223372036854775808. && value < 9223372036854775808. ? int64(value) : INT64_MIN;
	}
	static int32 FloorToInt(float value) { return TruncToInt(FloorToFloat(value)); }
	static int32 FloorToInt(double value) { return TruncToInt(FloorToDouble(value)); }
	static int64 FloorToInt64(double value) { return TruncToInt64(FloorToDouble(value)); }
	static int32 CeilToInt(float value) { return TruncToInt(CeilToFloat(value)); }
	static int32 CeilToInt(double value) { return TruncToInt(CeilToDouble(value)); }
	/** Rounds to the nearest integer. A value halfway between two integers is rounded up, even if it is negative: -1.5 gives -1. */
	static int32 RoundToInt(float value) { return TruncToInt(RoundToFloat(value)); }
	static int32 RoundToInt(double value) { return TruncToInt(RoundToDouble(value)); }
	static int64 RoundToInt64(double value) { return TruncToInt64(RoundToDouble(value)); }

	static float FloorToFloat(float value) { return __builtin_floorf(value); }
	static double FloorToDouble(double value) { return __builtin_floor(value); }
	static float CeilToFloat(float value) { return __builtin_ceilf(value); }
	static double CeilToDouble(double value) { return __builtin_ceil(value); }
	static float TruncToFloat(float value) { return __builtin_truncf(value); }
	/** Rounds to the nearest integer, or up if halfway. Floats from 2^23 and doubles from 2^52 on are always integers. */
	static float RoundToFloat(float value) { return Abs(value) < 8388608.f ? FloorToFloat(value + 0.5f) : value; }
	static double RoundToDouble(double value) { return Abs(value) < 4503599627370496. ? FloorToDouble(value + 0.5) : value; }
	/** Returns the fractional part: the difference between the value and the next lower integer. */
	static float Frac(float value) { return value - FloorToFloat(value); }
	static double Frac(double value) { return value - FloorToDouble(value); }
	/** Rounds to the nearest multiple of `grid`, or up if halfway. Returns the value itself if `grid` is 0. */
	static float GridSnap(float value, float grid);
	static double GridSnap(double value, double grid);
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static double GridSnap(A value, B grid) { return GridSnap(double(value), double(grid)); }
	template <typename T>
	static constexpr T DivideAndRoundUp(T dividend, T divisor)
	{
		return (dividend + divisor - 1) / divisor;
	}

	// Elementary functions

	/** Returns the remainder of a division, with the sign of the dividend. */
	static float Fmod(float dividend, float divisor);
	static double Fmod(double dividend, double divisor);
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static double Fmod(A dividend, B divisor) { return Fmod(double(dividend), double(divisor)); }
	static float Sqrt(float value) { return __builtin_sqrtf(value); }
	static double Sqrt(double value) { return __builtin_sqrt(value); }
	static float Pow(float base, float exponent);
	static double Pow(double base, double exponent);
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static double Pow(A base, B exponent) { return Pow(double(base), double(exponent)); }
	static float Exp(float value);
	static double Exp(double value);
	static float Loge(float value);
	static double Loge(double value);
	static float Sin(float radians);
	static double Sin(double radians);
	static float Cos(float radians);
	static double Cos(double radians);
	static void SinCos(float* sine, float* cosine, float radians);
	static void SinCos(double* sine, double* cosine, double radians);
	static float Tan(float radians);
	static double Tan(double radians);
	/** Arguments outside [-1, 1] are clamped. */
	static float Asin(float value);
	static double Asin(double value);
	static float Acos(float value);
	static double Acos(double value);
	static float Atan(float value);
	static double Atan(double value);
	static float Atan2(float y, float x);
	static double Atan2(double y, double x);
	template <typename A, typename B>
	requires CFloatsAndDoubles<A, B>
	static double Atan2(A y, B x) { return Atan2(double(y), double(x)); }
	static constexpr float DegreesToRadians(float degrees) { return degrees * (UE_PI / 180.f); }
	static constexpr double DegreesToRadians(double degrees) { return degrees * (UE_DOUBLE_PI / 180.); }
	static constexpr float RadiansToDegrees(float radians) { return radians * (180.f / UE_PI); }
	static constexpr double RadiansToDegrees(double radians) { return radians * (180. / UE_DOUBLE_PI); }

	// Angles, in degrees

	/** Returns the angle, or the closer limit if it is outside. The result is in (-180, 180]. */
	static float ClampAngle(float angle, float min, float max);
	static double ClampAngle(double angle, double min, double max);
	/** Returns the shortest rotation from one angle to the other, in (-180, 180]. */
	static float FindDeltaAngleDegrees(float from, float to);
	static double FindDeltaAngleDegrees(double from, double to);

	// Interpolation

	template <typename T, typename U>
	static constexpr T Lerp(const T& a, const T& b, const U& alpha)
	{
		return T(a + (b - a) * alpha);
	}
	template <typename A, typename B, typename U>
	requires CFloatsAndDoubles<A, B>
	static constexpr double Lerp(A a, B b, U alpha) { return Lerp(double(a), double(b), alpha); }
	/** Returns 0 at `min` and 1 at `max`. Not clamped. If min equals max, returns 0 for smaller values, otherwise 1. */
	static float GetRangePct(float min, float max, float value);
	static double GetRangePct(double min, double max, double value);
	/** Maps a value from the range `from` to the range `to`. Values outside `from` are clamped. */
	static float GetMappedRangeValueClamped(const FVector2f& from, const FVector2f& to, float value);
	static double GetMappedRangeValueClamped(const FVector2D& from, const FVector2D& to, double value);
	/** `exponent` is used by EaseIn, EaseOut and EaseInOut, `steps` by Step. */
	static double Ease(double a, double b, double alpha, EEasingFunc::Type function, double exponent = 2, int32 steps = 2);
	/** Hermite curve through two points with their tangents. */
	template <typename T, typename U>
	static constexpr T CubicInterp(const T& start, const T& startTangent, const T& end, const T& endTangent, const U& alpha)
	{
		const U alpha2 = alpha * alpha;
		const U alpha3 = alpha2 * alpha;
		return T(start * (2 * alpha3 - 3 * alpha2 + 1) + startTangent * (alpha3 - 2 * alpha2 + alpha) +
				 endTangent * (alpha3 - alpha2) + end * (3 * alpha2 - 2 * alpha3));
	}

	/** Moves `current` toward the target, more slowly near the end. Returns the target if `speed` is not positive. */
	static float FInterpTo(float current, float target, float deltaTime, float speed);
	static double FInterpTo(double current, double target, double deltaTime, double speed);
	template <typename A, typename B, typename C, typename D>
	requires CFloatsAndDoubles<A, B, C, D>
	static double FInterpTo(A current, B target, C deltaTime, D speed)
	{
		return FInterpTo(double(current), double(target), double(deltaTime), double(speed));
	}
	/** Moves toward the target by `speed` units per second. */
	static float FInterpConstantTo(float current, float target, float deltaTime, float speed);
	static double FInterpConstantTo(double current, double target, double deltaTime, double speed);
	template <typename A, typename B, typename C, typename D>
	requires CFloatsAndDoubles<A, B, C, D>
	static double FInterpConstantTo(A current, B target, C deltaTime, D speed)
	{
		return FInterpConstantTo(double(current), double(target), double(deltaTime), double(speed));
	}
	static FVector VInterpTo(const FVector& current, const FVector& target, float deltaTime, float speed);
	/** Interpolates each axis separately, in the shorter direction. */
	static FRotator RInterpTo(const FRotator& current, const FRotator& target, float deltaTime, float speed);

	// Random numbers. All functions use the same sequence of numbers, and any thread may call them.

	/** Returns a random number from 0 to 32767. */
	static int32 Rand();
	static void RandInit(int32 seed);
	/** Returns a random number from 0 to 1, including both limits. */
	static float FRand();
	/** Returns a random number from 0 to limit - 1. Returns 0 if `limit` is less than 1. */
	static int32 RandHelper(int32 limit);
	/** Returns a random number from `min` to `max`, including both limits. Returns `min` if `max` is lower. */
	static int32 RandRange(int32 min, int32 max);
	static float FRandRange(float min, float max);
	static double FRandRange(double min, double max);
	static float RandRange(float min, float max) { return FRandRange(min, max); }
	static double RandRange(double min, double max) { return FRandRange(min, max); }
	/** Returns a random unit vector. All directions are equally likely. */
	static FVector VRand();
	/** Returns a random unit vector in a cone. `halfAngle` is in radians. All directions are equally likely. */
	static FVector VRandCone(const FVector& direction, float halfAngle);
	static FVector RandPointInBox(const FBox& box);

	// Lines, planes and boxes

	/** Finds where a moving box of half size `extent` first touches `box`. `outTime` is 0 at `start` and 1 at `end`. */
	static bool LineExtentBoxIntersection(const FBox& box, const FVector& start, const FVector& end, const FVector& extent,
		FVector& outLocation, FVector& outNormal, float& outTime);
	/** `direction` is end - start. */
	static bool LineBoxIntersection(const FBox& box, const FVector& start, const FVector& end, const FVector& direction);
	static bool SegmentPlaneIntersection(const FVector& start, const FVector& end, const FPlane& plane, FVector& outPoint);
	/** Heights are ignored. */
	static bool SegmentIntersection2D(
		const FVector& startA, const FVector& endA, const FVector& startB, const FVector& endB, FVector& outPoint);
	/** Returns the distance to an infinite line through `origin`. `direction` does not need unit length. */
	static double PointDistToLine(const FVector& point, const FVector& direction, const FVector& origin);
	static double PointDistToLine(const FVector& point, const FVector& direction, const FVector& origin, FVector& outClosest);
	static double PointDistToSegment(const FVector& point, const FVector& start, const FVector& end);
	static double PointDistToSegmentSquared(const FVector& point, const FVector& start, const FVector& end);
	static FVector ClosestPointOnSegment(const FVector& point, const FVector& start, const FVector& end);
};
