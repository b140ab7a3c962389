#include "Components/SplineComponent.h"
#include "Content/ContentClassBuilder.h"
#include "Math/RandomStream.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	constexpr auto Local = ESplineCoordinateSpace::Local;
	constexpr auto World = ESplineCoordinateSpace::World;

	USplineComponent* MakeSpline(const TArray<FSplinePointData>& points, int32 steps = 10)
	{
		USplineComponent* const spline = NewObject<USplineComponent>();
		spline->ClearSplinePointsData();
		spline->ReparamStepsPerSegment = steps;
		for (const FSplinePointData& point : points)
		{
			spline->AddSplinePointFromData(point, Local, false);
		}
		spline->UpdateSpline();
		return spline;
	}

	/** Creates a spline with many types of bends, very short segments, and tangents of 1 beside tangents of 600. */
	TArray<FSplinePointData> MakeWildRoad(int32 seed)
	{
		FRandomStream random(seed);
		TArray<FSplinePointData> points;
		FVector location = FVector::ZeroVector;
		for (int32 index = 0; index < 12; ++index)
		{
			FVector direction = random.VRand();
			direction.Z *= 0.2;
			const bool isJoint = index % 4 == 3;
			location += direction * (isJoint ? 0.5 : random.FRandRange(200.f, 900.f));
			points.Add({location, direction * (isJoint ? 1 : 600), direction * (index % 4 == 2 ? 1 : 600)});
		}
		return points;
	}

	/** Measures the curve with many short lines, only from its definition. */
	struct FMeasuredCurve
	{
		TArray<FVector> Locations;
		TArray<double> Distances;

		explicit FMeasuredCurve(const TArray<FSplinePointData>& points)
		{
			constexpr int32 steps = 1500;
			Locations.Add(points[0].Location);
			Distances.Add(0);
			for (int32 index = 1; index < points.Num(); ++index)
			{
				const FSplinePointData& a = points[index - 1];
				const FSplinePointData& b = points[index];
				for (int32 step = 1; step <= steps; ++step)
				{
					const double t = double(step) / steps;
					const double s = 1 - t;
					const FVector location = a.Location * (s * s * (1 + 2 * t)) + a.LeaveTangent * (t * s * s) +
											 b.Location * (t * t * (3 - 2 * t)) - b.ArriveTangent * (t * t * s);
					Distances.Add(Distances.Last() + FVector::Dist(Locations.Last(), location));
					Locations.Add(location);
				}
			}
		}
	};
}

TEST(Splines, MeasureTrueLengths)
{
	for (const float length : {5600.f, 5600.1f, 0.1f, 123456.7f})
	{
		// The length of a straight line does not depend on its tangents.
		const FVector end(0, double(length), 0);
		for (const double speed : {0., 0.01 * length, 1. * length, 2. * length})
		{
			const FVector tangent(0, speed, 0);
			EXPECT_EQ(MakeSpline({{FVector::ZeroVector, tangent, tangent}, {end, FVector(0, 0.25 * length, 0), tangent}})
						  ->GetSplineLength(),
				length)
				<< speed;
		}
	}

	for (int32 seed = 0; seed < 20; ++seed)
	{
		const TArray<FSplinePointData> points = MakeWildRoad(seed);
		const FMeasuredCurve measured(points);
		const double length = measured.Distances.Last();
		for (const int32 steps : {5, 10, 20, 50})
		{
			EXPECT_NEAR(MakeSpline(points, steps)->GetSplineLength(), length, 0.05) << seed << ' ' << steps;
		}

		// Equal distances are equal lengths along the curve, at any place.
		const USplineComponent* const spline = MakeSpline(points);
		for (int32 index = 0; index < measured.Locations.Num(); index += 277)
		{
			const float distance = float(measured.Distances[index]);
			EXPECT_LT(FVector::Dist(spline->GetLocationAtDistanceAlongSpline(distance, Local), measured.Locations[index]), 0.3)
				<< seed << ' ' << distance;
			const float key = spline->GetInputKeyAtDistanceAlongSpline(distance);
			EXPECT_NEAR(spline->GetDistanceAlongSplineAtSplineInputKey(key), distance, 0.1) << seed;
			const int32 point = spline->GetSplinePointAtDistanceAlongSpline(distance);
			EXPECT_LE(spline->GetDistanceAlongSplineAtSplinePoint(point), distance + 0.1f);
			EXPECT_GE(spline->GetDistanceAlongSplineAtSplinePoint(point + 1), distance - 0.1f);
		}
		EXPECT_EQ(spline->GetLocationAtDistanceAlongSpline(-5.f, Local), points[0].Location);
		EXPECT_EQ(spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength(), Local), points.Last().Location);
	}
}

TEST(Splines, FindTheNearestPlaceOfTheWholeCurve)
{
	FRandomStream random(7);
	for (int32 seed = 0; seed < 5; ++seed)
	{
		const TArray<FSplinePointData> points = MakeWildRoad(seed);
		const FMeasuredCurve measured(points);
		USplineComponent* const spline = MakeSpline(points);
		const FTransform place(FRotator(10, 80, 0), FVector(5000, -300, 70));
		spline->SetWorldTransform(place);
		for (int32 turn = 0; turn < 50; ++turn)
		{
			const FVector target =
				measured.Locations[random.RandHelper(measured.Locations.Num())] + random.VRand() * random.FRandRange(0.f, 500.f);
			double nearest = UE_BIG_NUMBER;
			for (const FVector& location : measured.Locations)
			{
				nearest = FMath::Min(nearest, FVector::Dist(location, target));
			}
			const FVector worldTarget = place.TransformPosition(target);
			const float distance = spline->FindDistanceClosestToWorldLocation(worldTarget);
			EXPECT_LT(FVector::Dist(spline->GetLocationAtDistanceAlongSpline(distance, World), worldTarget), nearest + 0.3)
				<< seed << ' ' << turn;
		}
	}
}

TEST(Splines, StorePointsAndTangentsUnchanged)
{
	const FSplinePointData data{FVector(1, 2, 3), FVector(4, 5, 6), FVector(7, 8, 9)};
	USplineComponent* const spline = MakeSpline({data, {FVector(100, 0, 0), FVector(1, 0, 0), FVector(600, 0, 0)}});
	spline->SetWorldTransform(FTransform(FRotator(0, 90, 0), FVector(1000, 0, 0)));
	spline->SetSplinePointData(1, data, World, true);
	spline->AddSplinePointFromData(data, World, true);
	for (int32 index = 0; index < 3; ++index)
	{
		const FSplinePointData kept = spline->GetSplinePointData(index, Local);
		EXPECT_EQ(kept.Location, data.Location);
		EXPECT_EQ(kept.ArriveTangent, data.ArriveTangent);
		EXPECT_EQ(kept.LeaveTangent, data.LeaveTangent);
	}
	EXPECT_TRUE(spline->GetSplinePointData(2, World).Location.Equals(FVector(998, 1, 3)));
	EXPECT_TRUE(spline->GetSplinePointData(2, World).LeaveTangent.Equals(FVector(-8, 7, 9)));

	// The spline of a content class is copied to each of its actors.
	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Arc"), AActor::StaticClass())
							 .Component<USplineComponent>(TEXT("Arc"),
								 [&](USplineComponent& arc) {
									 arc.SetSplinePoints({data.Location, FVector(5, 2, 3), FVector::ZeroVector}, Local);
								 })
							 .Load();
	FTestWorld world;
	const auto* const arc = world->SpawnActor<AActor>(type, FTransform::Identity)->FindComponentByClass<USplineComponent>();
	ASSERT_EQ(arc->GetNumberOfSplinePoints(), 3);
	EXPECT_EQ(arc->GetLocationAtSplinePoint(0, Local), data.Location);
	EXPECT_GT(arc->GetSplineLength(), 4.f);
	UnloadContent(TEXT("/Game/Test/BP_Arc"));
}

TEST(Splines, ComputeTangentsFromNeighboringPoints)
{
	USplineComponent* const spline = NewObject<USplineComponent>();
	spline->SetSplinePoints({FVector(0, 0, 0), FVector(100, 0, 0), FVector(100, 100, 0)}, Local);
	EXPECT_EQ(spline->GetTangentAtSplinePoint(0, Local), FVector(100, 0, 0));
	EXPECT_EQ(spline->GetTangentAtSplinePoint(1, Local), FVector(50, 50, 0));
	EXPECT_EQ(spline->GetTangentAtSplinePoint(2, Local), FVector(0, 100, 0));
	spline->SetTangentAtSplinePoint(1, FVector(1, 0, 0), Local);
	spline->SetLocationAtSplinePoint(0, FVector(0, 0, 50), Local);
	EXPECT_EQ(spline->GetTangentAtSplinePoint(1, Local), FVector(1, 0, 0)) << "its own by now";

	// These functions take keys, not indices of points. From key 0 to key 4, the spline forms a closed curve without a corner at its ends.
	spline->ClearSplinePoints(false);
	const FVector corners[] = {FVector(0, 0, 0), FVector(100, 0, 0), FVector(100, 100, 0), FVector(0, 100, 0)};
	for (int32 key = -2; key <= 6; ++key)
	{
		spline->AddPoint(FSplinePoint(float(key), corners[(key + 4) % 4]), false);
	}
	spline->UpdateSpline();
	EXPECT_EQ(spline->GetLocationAtSplineInputKey(0.f, Local), corners[0]);
	EXPECT_EQ(spline->GetTangentAtSplineInputKey(0.f, Local), spline->GetTangentAtSplineInputKey(4.f, Local));
	EXPECT_TRUE(spline->GetLocationAtSplineInputKey(0.5f, Local).Equals(spline->GetLocationAtSplineInputKey(4.5f, Local)));
	EXPECT_NEAR(spline->GetDistanceAlongSplineAtSplineInputKey(2.f) - spline->GetDistanceAlongSplineAtSplineInputKey(0.f),
		spline->GetDistanceAlongSplineAtSplineInputKey(4.f) - spline->GetDistanceAlongSplineAtSplineInputKey(2.f), 1e-3);
	EXPECT_EQ(spline->GetInputKeyAtDistanceAlongSpline(0.f), -2.f);
}

TEST(Splines, KeepTheirShapeWhenReversed)
{
	const TArray<FSplinePointData> points = MakeWildRoad(3);
	USplineComponent* const spline = MakeSpline(points);
	const float length = spline->GetSplineLength();
	TArray<FVector> before;
	for (int32 step = 0; step <= 50; ++step)
	{
		before.Add(spline->GetLocationAtDistanceAlongSpline(length * step / 50, Local));
	}
	spline->ReverseSpline();
	EXPECT_EQ(spline->GetSplinePointData(0, Local).LeaveTangent, -points.Last().ArriveTangent);
	EXPECT_NEAR(spline->GetSplineLength(), length, 0.01);
	for (int32 step = 0; step <= 50; ++step)
	{
		EXPECT_LT(FVector::Dist(spline->GetLocationAtDistanceAlongSpline(length - length * step / 50, Local), before[step]), 0.1);
	}
	spline->ReverseSpline();
	EXPECT_EQ(spline->GetSplinePointData(0, Local).LeaveTangent, points[0].LeaveTangent);
}

TEST(Splines, GiveDirectionAndScaleAtEachDistance)
{
	USplineComponent* const spline = MakeSpline({{FVector::ZeroVector, FVector(0, 100, 0), FVector(0, 100, 0)},
		{FVector(0, 100, 0), FVector(0, 100, 0), FVector(0, 100, 0)}});
	spline->SetWorldTransform(FTransform(FRotator(0, 90, 0), FVector(0, 0, 10)));
	EXPECT_TRUE(spline->GetDirectionAtDistanceAlongSpline(50.f, World).Equals(FVector(-1, 0, 0)));
	EXPECT_TRUE(spline->GetUpVectorAtDistanceAlongSpline(50.f, World).Equals(FVector::UpVector));
	EXPECT_TRUE(spline->GetRightVectorAtDistanceAlongSpline(50.f, Local).Equals(FVector(-1, 0, 0)));
	spline->SetDefaultUpVector(FVector(0, 1, 0), World);
	EXPECT_TRUE(spline->GetUpVectorAtDistanceAlongSpline(50.f, World).Equals(FVector(0, 1, 0)));

	spline->SetScaleAtSplinePoint(0, FVector(1), false);
	spline->SetScaleAtSplinePoint(1, FVector(3), true);
	EXPECT_TRUE(spline->GetTransformAtDistanceAlongSpline(50.f, World, true).GetScale3D().Equals(FVector(2)));

	EXPECT_TRUE(USplineComponent::IsSegmentStraight(FVector(10, 0, 0), FVector(1, 0, 0), FVector::ZeroVector, FVector(1, 0, 0)));
	EXPECT_FALSE(USplineComponent::IsSegmentStraight(FVector(10, 0, 5), FVector(1, 0, 0), FVector::ZeroVector, FVector(1, 0, 0)));
}

TEST(Splines, HandleEmptyAndZeroLengthCurves)
{
	const FSplinePointData point{FVector(1, 2, 3), FVector::ZeroVector, FVector::ZeroVector};
	for (const TArray<FSplinePointData>& points : {TArray<FSplinePointData>(), {point}, {point, point}, {point, point, point}})
	{
		const USplineComponent* const spline = MakeSpline(points);
		const FVector there = points.IsEmpty() ? FVector::ZeroVector : point.Location;
		EXPECT_EQ(spline->GetSplineLength(), 0.f);
		for (const float distance : {-1.f, 0.f, 10.f})
		{
			EXPECT_EQ(spline->GetLocationAtDistanceAlongSpline(distance, World), there);
			EXPECT_EQ(spline->GetTransformAtDistanceAlongSpline(distance, World, true), FTransform(there));
		}
		EXPECT_EQ(spline->FindLocationClosestToWorldLocation(FVector(9, 9, 9), World), there);
		EXPECT_EQ(spline->CalcBounds(FTransform::Identity).Origin, there);
	}
}
