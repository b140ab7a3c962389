#include "Components/SplineMeshComponent.h"
#include "InstancedSplineMeshComponent.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SplineMeshes, KeepTheirInstancesAndCustomData)
{
	FTestWorld world;
	UInstancedSplineMeshComponent* const belt = NewObject<UInstancedSplineMeshComponent>(world.Spawn<AActor>());
	belt->NumCustomDataFloats = 2;
	const auto add = [belt](double x)
	{
		return belt->AddSplineInstance(
			FVector(x, 0, 0), FVector(100, 0, 0), FVector(x + 100, 0, 0), FVector(0, 100, 0), false, true, true);
	};
	EXPECT_EQ(add(0), 0);
	EXPECT_EQ(add(100), 1);
	EXPECT_EQ(add(200), 2);
	EXPECT_TRUE(belt->SetCustomDataValue(1, 1, 7.f, true));
	EXPECT_FALSE(belt->SetCustomDataValue(1, 2, 8.f, true)) << "more than there are";
	belt->RegisterComponent();
	belt->SetMobility(EComponentMobility::Static);

	EXPECT_EQ(belt->GetInstanceCount(), 3);
	EXPECT_EQ(belt->PerInstanceSMCustomData, (TArray<float>{0, 0, 0, 7, 0, 0}));
	EXPECT_TRUE(belt->RemoveInstance(0));
	ASSERT_EQ(belt->GetSplineInstances().Num(), 2);
	EXPECT_EQ(belt->GetSplineInstances()[0].EndPos, FVector(300, 0, 0)) << "the last takes the free place";
	belt->ClearInstances();
	EXPECT_EQ(add(5), 0);
	EXPECT_EQ(belt->GetSplineInstances().Num(), 1);
}

TEST(SplineMeshes, BoundsAndCollisionFollowTheCurve)
{
	FTestWorld world;
	UStaticMesh* const mesh = MakeTestMesh(FBox(FVector(0, -50, 0), FVector(100, 50, 20)));
	AActor* const belt = world.Spawn<AActor>();
	UInstancedSplineMeshComponent* const run = NewObject<UInstancedSplineMeshComponent>(belt);
	run->SetStaticMesh(mesh);
	const FVector far(5600, 0, 0);
	run->AddSplineInstance(FVector::ZeroVector, far, far, far, true, true, true);
	run->RegisterComponent();
	FVector origin, extent;
	belt->GetActorBounds(false, origin, extent);
	EXPECT_EQ(origin.X, 2800);
	EXPECT_EQ(extent.X, 2800) << "a merged run is one piece";

	// A quarter of a circle around (0, 1000)
	USplineMeshComponent* const curve = NewObject<USplineMeshComponent>(world.Spawn<AActor>());
	curve->SetStaticMesh(mesh);
	curve->SetStartAndEnd(FVector::ZeroVector, FVector(1657, 0, 0), FVector(1000, 1000, 0), FVector(0, 1657, 0));
	curve->SetCollisionProfileName(TEXT("BlockAll"));
	curve->RegisterComponent();
	const auto isMet = [&](double x, double y)
	{
		FHitResult hit;
		return world->LineTraceSingleByChannel(hit, FVector(x, y, 500), FVector(x, y, -500), ECC_Visibility);
	};
	EXPECT_TRUE(isMet(10, 40));
	EXPECT_TRUE(isMet(707, 293));
	EXPECT_TRUE(isMet(1040, 990));
	EXPECT_FALSE(isMet(600, 0) || isMet(1000, 400) || isMet(600, 400)) << "beside the curve";
}
