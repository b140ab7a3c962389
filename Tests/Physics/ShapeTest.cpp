#include "SceneFixture.h"

using FShapes = FSceneFixture;

// Checks each contact: just before it, the shapes do not overlap, and just after it they do.
TEST_F(FShapes, SweepsStopExactlyAtTheContact)
{
	const FRandomStream random(1);
	int32 met = 0;
	int32 inside = 0;
	for (int32 i = 0; i < 6000; ++i)
	{
		// Far from the origin, where coordinates are less precise.
		const FVector place = i % 2 != 0 ? FVector(400000, -300000, 20000) : FVector::ZeroVector;
		const int32 body = Add(MakeRandomPart(random), FTransform(MakeRandomRotation(random), place));
		const FCollisionPart shape = MakeRandomPart(random);
		const FQuat rotation = MakeRandomRotation(random);
		const FVector start = place + random.VRand() * random.FRandRange(0., 500.);
		const FVector way = i % 3 == 0 ? FVector(random.RandRange(-1, 1), random.RandRange(-1, 1), random.RandRange(-1, 1)) * 400
									   : random.VRand() * random.FRandRange(10., 1000.);
		const auto overlapsAt = [&](const FVector& at) { return Scene.OverlapBody(body, {shape}, FTransform(rotation, at)); };

		FHitResult hit;
		const bool hits = Scene.SweepBody(body, hit, {shape}, FTransform(rotation, start), start + way);
		ASSERT_EQ(hits && hit.bStartPenetrating, overlapsAt(start)) << i;
		if (!hits)
		{
			for (double time = 0; time < 1; time += 0.05)
			{
				ASSERT_FALSE(overlapsAt(start + way * time)) << i << " at " << time;
			}
			ASSERT_EQ(hit.Time, 1.f);
		}
		else if (hit.bStartPenetrating)
		{
			++inside;
			ASSERT_NEAR(hit.Normal.Size(), 1, 1e-9) << i;
			ASSERT_FALSE(overlapsAt(start + hit.Normal * (hit.PenetrationDepth + 0.01))) << i;
			if (hit.PenetrationDepth > 0.1)
			{
				ASSERT_TRUE(overlapsAt(start + hit.Normal * (hit.PenetrationDepth - 0.01))) << i;
				// There must not be a shorter way out.
				ASSERT_TRUE(overlapsAt(start + random.VRand() * (hit.PenetrationDepth * 0.98))) << i;
			}
		}
		else
		{
			++met;
			ASSERT_NEAR(hit.Normal.Size(), 1, 1e-9) << i;
			ASSERT_LE(hit.Normal | way, 1e-6) << i;
			ASSERT_FALSE(overlapsAt(hit.Location)) << i;
			ASSERT_FALSE(overlapsAt(start + way * (hit.Time * random.FRand()))) << i;
			ASSERT_TRUE(overlapsAt(hit.Location - hit.Normal * 0.01)) << i;
			// The point of contact lies on both shapes.
			ASSERT_TRUE(
				Scene.OverlapBody(body, {FCollisionPart(FCollisionShape::MakeSphere(0.05f))}, FTransform(hit.ImpactPoint)))
				<< i;
		}
		Scene.RemoveBody(body);
	}
	EXPECT_GT(met, 300);
	EXPECT_GT(inside, 600);
}

TEST_F(FShapes, WithoutSizeAreSweptLikeLines)
{
	AddBox(FVector(50), FTransform::Identity);
	for (const FCollisionShape& shape :
		{FCollisionShape(), FCollisionShape::MakeBox(FVector::ZeroVector), FCollisionShape::MakeSphere(0)})
	{
		EXPECT_EQ(Sweep(shape, FTransform(FVector(200, 0, 0)), FVector(0, 0, 0)).Location.X, 50) << int32(shape.ShapeType);
	}
}

TEST_F(FShapes, TouchingShapesDoNotOverlap)
{
	AddBox(FVector(50), FTransform(FVector::ZeroVector));
	const FCollisionShape box = FCollisionShape::MakeBox(FVector(50));
	const FQuat turned(FRotator(0, 45, 0));
	const double toCorner = 50 + 50 * FMath::Sqrt(2.);
	struct FCase
	{
		FCollisionShape Shape;
		FTransform Transform;
		bool Overlaps;
	};
	const FCase cases[] = {
		{box, FTransform(FVector(100, 0, 0)), false},
		{box, FTransform(FVector(100 - 1e-6, 0, 0)), false},
		{box, FTransform(FVector(99.99, 0, 0)), true},
		{box, FTransform(turned, FVector(toCorner, 0, 0)), false},
		{box, FTransform(turned, FVector(toCorner - 0.01, 0, 0)), true},
		// Edge to edge: no face of either box separates them.
		{box, FTransform(FQuat(FRotator(45, 0, 0)) * FQuat(FRotator(0, 0, 0)), FVector(0, 0, toCorner)), false},
		{FCollisionShape::MakeSphere(30), FTransform(FVector(0, 0, 80)), false},
		{FCollisionShape::MakeSphere(30), FTransform(FVector(0, 0, 79.99)), true},
		{FCollisionShape::MakeCapsule(20, 60), FTransform(FVector(0, 0, 110)), false},
		{FCollisionShape::MakeCapsule(20, 60), FTransform(FVector(0, 0, 109.99)), true},
	};
	for (const FCase& c : cases)
	{
		EXPECT_EQ(Overlaps(c.Shape, c.Transform), c.Overlaps) << &c - cases;
	}

	// A shape that stands on a box slides over the joint to the next box, but does not sink in.
	AddBox(FVector(50), FTransform(FVector(100, 0, 1e-9)));
	for (const FCollisionShape& shape : {box, FCollisionShape::MakeCapsule(20, 50), FCollisionShape::MakeSphere(50)})
	{
		EXPECT_FALSE(Sweep(shape, FTransform(FVector(0, 0, 100)), FVector(150, 30, 100)).bBlockingHit) << shape.ShapeType;
		const FHitResult down = Sweep(shape, FTransform(FVector(0, 0, 100)), FVector(0, 0, -880));
		EXPECT_TRUE(down.IsValidBlockingHit()) << shape.ShapeType;
		EXPECT_EQ(down.Time, 0.f);
		EXPECT_TRUE(down.ImpactNormal.Equals(FVector::UpVector, 1e-9));
		EXPECT_FALSE(Sweep(shape, FTransform(FVector(0, 0, 100)), FVector(0, 0, 200)).bBlockingHit) << shape.ShapeType;
	}
}

TEST_F(FShapes, HitsReportLocationAndNormal)
{
	Add(MakeRamp(100), FTransform::Identity);
	const FVector slope = FVector(-1, 0, 1).GetSafeNormal();

	const FHitResult line = Trace(FVector(0, 0, 500), FVector(0, 0, -500));
	EXPECT_FLOAT_EQ(line.Time, 0.4f);
	EXPECT_FLOAT_EQ(line.Distance, 400.f);
	EXPECT_TRUE(line.Location.Equals(FVector(0, 0, 100), 1e-9));
	EXPECT_EQ(line.Location, line.ImpactPoint);
	EXPECT_TRUE(line.ImpactNormal.Equals(slope, 1e-12));

	const FHitResult sphere = Sweep(FCollisionShape::MakeSphere(10), FTransform(FVector(0, 0, 500)), FVector(0, 0, -500));
	EXPECT_TRUE(sphere.Location.Equals(FVector(0, 0, 100 + 10 * FMath::Sqrt(2.)), 1e-6));
	EXPECT_TRUE(sphere.ImpactPoint.Equals(sphere.Location - slope * 10, 1e-4));
	EXPECT_TRUE(sphere.Normal.Equals(slope, 1e-9));
	EXPECT_TRUE(sphere.ImpactNormal.Equals(slope, 1e-12));

	// On the upper edge of the ramp, the sphere's normal is tilted, but the impact normal is that of the slope.
	const FHitResult edge = Sweep(FCollisionShape::MakeSphere(20), FTransform(FVector(105, 0, 500)), FVector(105, 0, -500));
	EXPECT_GT(edge.Normal.X, 0.2);
	EXPECT_TRUE(edge.ImpactNormal.Equals(slope, 1e-12));
	EXPECT_TRUE(edge.ImpactPoint.Equals(FVector(100, 0, 200), 1e-3));

	const FHitResult miss = Trace(FVector(0, 500, 0), FVector(0, 500, 100));
	EXPECT_FALSE(miss.bBlockingHit);
	EXPECT_EQ(miss.Time, 1.f);
	EXPECT_EQ(miss.TraceStart, FVector(0, 500, 0));
	EXPECT_EQ(miss.TraceEnd, FVector(0, 500, 100));
	EXPECT_TRUE(miss.Location.IsZero());

	const FHitResult inside = Sweep(FCollisionShape::MakeSphere(10), FTransform(FVector(0, 95, 50)), FVector(0, 1000, 50));
	EXPECT_TRUE(inside.bStartPenetrating);
	EXPECT_EQ(inside.Time, 0.f);
	EXPECT_EQ(inside.Location, FVector(0, 95, 50));
	EXPECT_TRUE(inside.Normal.Equals(FVector::RightVector, 1e-9));
	EXPECT_FLOAT_EQ(inside.PenetrationDepth, 15.f);
}

TEST_F(FShapes, ScaleWithTheirBody)
{
	const FTransform stretched(FQuat::Identity, FVector::ZeroVector, FVector(2, -3, 0.5));
	const int32 box = AddBox(FVector(10), stretched);
	const int32 sphere = Add(FCollisionPart(FCollisionShape::MakeSphere(10)), stretched);
	const int32 capsule = Add(FCollisionPart(FCollisionShape::MakeCapsule(10, 100)), stretched);
	const int32 ramp = Add(MakeRamp(10), stretched);
	FVector nearest;
	EXPECT_NEAR(Scene.GetNearestPoint(box, FVector(0, 100, 0), nearest), 70, 1e-9);
	EXPECT_TRUE(nearest.Equals(FVector(0, 30, 0), 1e-9));
	EXPECT_NEAR(Scene.GetNearestPoint(sphere, FVector(0, 100, 0), nearest), 95, 1e-9);
	EXPECT_NEAR(Scene.GetNearestPoint(capsule, FVector(0, 100, 0), nearest), 80, 1e-9);
	EXPECT_NEAR(Scene.GetNearestPoint(capsule, FVector(0, 0, 100), nearest), 50, 1e-9);
	EXPECT_NEAR(Scene.GetNearestPoint(ramp, FVector(20, 0, 100), nearest), 90, 1e-9);
	EXPECT_EQ(Scene.GetNearestPoint(box, FVector(1, 2, 3), nearest), 0);
	EXPECT_EQ(nearest, FVector(1, 2, 3));
}

TEST_F(FShapes, HeightFieldsBlockTracesFromBothSides)
{
	constexpr int32 Size = 65;
	TArray<float> heights;
	for (int32 i = 0; i < Size * Size; ++i)
	{
		heights.Add(FMath::Sin((i % Size) * 0.3f) * FMath::Cos((i / Size) * 0.2f) * 3.f);
	}
	// A slope of exactly 45 degrees
	for (int32 y = 0; y < Size; ++y)
	{
		heights[y * Size + 10] = 0.f;
		heights[y * Size + 11] = 1.f;
	}
	const FTransform transform(FQuat(FRotator(0, 90, 0)), FVector(1000, 2000, 300), FVector(100));
	const TSharedRef<const FHeightField> field = MakeShared<const FHeightField>(Size, Size, heights);
	const int32 ground = Scene.AddBody(Solid, MakeShared<const FCollisionGeometry>(field), transform);

	const FRandomStream random(4);
	for (int32 i = 0; i < 500; ++i)
	{
		const FVector place = transform.TransformPosition(FVector(random.FRandRange(1., 63.), random.FRandRange(1., 63.), 0));
		const FHitResult down = Trace(FVector(place.X, place.Y, 5000), FVector(place.X, place.Y, -5000));
		const FHitResult up = Trace(FVector(place.X, place.Y, -5000), FVector(place.X, place.Y, 5000));
		ASSERT_TRUE(down.IsValidBlockingHit() && up.IsValidBlockingHit()) << i;
		ASSERT_TRUE(down.Location.Equals(up.Location, 1e-6));
		ASSERT_GT(down.ImpactNormal.Z, 0);
		ASSERT_LT(up.ImpactNormal.Z, 0);
		const FHitResult sphere =
			Sweep(FCollisionShape::MakeSphere(30), FTransform(down.Location + FVector(0, 0, 500)), down.Location);
		ASSERT_TRUE(sphere.IsValidBlockingHit());
		ASSERT_GE(sphere.Location.Z, down.Location.Z + 30 - 1e-3);
		FVector nearest;
		ASSERT_NEAR(Scene.GetNearestPoint(ground, sphere.Location, nearest), 30, 1e-3);

		// A long diagonal trace hits the ground no later than the short vertical one.
		const FVector far = transform.TransformPosition(FVector(random.FRandRange(1., 63.), random.FRandRange(1., 63.), 10));
		const FHitResult slanting = Trace(far, far + (down.Location - far) * 1.5);
		ASSERT_TRUE(slanting.IsValidBlockingHit());
		ASSERT_LE(slanting.Distance, FVector::Dist(far, down.Location) + 1e-2);
		ASSERT_FALSE(Trace(far, slanting.Location + slanting.ImpactNormal * 0.01).bBlockingHit);
	}
	const FVector onSlope = transform.TransformPosition(FVector(10.5, 30.25, 0));
	EXPECT_NEAR(Trace(onSlope + FVector(0, 0, 900), onSlope - FVector(0, 0, 900)).ImpactNormal.Z, FMath::Sqrt(0.5), 1e-9);
}
