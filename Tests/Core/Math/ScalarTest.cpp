#include "Math/Math.h"
#include "Math/RandomStream.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
	constexpr double Infinity = std::numeric_limits<double>::infinity();
	constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();
}

TEST(Scalars, RoundingHandlesHalvesNegativesAndOverflow)
{
	struct FCase
	{
		double Value;
		int32 Round, Floor, Ceil, Trunc;
	};
	const FCase cases[] = {
		{2.5, 3, 2, 3, 2},
		{0.5, 1, 0, 1, 0},
		{-0.5, 0, -1, 0, 0},
		{-1.5, -1, -2, -1, -1},
		{-63.5, -63, -64, -63, -63},
		{16777215, 16777215, 16777215, 16777215, 16777215},
		{2147483648., INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN},
		{-1e30, INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN},
		{Infinity, INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN},
		{NotANumber, INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN},
	};
	for (const FCase& c : cases)
	{
		EXPECT_EQ(FMath::RoundToInt(c.Value), c.Round) << c.Value;
		EXPECT_EQ(FMath::FloorToInt(c.Value), c.Floor) << c.Value;
		EXPECT_EQ(FMath::CeilToInt(c.Value), c.Ceil) << c.Value;
		EXPECT_EQ(FMath::TruncToInt(c.Value), c.Trunc) << c.Value;
		EXPECT_EQ(FMath::RoundToInt(float(c.Value)), c.Round) << c.Value;
		EXPECT_EQ(FMath::FloorToInt(float(c.Value)), c.Floor) << c.Value;
	}
	// An odd number between 2^23 and 2^24. Adding 0.5 would round it to the next even number.
	EXPECT_EQ(FMath::RoundToInt(8388609.f), 8388609);
}

TEST(Scalars, MixedFloatAndDoubleKeepDoublePrecision)
{
	const double precise = 1 + 1e-12;
	EXPECT_EQ(FMath::Max(precise, 1.f), precise);
	EXPECT_EQ(FMath::Min(2.f, precise), precise);
	EXPECT_EQ(FMath::Clamp(precise, 0.f, 2.), precise);
	EXPECT_EQ(FMath::Lerp(precise, 2.f, 0.f), precise);
	EXPECT_FALSE(FMath::IsNearlyEqual(precise, 1.f, 1e-13));
	EXPECT_TRUE((std::is_same_v<decltype(FMath::Max(1.f, 2.f)), float>)) << "floats alone stay floats";
}

TEST(Scalars, ClampReturnsMinForNanAndSwappedLimits)
{
	EXPECT_EQ(FMath::Clamp(5, 1, 3), 3);
	EXPECT_EQ(FMath::Clamp(2, 3, 1), 3);
	EXPECT_EQ(FMath::Clamp(NotANumber, -1., 1.), -1.);
}

TEST(Scalars, InterpolationAndEasingNeverOvershoot)
{
	EXPECT_EQ(FMath::FInterpTo(0.f, 10.f, 0.1f, 5.f), 5.f);
	EXPECT_EQ(FMath::FInterpTo(0.f, 10.f, 1.f, 5.f), 10.f);
	EXPECT_EQ(FMath::FInterpTo(3.f, 10.f, 0.1f, 0.f), 10.f);
	EXPECT_EQ(FMath::FInterpTo(9.99995f, 10.f, 0.001f, 1.f), 10.f);
	EXPECT_TRUE(FMath::RInterpTo(FRotator(0, 170, 0), FRotator(0, -170, 0), 0.1f, 5.f).Equals(FRotator(0, 180, 0)));
	EXPECT_EQ(FMath::ClampAngle(350., -10., 10.), -10.);
	EXPECT_EQ(FMath::ClampAngle(100., -10., 10.), 10.);
	EXPECT_DOUBLE_EQ(FMath::ClampAngle(270., -89.9, 89.9), -89.9);
	EXPECT_EQ(FMath::GetMappedRangeValueClamped(FVector2D(240, 900), FVector2D(0.4, 2.0), 1000.), 2.0);

	EXPECT_EQ(FMath::Ease(0, 1, 0.49, EEasingFunc::Step), 0);
	EXPECT_EQ(FMath::Ease(0, 1, 0.5, EEasingFunc::Step), 1);
	for (int32 function = EEasingFunc::Linear; function <= EEasingFunc::CircularInOut; ++function)
	{
		double last = 10;
		for (double alpha = -0.5; alpha <= 1.5; alpha += 0.125)
		{
			const double value = FMath::Ease(10, 20, alpha, EEasingFunc::Type(function));
			EXPECT_GE(value, last) << function << " at " << alpha;
			last = value;
		}
		EXPECT_EQ(last, 20) << function;
	}
}

TEST(Scalars, SeededRandomStreamsAreReproducible)
{
	FRandomStream stream(1);
	EXPECT_EQ(stream.GetFraction(), 0.25703275f);
	const float second = stream.GetFraction();
	stream.Reset();
	stream.GetFraction();
	EXPECT_EQ(stream.GetFraction(), second);
}

TEST(Scalars, RandomIntegersReachBothEndsAndNoFurther)
{
	FMath::RandInit(7);
	const int32 first = FMath::Rand();
	FMath::RandInit(7);
	EXPECT_EQ(FMath::Rand(), first);

	int32 seen[5] = {};
	for (int32 i = 0; i < 2000; ++i)
	{
		const int32 drawn = FMath::RandRange(-2, 2);
		ASSERT_TRUE(drawn >= -2 && drawn <= 2);
		++seen[drawn + 2];
		ASSERT_LE(FMath::Rand(), 32767);
		const FVector direction = FMath::VRandCone(FVector(0, 0, -3), 0.1f);
		ASSERT_NEAR(direction.Size(), 1, 1e-9);
		ASSERT_GE(-direction.Z, FMath::Cos(0.1f) - 1e-6);
	}
	for (const int32 count : seen)
	{
		EXPECT_GT(count, 300);
	}
	EXPECT_EQ(FMath::RandRange(5, 1), 5);
	EXPECT_EQ(FMath::RandHelper(0), 0);
}
