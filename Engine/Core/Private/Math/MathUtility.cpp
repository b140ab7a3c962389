#include "Math/MathUtility.h"

#include "Math/Quat.h"
#include "Math/Rotator.h"
#include "Math/Vector2D.h"

#include <math.h>

namespace
{
	template <typename T>
	T SnapToGrid(T value, T grid)
	{
		return grid == 0 ? value : std::floor((value + grid / 2) / grid) * grid;
	}

	template <typename T>
	T ClampAngleBetween(T angle, T min, T max)
	{
		using TRotator = UE::Math::TRotator<T>;
		const T half = TRotator::ClampAxis(max - min) * T(0.5);
		const T center = TRotator::ClampAxis(min + half);
		const T offset = TRotator::NormalizeAxis(angle - center);
		return TRotator::NormalizeAxis(offset > half ? center + half : offset < -half ? center - half : angle);
	}

	template <typename T>
	T PlaceInRange(T min, T max, T value)
	{
		if (min == max)
		{
			return value < min ? T(0) : T(1);
		}
		return (value - min) / (max - min);
	}

	template <typename T>
	T GoToward(T current, T target, T deltaTime, T speed)
	{
		const T difference = target - current;
		if (speed <= 0 || FMath::Square(difference) < T(1.e-8))
		{
			return target;
		}
		return current + difference * FMath::Clamp(deltaTime * speed, T(0), T(1));
	}

	template <typename T>
	T GoTowardSteadily(T current, T target, T deltaTime, T speed)
	{
		const T step = deltaTime * speed;
		return current + FMath::Clamp(target - current, -step, step);
	}

	/** Returns the value of an easing curve that begins slowly, for `alpha` from 0 to 1. */
	double EaseIn(double alpha, EEasingFunc::Type function, double exponent)
	{
		switch (function)
		{
		case EEasingFunc::SinusoidalIn:
			return 1 - FMath::Cos(alpha * UE_DOUBLE_HALF_PI);
		case EEasingFunc::EaseIn:
			return FMath::Pow(alpha, exponent);
		case EEasingFunc::ExpoIn:
			return alpha <= 0 ? 0 : FMath::Pow(2., 10 * (alpha - 1));
		case EEasingFunc::CircularIn:
			return 1 - FMath::Sqrt(1 - alpha * alpha);
		default:
			return alpha;
		}
	}

	double EaseAlpha(double alpha, EEasingFunc::Type function, double exponent, int32 steps)
	{
		alpha = FMath::Clamp(alpha, 0., 1.);
		switch (function)
		{
		case EEasingFunc::Linear:
			return alpha;
		case EEasingFunc::Step:
			return steps < 2 || alpha >= 1 ? FMath::FloorToDouble(alpha) : FMath::FloorToDouble(alpha * steps) / (steps - 1);
		case EEasingFunc::SinusoidalIn:
		case EEasingFunc::EaseIn:
		case EEasingFunc::ExpoIn:
		case EEasingFunc::CircularIn:
			return EaseIn(alpha, function, exponent);
		case EEasingFunc::SinusoidalOut:
		case EEasingFunc::EaseOut:
		case EEasingFunc::ExpoOut:
		case EEasingFunc::CircularOut:
			return 1 - EaseIn(1 - alpha, EEasingFunc::Type(function - 1), exponent);
		case EEasingFunc::SinusoidalInOut:
		case EEasingFunc::EaseInOut:
		case EEasingFunc::ExpoInOut:
		case EEasingFunc::CircularInOut:
		{
			const auto in = EEasingFunc::Type(function - 2);
			return alpha < 0.5 ? EaseIn(2 * alpha, in, exponent) / 2 : 1 - EaseIn(2 - 2 * alpha, in, exponent) / 2;
		}
		}
		return alpha;
	}
}

float FMath::Fmod(float dividend, float divisor)
{
	return std::fmod(dividend, divisor);
}
double FMath::Fmod(double dividend, double divisor)
{
	return std::fmod(dividend, divisor);
}
float FMath::Pow(float base, float exponent)
{
	return std::pow(base, exponent);
}
double FMath::Pow(double base, double exponent)
{
	return std::pow(base, exponent);
}
float FMath::Exp(float value)
{
	return std::exp(value);
}
double FMath::Exp(double value)
{
	return std::exp(value);
}
float FMath::Loge(float value)
{
	return std::log(value);
}
double FMath::Loge(double value)
{
	return std::log(value);
}
float FMath::Sin(float radians)
{
	return std::sin(radians);
}
double FMath::Sin(double radians)
{
	return std::sin(radians);
}
float FMath::Cos(float radians)
{
	return std::cos(radians);
}
double FMath::Cos(double radians)
{
	return std::cos(radians);
}
float FMath::Tan(float radians)
{
	return std::tan(radians);
}
double FMath::Tan(double radians)
{
	return std::tan(radians);
}
float FMath::Asin(float value)
{
	return std::asin(Clamp(value, -1.f, 1.f));
}
double FMath::Asin(double value)
{
	return std::asin(Clamp(value, -1., 1.));
}
float FMath::Acos(float value)
{
	return std::acos(Clamp(value, -1.f, 1.f));
}
double FMath::Acos(double value)
{
	return std::acos(Clamp(value, -1., 1.));
}
float FMath::Atan(float value)
{
	return std::atan(value);
}
double FMath::Atan(double value)
{
	return std::atan(value);
}
float FMath::Atan2(float y, float x)
{
	return std::atan2(y, x);
}
double FMath::Atan2(double y, double x)
{
	return std::atan2(y, x);
}

void FMath::SinCos(float* sine, float* cosine, float radians)
{
	*sine = Sin(radians);
	*cosine = Cos(radians);
}

void FMath::SinCos(double* sine, double* cosine, double radians)
{
	*sine = Sin(radians);
	*cosine = Cos(radians);
}

float FMath::GridSnap(float value, float grid)
{
	return SnapToGrid(value, grid);
}
double FMath::GridSnap(double value, double grid)
{
	return SnapToGrid(value, grid);
}
float FMath::ClampAngle(float angle, float min, float max)
{
	return ClampAngleBetween(angle, min, max);
}
double FMath::ClampAngle(double angle, double min, double max)
{
	return ClampAngleBetween(angle, min, max);
}
float FMath::FindDeltaAngleDegrees(float from, float to)
{
	return FRotator3f::NormalizeAxis(to - from);
}
double FMath::FindDeltaAngleDegrees(double from, double to)
{
	return FRotator::NormalizeAxis(to - from);
}
float FMath::GetRangePct(float min, float max, float value)
{
	return PlaceInRange(min, max, value);
}
double FMath::GetRangePct(double min, double max, double value)
{
	return PlaceInRange(min, max, value);
}

float FMath::GetMappedRangeValueClamped(const FVector2f& from, const FVector2f& to, float value)
{
	return Lerp(to.X, to.Y, Clamp(GetRangePct(from.X, from.Y, value), 0.f, 1.f));
}

double FMath::GetMappedRangeValueClamped(const FVector2D& from, const FVector2D& to, double value)
{
	return Lerp(to.X, to.Y, Clamp(GetRangePct(from.X, from.Y, value), 0., 1.));
}

double FMath::Ease(double a, double b, double alpha, EEasingFunc::Type function, double exponent, int32 steps)
{
	return Lerp(a, b, EaseAlpha(alpha, function, exponent, steps));
}

float FMath::FInterpTo(float current, float target, float deltaTime, float speed)
{
	return GoToward(current, target, deltaTime, speed);
}

double FMath::FInterpTo(double current, double target, double deltaTime, double speed)
{
	return GoToward(current, target, deltaTime, speed);
}

float FMath::FInterpConstantTo(float current, float target, float deltaTime, float speed)
{
	return GoTowardSteadily(current, target, deltaTime, speed);
}

double FMath::FInterpConstantTo(double current, double target, double deltaTime, double speed)
{
	return GoTowardSteadily(current, target, deltaTime, speed);
}

FVector FMath::VInterpTo(const FVector& current, const FVector& target, float deltaTime, float speed)
{
	const FVector difference = target - current;
	if (speed <= 0 || difference.SizeSquared() < 1.e-8)
	{
		return target;
	}
	return current + difference * Clamp(deltaTime * speed, 0.f, 1.f);
}

FRotator FMath::RInterpTo(const FRotator& current, const FRotator& target, float deltaTime, float speed)
{
	const FRotator difference = (target - current).GetNormalized();
	if (speed <= 0 || difference.IsNearlyZero())
	{
		return target;
	}
	return (current + difference * Clamp(deltaTime * speed, 0.f, 1.f)).GetNormalized();
}
