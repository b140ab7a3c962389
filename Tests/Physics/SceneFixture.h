#pragma once

#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Math/RandomStream.h"
#include "PhysicsEngine/BodyInstance.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/HeightField.h"
#include "PhysicsEngine/PhysScene.h"

#include <gtest/gtest.h>

/** A scene whose bodies have no owner. Tests of the collision core need neither actors nor components. */
struct FSceneFixture : testing::Test
{
	FPhysScene Scene;
	FBodyInstance Solid;
	const FCollisionFilter Everything{ECC_Visibility, FCollisionResponseParams::DefaultResponseParam.CollisionResponse};
	const FCollisionQueryParams Params{};

	FSceneFixture() { Solid.SetObjectType(ECC_WorldStatic); }

	int32 Add(const FCollisionPart& part, const FTransform& transform, int32 item = INDEX_NONE)
	{
		return Scene.AddBody(Solid, MakeShared<const FCollisionGeometry>(TArray<FCollisionPart>{part}), transform, item);
	}
	int32 AddBox(const FVector& extent, const FTransform& transform, int32 item = INDEX_NONE)
	{
		return Add(FCollisionPart(FCollisionShape::MakeBox(extent)), transform, item);
	}

	FHitResult Sweep(const FCollisionShape& shape, const FTransform& start, const FVector& end) const
	{
		FHitResult hit;
		Scene.SweepSingle(hit, {FCollisionPart(shape)}, start, end, Everything, Params);
		return hit;
	}
	FHitResult Trace(const FVector& start, const FVector& end) const { return Sweep(FCollisionShape(), FTransform(start), end); }
	bool Overlaps(const FCollisionShape& shape, const FTransform& transform) const
	{
		return Scene.OverlapTest({FCollisionPart(shape)}, transform, Everything, Params, ECR_Block);
	}
};

/** Returns a wedge on the ground that rises toward X by 45 degrees. */
inline FCollisionPart MakeRamp(double size)
{
	const FVector points[] = {
		{-size, -size, 0}, {size, -size, 0}, {-size, size, 0}, {size, size, 0}, {size, -size, 2 * size}, {size, size, 2 * size}};
	return FCollisionPart(TSharedPtr<const FConvexHull>(new FConvexHull(points)));
}

/** Returns a sphere, capsule, box or ramp of a random size. */
inline FCollisionPart MakeRandomPart(const FRandomStream& random)
{
	const float radius = random.FRandRange(10.f, 60.f);
	switch (random.RandHelper(4))
	{
	case 0:
		return FCollisionPart(FCollisionShape::MakeSphere(radius));
	case 1:
		return FCollisionPart(FCollisionShape::MakeCapsule(radius, radius + random.FRandRange(0.f, 100.f)));
	case 2:
		return FCollisionPart(FCollisionShape::MakeBox(random.RandPointInBox(FBox(FVector(10), FVector(200)))));
	default:
		return MakeRamp(random.FRandRange(20., 150.));
	}
}

/** Returns a random rotation. Every third one is upright in steps of 90 degrees, so that faces can lie flush. */
inline FQuat MakeRandomRotation(const FRandomStream& random)
{
	return random.RandHelper(3) == 0 ? FQuat(FRotator(0, 90 * random.RandHelper(4), 0))
									 : FQuat(random.VRand(), random.FRandRange(-3., 3.));
}
