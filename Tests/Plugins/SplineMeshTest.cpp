#include "InstancedSplineMeshComponent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SplineMeshes, KeepTheirPiecesAndFloats)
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
