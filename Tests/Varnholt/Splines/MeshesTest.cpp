#include "Components/BoxComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/SplineMeshComponent.h"
#include "InstancedSplineMeshComponent.h"
#include "Splines/QPSplineComponent.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineUtils.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	constexpr ESplineCoordinateSpace::Type Local = ESplineCoordinateSpace::Local;

	template <typename T>
	T* AddSpline(FTestWorld& world, const TArray<FSplinePointData>& points)
	{
		AActor* const owner = world.Spawn<AActor>();
		T* const spline = NewObject<T>(owner);
		spline->ClearSplinePoints(false);
		for (const FSplinePointData& point : points)
		{
			spline->AddSplinePointFromData(point, Local, false);
		}
		spline->UpdateSpline();
		return spline;
	}

	TArray<FSplinePointData> MakeStraight(double length)
	{
		const FVector tangent(length, 0, 0);
		return {{FVector::ZeroVector, tangent, tangent}, {tangent, tangent, tangent}};
	}

	/** Returns a spline that goes straight, around a corner, and straight again. */
	TArray<FSplinePointData> MakeCorner()
	{
		TArray<FSplinePointData> points;
		FSplineBuilder builder(points);
		builder.Start(FVector::ZeroVector, FVector::ForwardVector);
		FSplineUtils::BuildBendStraightBendSpline2D(builder, 300, 300, FVector(1500, 1500, 0), FVector(0, -1, 0));
		return points;
	}

	void ExpectChain(const USplineComponent* spline, const TArray<FSplineInstance>& pieces)
	{
		FVector end = spline->GetLocationAtSplinePoint(0, Local);
		for (const FSplineInstance& piece : pieces)
		{
			EXPECT_TRUE(piece.StartPos.Equals(end, 0.1));
			EXPECT_NEAR(piece.StartTangent.Size(), piece.EndTangent.Size(), 0.1);
			end = piece.EndPos;
		}
		EXPECT_TRUE(end.Equals(spline->GetLocationAtSplinePoint(spline->GetNumberOfSplinePoints() - 1, Local), 0.1));
	}
}

TEST(SplineMeshes, FollowTheCurveFromEndToEnd)
{
	FTestWorld world;
	for (const TArray<FSplinePointData>& points : {MakeStraight(1000), MakeCorner(), MakeStraight(0.5)})
	{
		USplineComponent* const spline = AddSpline<USplineComponent>(world, points);
		UInstancedSplineMeshComponent* const instances = NewObject<UInstancedSplineMeshComponent>(spline->GetOwner());
		UQPSplineMeshGenerationLibrary::BuildSplineMeshesInstanced(spline, 100, instances);
		ExpectChain(spline, instances->GetSplineInstances());
		const int32 numEven = instances->GetInstanceCount();
		UQPSplineMeshGenerationLibrary::BuildSplineMeshesPerSegmentInstanced(spline, nullptr, 100, instances);
		ExpectChain(spline, instances->GetSplineInstances());
		EXPECT_LE(instances->GetInstanceCount(), numEven);

		// The capsules leave no gaps, and are only slightly wider than the spline.
		const float length = spline->GetSplineLength();
		UQPSplineMeshGenerationLibrary::BuildSplineCollisionCapsules(spline, 40, 50, FVector::ZeroVector, TEXT("BlockAll"));
		TArray<UCapsuleComponent*> capsules;
		spline->GetOwner()->GetComponents(capsules);
		for (float distance = 0; distance < length; distance += 20)
		{
			const FVector place = spline->GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World);
			const auto holds = [&place](const UCapsuleComponent* capsule)
			{
				const FVector offset = capsule->GetComponentTransform().InverseTransformPosition(place);
				return FMath::Abs(offset.Z) <= capsule->GetScaledCapsuleHalfHeight() && offset.Size2D() <= 40;
			};
			EXPECT_TRUE(capsules.ContainsByPredicate(holds)) << distance;
		}
	}
}

TEST(SplineMeshes, AreReusedWhenTheCurveChanges)
{
	FTestWorld world;
	USplineComponent* const spline = AddSpline<USplineComponent>(world, MakeStraight(1000));
	TArray<TObjectPtr<USplineMeshComponent>> meshes;
	int32 numMade = 0;
	const auto build = [&](float maxLength, float meshLength)
	{
		UQPSplineMeshGenerationLibrary::BuildSplineMeshes(
			spline, maxLength, nullptr, meshLength, meshes, [&numMade](USplineMeshComponent*) { ++numMade; });
		return meshes.Num();
	};
	EXPECT_EQ(build(5600, 100), 10);
	const USplineMeshComponent* const first = meshes[0];
	EXPECT_EQ(build(250, 100), 3);
	EXPECT_NEAR(meshes[2]->GetEndPosition().X, 250, 0.1);
	EXPECT_EQ(build(5600, 100), 10);
	EXPECT_EQ(meshes[0], first);
	EXPECT_EQ(numMade, 17);
	EXPECT_EQ(build(5600, 0), 0);
}

TEST(SplineComponent, GeneratesMeshesAndCollision)
{
	FTestWorld world;
	UQPSplineComponent* const spline = AddSpline<UQPSplineComponent>(world, MakeStraight(1000));
	spline->SetMobility(EComponentMobility::Movable);
	FindFProperty<FBoolProperty>(spline->GetClass(), TEXT("mGenerateCollisions"))->SetPropertyValue_InContainer(spline, true);
	spline->SetAdditionalCustomDepthPass(true);
	spline->UpdateSplineMeshes();
	EXPECT_EQ(spline->GetNumberOfMeshes(), 10);
	ASSERT_EQ(spline->GetNumberOfCollisionShapes(), 10);
	EXPECT_NEAR(spline->GetCollisionShapeAt(3)->GetComponentLocation().X, 350, 0.5);

	spline->SetLocationAtSplinePoint(1, FVector(540, 0, 0), Local, false);
	spline->SetTangentAtSplinePoint(1, FVector(540, 0, 0), Local);
	spline->UpdateSplineMeshes();
	ASSERT_EQ(spline->GetNumberOfMeshes(), 5);
	EXPECT_NEAR(spline->GetMesh(4)->GetEndPosition().X, 540, 0.5);
	EXPECT_EQ(spline->GetNumberOfCollisionShapes(), 5);
	TArray<USplineMeshComponent*> all;
	spline->GetOwner()->GetComponents(all);
	EXPECT_EQ(all.Num(), 10);
}
