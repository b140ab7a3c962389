#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Environment/QPRainOcclusionActor.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class RainCover : public testing::Test
	{
	protected:
		AQPBuildable* Build(const TCHAR* building, const TCHAR* recipe, const FVector& place)
		{
			AQPBuildable* const built =
				AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(LoadSample<AQPBuildable>(building), FTransform(place));
			built->SetBuiltWithRecipe(LoadSample<UQPRecipe>(recipe));
			built->FinishSpawning(built->GetActorTransform());
			World.Step();
			return built;
		}
		void BuildFloor(double x)
		{
			Build(TEXT("Building/Build_HallFloor"), TEXT("Building/Recipe_HallFloor"), FVector(x, 0, 0));
		}
		AQPRainOcclusionActor* BeginRain()
		{
			return World->SpawnActor<AQPRainOcclusionActor>(LoadSample<AActor>(TEXT("World/RainCover")));
		}
		AQPLightweightBuildableSubsystem& GetRecords() const { return *AQPLightweightBuildableSubsystem::Get(World); }

		FTestWorld World;
		const TSubclassOf<AQPBuildable> Floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	};
}

TEST_F(RainCover, FollowsBuildingsWithAndWithoutActors)
{
	BuildFloor(0);
	ASSERT_EQ(GetRecords().GetRecords(Floor).Num(), 1) << "it has no actor";
	AQPRainOcclusionActor& cover = *BeginRain();
	const int32 perFloor = cover.GetNumShapes();
	EXPECT_GT(perFloor, 0) << "one that stood there before the rain";
	BuildFloor(800);
	BuildFloor(1600);
	EXPECT_EQ(cover.GetNumShapes(), 3 * perFloor);

	// Looking at a floor creates its actor. Then the floor is dismantled.
	GetRecords().FindOrSpawnBuildableForRuntimeData(Floor, 1);
	World.Step();
	EXPECT_EQ(cover.GetNumShapes(), 3 * perFloor);
	GetRecords().RemoveByInstanceIndex(Floor, 1);
	EXPECT_EQ(cover.GetNumShapes(), 2 * perFloor);

	cover.SetUpdateRainOccluders(false);
	EXPECT_EQ(cover.GetNumShapes(), 0);
	BuildFloor(2400);
	cover.SetUpdateRainOccluders(true);
	EXPECT_EQ(cover.GetNumShapes(), 3 * perFloor);

	// Includes only nearby floors, while others are added and removed.
	cover.ForceUpdateOcclusionShapes(FVector::ZeroVector, 500);
	World.Step();
	BuildFloor(3200);
	WaitForBackgroundTasks();
	World.Step();
	EXPECT_EQ(cover.GetNumShapes(), 2 * perFloor);
	GetRecords().RemoveByInstanceIndex(Floor, 4);
	GetRecords().RemoveByInstanceIndex(Floor, 0);
	EXPECT_EQ(cover.GetNumShapes(), 0);
}

TEST_F(RainCover, ShapeMatchesTheOcclusionSettings)
{
	using EShape = EQPRainOcclusionShape;
	using EScaling = EQPRainOcclusionShapeScaling;
	const FBox box(FVector(0, 0, 0), FVector(200, 400, 400));
	const struct
	{
		const char* What;
		EShape Shape;
		EScaling Scaling;
		float CustomScale;
		float UpZ;
		double Middle;
		double Height;
	} cases[] = {
		{"as it is", EShape::ROCS_Box, EScaling::ROCSS_Center, 1, 1, 200, 4},
		{"half as high, from the top", EShape::ROCS_Box, EScaling::ROCSS_Top, 0.5f, 1, 300, 2},
		{"the same, tilted", EShape::ROCS_Ramp, EScaling::ROCSS_Top, 0.5f, 0.4f, 100, 2},
		{"boxes of its own", EShape::ROCS_Box_Special, EScaling::ROCSS_Bot, 0.5f, 1, 0, 2},
		{"the flat side of a corner", EShape::ROCS_CornerRamp, EScaling::ROCSS_Center, 1, 1, 10, 0.2},
		{"the same upside down", EShape::ROCS_CornerRamp, EScaling::ROCSS_Center, 1, -1, 390, 0.2},
	};
	for (const auto& item : cases)
	{
		const FTransform place = AQPRainOcclusionActor::GenerateLocation(
			{nullptr, box, FRotator::ZeroRotator, FVector::OneVector, item.UpZ, item.Scaling, item.CustomScale}, item.Shape);
		EXPECT_TRUE(place.GetLocation().Equals(FVector(100, 200, item.Middle), 0.01)) << item.What << place.GetLocation();
		EXPECT_TRUE(place.GetScale3D().Equals(FVector(2, 4, item.Height), 0.001)) << item.What << place.GetScale3D();
	}
}
