#include "Buildables/QPBuildableSpawnStrategy_Spline.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Components/SplineComponent.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Items/QPPowerShardDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(SpawnStrategy, AppliesItsSettingsToAMachine)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Smelter.json"), R"({ "Build_Fast": { "parent": "Build_SmallSmelter", "mCanChangePotential": true } })");
	FTestWorld world({.Map = TEXT("FlatGround")});
	UQPBuildableSpawnStrategy_Manufacturer* const strategy = NewObject<UQPBuildableSpawnStrategy_Manufacturer>();
	strategy->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallSmelter"));
	strategy->mPotentialPowerShardClass = LoadSample<UQPPowerShardDescriptor>(TEXT("Items/Desc_SpeedChip"));
	strategy->mPotentialOverride = 1.8f;
	strategy->mPauseProduction = true;

	AQPBuildable* const smelter = UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
		LoadClass<AQPBuildable>(nullptr, TEXT("/Test/Build_Fast.Build_Fast_C")), FTransform::Identity, world, strategy);
	ASSERT_TRUE(strategy->IsCompatibleWith(smelter));

	const AQPBuildableFactory* const factory = Cast<AQPBuildableFactory>(smelter);
	EXPECT_EQ(smelter->GetBuiltWithRecipe(), strategy->mBuiltWithRecipe);
	EXPECT_EQ(factory->GetCurrentMaxPotential(), 2) << "two shards";
	EXPECT_EQ(factory->GetPendingPotential(), 1.8f);
	EXPECT_TRUE(factory->IsProductionPaused());
}

TEST(SpawnStrategy, SetsTheRecipeBeforeItNotifiesScripts)
{
	TSubclassOf<UQPRecipe> known;
	UClass* const type = FContentClassBuilder(TEXT("/Test/Strategy"), UQPBuildableSpawnStrategy_Manufacturer::StaticClass())
							 .Override(TEXT("K2_PostSpawnBuildable"), [&known](UQPBuildableSpawnStrategy*, AQPBuildable* smelter)
								 { known = CastChecked<AQPBuildableManufacturer>(smelter)->GetCurrentRecipe(); })
							 .Load();
	FTestWorld world({.Map = TEXT("FlatGround")});
	UQPBuildableSpawnStrategy_Manufacturer* const strategy =
		NewObject<UQPBuildableSpawnStrategy_Manufacturer>(GetTransientPackage(), type);
	strategy->mRecipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
	UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
		LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallSmelter")), FTransform::Identity, world, strategy);
	EXPECT_EQ(known, strategy->mRecipe);
}

TEST(SpawnStrategy, LaysABeltBetweenTwoPlaces)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	UQPBuildableSpawnStrategy_Spline* const strategy = NewObject<UQPBuildableSpawnStrategy_Spline>();
	strategy->mLocalEndTransform = FTransform(FRotator(0, -90, 0), FVector(1500, 1500, 0));
	AQPBuildable* const belt = UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
		LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt")), FTransform::Identity, world, strategy);
	ASSERT_TRUE(strategy->IsCompatibleWith(belt));
	const USplineComponent* const spline = Cast<IQPSplineBuildableInterface>(belt)->GetSplineComponent();
	const float length = spline->GetSplineLength();
	EXPECT_LT(length, 2 * 1500);
	EXPECT_TRUE(
		spline->GetLocationAtDistanceAlongSpline(length, ESplineCoordinateSpace::World).Equals(FVector(1500, 1500, 0), 1));
	EXPECT_TRUE(
		spline->GetDirectionAtDistanceAlongSpline(length, ESplineCoordinateSpace::World).Equals(FVector::RightVector, 0.01));
}
