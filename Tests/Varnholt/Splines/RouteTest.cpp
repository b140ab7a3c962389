#include "Components/SplineComponent.h"
#include "FatalError.h"
#include "Math/RandomStream.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineUtils.h"

#include <gtest/gtest.h>
#include <limits>

namespace
{
	/** Returns the smallest radius of a curve, sampled at many points. The radius is 0 if the curve turns back on itself. */
	double GetSmallestRadius(const TArray<FSplinePointData>& points)
	{
		constexpr int32 Steps = 40;
		double smallest = 1e9;
		for (int32 index = 1; index < points.Num(); ++index)
		{
			const FSplinePointData& a = points[index - 1];
			const FSplinePointData& b = points[index];
			const auto getPlace = [&](int32 step)
			{ return FMath::CubicInterp(a.Location, a.LeaveTangent, b.Location, b.ArriveTangent, double(step) / Steps); };
			for (int32 step = 1; step < Steps; ++step)
			{
				const FVector before = getPlace(step) - getPlace(step - 1);
				const FVector after = getPlace(step + 1) - getPlace(step);
				const double turn = FMath::Acos(before.GetSafeNormal() | after.GetSafeNormal());
				if (turn > 1e-4 && before.Size() > 0.1)
				{
					smallest = FMath::Min(smallest, (before.Size() + after.Size()) / 2 / turn);
				}
			}
		}
		return smallest;
	}

	void ExpectNoKinks(const TArray<FSplinePointData>& points)
	{
		for (int32 index = 0; index < points.Num(); ++index)
		{
			const FSplinePointData& point = points[index];
			EXPECT_TRUE(point.ArriveTangent.GetSafeNormal().Equals(point.LeaveTangent.GetSafeNormal())) << index;
			const double expected = index + 1 < points.Num() ? points[index + 1].ArriveTangent.Size() : 1;
			EXPECT_NEAR(point.LeaveTangent.Size(), expected, 0.01) << index;
		}
	}
}

TEST(SplineBuilder, KeepsCurvesWithoutKinksWhateverIsDoneToThem)
{
	FRandomStream random(7);
	TArray<FSplinePointData> points;
	FSplineBuilder builder(points);
	EXPECT_FATAL(builder.AddSegment(FVector::ZeroVector, FVector::ForwardVector), "SplineData.Num() > 0");
	builder.Start(FVector::ZeroVector, FVector(0, 0, 2));
	EXPECT_EQ(points[0].LeaveTangent, FVector::UpVector);
	for (int32 step = 0; step < 300; ++step)
	{
		const FVector location = random.VRand() * 1000;
		const FVector tangent = random.VRand() * random.FRandRange(10.f, 600.f);
		switch (points.Num() < 4 ? 0 : random.RandRange(0, 4))
		{
		case 0:
			builder.AddSegment(location, tangent);
			break;
		case 1:
			builder.InsertSegmentAfterIndex(location, tangent, random.RandRange(0, points.Num() - 1));
			break;
		case 2:
			builder.ModifySegment(location, tangent);
			break;
		case 3:
			builder.ModifySegment(location, tangent, random.RandRange(1, points.Num() - 1));
			break;
		default:
			builder.RemoveSegment(random.RandRange(1, points.Num() - 1));
		}
		ExpectNoKinks(points);
	}
	EXPECT_FATAL(
		builder.AddSegment(FVector(std::numeric_limits<double>::quiet_NaN(), 0, 0), FVector::ForwardVector), "ContainsNaN");
}

TEST(SplineUtils, BendsReachTheEndFromWhereverTheyStart)
{
	constexpr float Radius = 199.f;
	FRandomStream random(11);
	int32 numSound = 0;
	for (int32 trial = 0; trial < 4000; ++trial)
	{
		const bool isSpatial = trial % 2 != 0;
		const auto getDirection = [&]
		{
			const double height = isSpatial ? random.FRandRange(-0.7f, 0.7f) : 0;
			return FVector(1, 0, height).RotateAngleAxis(random.FRandRange(-180.f, 180.f), FVector::UpVector).GetSafeNormal();
		};
		TArray<FSplinePointData> points;
		FSplineBuilder builder(points);
		builder.Start(FVector(100, -50, 20), getDirection());
		const FVector end(random.FRandRange(-3000.f, 3000.f), random.FRandRange(-3000.f, 3000.f),
			isSpatial ? random.FRandRange(-1500.f, 1500.f) : 20);
		const FVector endDirection = getDirection();
		const bool isSound = isSpatial ? FSplineUtils::BuildBendStraightBendSpline3D(builder, Radius, Radius, end, endDirection)
									   : FSplineUtils::BuildBendStraightBendSpline2D(builder, Radius, Radius, end, endDirection);
		if (!isSound || FVector::Dist(end, points[0].Location) < 6 * Radius)
		{
			continue;
		}
		++numSound;
		EXPECT_TRUE(points.Last().Location.Equals(end)) << trial;
		EXPECT_TRUE(points.Last().LeaveTangent.Equals(-endDirection, 0.01)) << trial;
		// In 3D, the angles are found by approximation, and the radius may be smaller.
		EXPECT_GT(GetSmallestRadius(points), Radius * (isSpatial ? 0.4 : 0.8)) << trial;
	}
	EXPECT_GT(numSound, 3000);
}

TEST(SplineUtils, BendsAreValidBetweenGridPoints)
{
	// On the grid, circles may touch or coincide, and lines may meet ends exactly. The builder itself rejects values that are not finite.
	constexpr float Radius = 200.f;
	const FVector directions[] = {FVector(1, 0, 0), FVector(0, 1, 0), FVector(0, -1, 0), FVector(0, 0, 1), FVector::ZeroVector};
	using FBuild = bool(FSplineBuilder&, float, float, const FVector&, const FVector&);
	for (int32 trial = 0; trial < 7 * 7 * 2 * 25; ++trial)
	{
		const FVector end((trial % 7 - 3) * Radius, (trial / 7 % 7 - 3) * Radius, trial / 49 % 2 * 400);
		const FVector& startDirection = directions[trial / 98 % 5];
		const FVector& endDirection = directions[trial / 490];
		for (FBuild* const build : {FSplineUtils::BuildBendStraightBendSpline2D, FSplineUtils::Build90DegreeSpline2D,
				 FSplineUtils::BuildBendStraightBendSpline3D})
		{
			TArray<FSplinePointData> points;
			FSplineBuilder builder(points);
			builder.Start(FVector::ZeroVector, startDirection);
			build(builder, Radius, Radius, end, endDirection);
			EXPECT_LT(points.Last().Location.GetAbsMax(), 2000) << trial;
		}
	}
}

TEST(SplineUtils, BuildsStraightRightAngledAndLevelCurves)
{
	TArray<FSplinePointData> points;
	FSplineBuilder builder(points);
	builder.Start(FVector::ZeroVector, FVector::ForwardVector);
	// This line would reach the connection from behind.
	EXPECT_FALSE(FSplineUtils::BuildStraightSpline2D(builder, FVector(1000, 0, 0), FVector::ForwardVector, 0.999f));
	EXPECT_TRUE(FSplineUtils::BuildStraightSpline2D(builder, FVector(1000, 0, 0), FVector::BackwardVector, 0.999f));
	ASSERT_EQ(points.Num(), 2);
	EXPECT_TRUE(points[1].ArriveTangent.Equals(FVector(500, 0, 0)));

	// Everything except the bends runs along the axes.
	builder.Start(FVector::ZeroVector, FVector::ForwardVector);
	const FVector corner(2000, 3000, 0);
	EXPECT_TRUE(FSplineUtils::Build90DegreeSpline2D(builder, 199, 199, corner, FVector(0, -1, 0)));
	EXPECT_TRUE(points.Last().Location.Equals(corner));
	for (int32 index = 1; index < points.Num(); ++index)
	{
		const FVector way = (points[index].Location - points[index - 1].Location).GetSafeNormal();
		const bool isBend = FVector::Dist(points[index].Location, points[index - 1].Location) < 300;
		EXPECT_TRUE(isBend || FMath::Max(FMath::Abs(way.X), FMath::Abs(way.Y)) > 0.999) << index;
	}

	// To a connection above: first level, then up
	builder.Start(FVector::ZeroVector, FVector::ForwardVector);
	const FVector above(2000, 0, 1500);
	EXPECT_TRUE(
		FSplineUtils::BuildBendHorizontalBendVerticalBendDefinedSpline(builder, 0, 199, 0, above, FVector::BackwardVector, true));
	double highestLevelX = 0;
	for (const FSplinePointData& point : points)
	{
		highestLevelX = point.Location.Z < 1 ? FMath::Max(highestLevelX, point.Location.X) : highestLevelX;
	}
	EXPECT_GT(highestLevelX, 1000);
	EXPECT_GT(points.Last().Location.Z, 1400);
}
