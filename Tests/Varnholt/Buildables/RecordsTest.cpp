#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/World.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
#include "SaveArchives.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Buildings without actors, in a world without players.

class FRecords : public testing::Test
{
protected:
	AQPLightweightBuildableSubsystem& Get() { return *AQPLightweightBuildableSubsystem::Get(World); }
	/** Where its first floor goes, the next one beside it. */
	void Build(int32 count, AActor* builder = nullptr)
	{
		for (int32 index = 0; index < count; ++index)
		{
			AQPBuildable* const floor =
				AQPBuildableSubsystem::Get(World)->BeginSpawnBuildable(Floor, FTransform(FVector(800 * Built++, 0, 0)));
			floor->SetBuiltWithRecipe(Recipe);
			if (builder)
			{
				floor->PlayBuildEffectActor(builder);
			}
			floor->FinishSpawning(floor->GetActorTransform());
		}
	}
	const FRuntimeBuildableInstanceData& GetRecord(int32 index)
	{
		return *Get().GetRuntimeDataForBuildableClassAndIndex(Floor, index);
	}

	FTestWorld World;
	const TSubclassOf<AQPBuildable> Floor =
		LoadClass<AQPBuildable>(nullptr, TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"));
	const TSubclassOf<UQPRecipe> Recipe =
		LoadClass<UQPRecipe>(nullptr, TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"));
	int32 Built = 0;
};

TEST_F(FRecords, TakeTheActorsPlace)
{
	Build(3);
	World.Step();
	EXPECT_EQ(Get().GetRecords(Floor).Num(), 3);
	TArray<AQPBuildable*> actors;
	AQPBuildableSubsystem::Get(World)->GetTypedBuildable(Floor, actors);
	EXPECT_TRUE(actors.IsEmpty());

	Get().RemoveByInstanceIndex(Floor, 1);
	EXPECT_FALSE(GetRecord(1).IsValid());
	Build(1);
	EXPECT_TRUE(GetRecord(3).IsValid()) << "nobody gets the number of one that is gone";
}
