#include "Blueprints/QPBlueprintDescriptor.h"
#include "Buildables/QPBuildableSpawnStrategy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Cheats/QPGameplayTest.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Cheats/QPTestManager.h"
#include "Content/ContentClassBuilder.h"
#include "DrawnFactory.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "SampleContent.h"
#include "Storage/QPBuildableStorage.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

/** Blueprints that code spawns for gameplay tests. */
TEST(SpawnedBlueprints, DoNotOverlapAndAreRemovedAfterTheTest)
{
	using FLibrary = UQPTestBlueprintFunctionLibrary;
	FTestWorld world({.Map = TEXT("FlatGround"),
		.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		.Options = TEXT("?QPEnableTestManager")});
	UQPBlueprintDescriptor* const pieces = StorePieces(world, TEXT("Pieces"), 8);
	ASSERT_TRUE(pieces);
	const auto count = [&world]
	{
		int32 number = 0;
		for (const AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			number += !building->GetIsDismantled();
		}
		const AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		for (const TSubclassOf<AQPBuildable> type : records.GetBuildableClasses())
		{
			for (const FRuntimeBuildableInstanceData& record : records.GetRecords(type))
			{
				number += record.IsValid();
			}
		}
		return number;
	};
	const int32 before = count();

	const FVector room = 2 * FLibrary::DetermineBlueprintBounds(FTransform::Identity, pieces, world);
	EXPECT_GT(room.X, 1600);
	TArray<AQPBuildable*> built;
	UQPBuildableSpawnStrategy* const forMachines = NewObject<UQPBuildableSpawnStrategy_Factory>();
	const auto build = [&](UQPGameplayTest*)
	{
		const FTransform place(FVector(0, 20000, 100));
		EXPECT_TRUE(FLibrary::SpawnUniformGridOfBlueprints(pieces, place, 2, 1, world, built, {forMachines}, 100, 100));
	};
	const TSubclassOf<UQPGameplayTest> type = FContentClassBuilder(TEXT("/Test/Copies"), UQPGameplayTest::StaticClass())
												  .Override(TEXT("K2_OnTestStarted"), build)
												  .Load();
	UQPGameplayTest* const test = AQPTestManager::Get(world.operator->())->RunGameplayTest(type);
	ASSERT_EQ(built.Num(), 16);
	TArray<FVector> containers;
	for (const AQPBuildable* const building : built)
	{
		if (IsValid(building) && building->IsA<AQPBuildableStorage>())
		{
			containers.Add(building->GetActorLocation());
		}
	}
	ASSERT_EQ(containers.Num(), 4);
	EXPECT_NEAR(containers[2].X - containers[0].X, room.X + 100, 1);
	EXPECT_FALSE(FLibrary::SpawnBlueprintFromDescriptor(nullptr, FTransform::Identity, world, {}, built));

	// By then, some of the buildings no longer have actors.
	world.Step(1.f / 32, 15 * 32);
	EXPECT_EQ(count(), before + 16);
	test->Internal_TransitionToState(EQPGameplayTestState::Finished);
	EXPECT_TRUE(world.StepUntil([&] { return count() == before; }, 15)) << count() - before;
	UnloadContent(TEXT("/Test/Copies"));
}
