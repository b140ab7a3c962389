#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSpawnStrategy.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "GameFramework/GameModeBase.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Recipes/QPRecipe.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Machines that work without a factory around them.

TEST(TestManager, FeedsMachinesAndTakesWhatTheyMake)
{
	const auto load = [](const TCHAR* path) { return LoadClass<UObject>(nullptr, path); };
	FTestWorld world({.Map = TEXT("FlatGround"),
		.GameMode = load(TEXT("/Game/Framework/BP_GameMode.BP_GameMode_C")),
		.Options = TEXT("?QPEnableTestManager")});
	const auto spawn = [&](const TCHAR* type, UQPBuildableSpawnStrategy* strategy)
	{
		const FTransform place(FVector(FMath::FRand() * 20000, 0, 0));
		return UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(load(type), place, world, strategy);
	};
	UQPBuildableSpawnStrategy_Manufacturer* const smelting = NewObject<UQPBuildableSpawnStrategy_Manufacturer>();
	smelting->mRecipe = load(TEXT("/Game/Recipes/Recipe_SmeltIron.Recipe_SmeltIron_C"));
	const AQPBuildableManufacturer* const smelter =
		Cast<AQPBuildableManufacturer>(spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"), smelting));
	UQPBuildableSpawnStrategy_GeneratorFuel* const burning = NewObject<UQPBuildableSpawnStrategy_GeneratorFuel>();
	burning->mAutoSaturatedFuel = load(TEXT("/Game/Items/Desc_Coal.Desc_Coal_C"));
	const AQPBuildableGeneratorFuel* const burner =
		Cast<AQPBuildableGeneratorFuel>(spawn(TEXT("/Game/Power/Build_SteamBurner.Build_SteamBurner_C"), burning));
	ASSERT_TRUE(smelter && burner);

	EXPECT_TRUE(world.StepUntil([&] { return !smelter->GetOutputInventory()->IsEmpty(); }, 60.f));
	EXPECT_TRUE(smelter->HasPower());
	EXPECT_TRUE(world.StepUntil([&] { return burner->HasFuel() && burner->HasSupplementalResource(); }));
}
