#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "EngineUtils.h"
#include "Mangle.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

// Buildings without actors

static FFactoryCustomizationData MakeLook(double x)
{
	FFactoryCustomizationData look;
	look.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Own"));
	look.OverrideColorData = {FLinearColor(float(x) / 8000, 0.5f, 0), FLinearColor::Blue};
	look.OverrideColorData.PaintFinish = LoadSample<UQPFactoryCustomizationDescriptor_PaintFinish>(TEXT("Building/Finish_Matt"));
	look.PatternDesc = LoadSample<UQPFactoryCustomizationDescriptor_Pattern>(TEXT("Building/Pattern_Stripes"));
	look.PatternRotation = 3;
	return look;
}

static int32 Build(UWorld* world, const TCHAR* buildableClass, const FVector& location)
{
	FRuntimeBuildableInstanceData record;
	record.Transform = FTransform(FRotator(0, 90, 0), location);
	record.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	record.CustomizationData = MakeLook(location.X);
	return AQPLightweightBuildableSubsystem::Get(world)->AddFromBuildableInstanceData(
		LoadClass<AQPBuildable>(nullptr, buildableClass), record);
}

TEST(SavedLightweightBuildables, SkipRemovedInstancesAndUnknownClasses)
{
	constexpr const TCHAR* floor = TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C");
	{
		const FContentFolder content(TEXT("/Old/"));
		content.Write(TEXT("Tiles.json"), R"({ "Build_Tile": { "parent": "Build_HallFloor" } })");
		FSavedWorld world(TEXT("FlatGround"));
		Build(world, TEXT("/Old/Build_Tile.Build_Tile_C"), FVector(0, 5000, 0));
		for (int32 index = 0; index < 8; ++index)
		{
			Build(world, floor, FVector(800 * index, 0, 0));
		}
		for (const int32 index : {0, 3})
		{
			AQPLightweightBuildableSubsystem::Get(world)->RemoveByInstanceIndex(LoadClass<AQPBuildable>(nullptr, floor), index);
		}
		world.Save(TEXT("Floors"));
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Floors"));
		AQPLightweightBuildableSubsystem& loaded = *AQPLightweightBuildableSubsystem::Get(world);
		EXPECT_EQ(loaded.GetBuildableClasses().Num(), 1);
		const auto floors = loaded.GetRecords(LoadClass<AQPBuildable>(nullptr, floor));
		ASSERT_EQ(floors.Num(), 6);
		EXPECT_EQ(floors[3].Transform.GetLocation().X, 800 * 5);
		ASSERT_TRUE(floors[3].IsValid());
		EXPECT_EQ(floors[3].Handles[0]->GetCustomData()[0], 0.5f) << "it is painted again";
		EXPECT_TRUE(floors[3].CustomizationData == MakeLook(800 * 5));
		EXPECT_EQ(floors[3].BuiltWithRecipe, LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
		EXPECT_FALSE(floors[3].Handles[0]->IsHidden());
		world.Save(TEXT("Again"));
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Again"));
		world.Save(TEXT("Third"));
	}
	for (const FString& difference : FSavedGame(TEXT("Again")).FindDifferences(FSavedGame(TEXT("Third"))))
	{
		ADD_FAILURE() << difference;
	}
}

TEST(SavedLightweightBuildables, BecomeActorsIfTheirClassHasLostItsInstances)
{
	constexpr const TCHAR* tile = TEXT("/Own/Build_Tile.Build_Tile_C");
	{
		const FContentFolder content(TEXT("/Own/"));
		content.Write(TEXT("Tiles.json"),
			R"({ "Build_Tile": { "parent": "Build_HallFloor" }, "Build_Base": { "parent": "Build_HallFloor" } })");
		FSavedWorld world(TEXT("FlatGround"));
		Build(world, tile, FVector(0, 5000, 0));
		Build(world, TEXT("/Own/Build_Base.Build_Base_C"), FVector(0, 9000, 0));
		world.Save(TEXT("Tiles"));
	}
	const FContentFolder content(TEXT("/Own/"));
	// No actor can be created of a class that has become abstract.
	content.Write(TEXT("Tiles.json"), R"({
		"Build_Base": { "parent": "Build_HallFloor", "abstract": true, "mInstanceDataCDO": { "Instances": [] } },
		"Build_Tile": { "parent": "Build_Base" } })");
	const FLogCapture log;
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Tiles"));
	EXPECT_TRUE(log.Contains(TEXT("are unknown, and missing now"))) << "the loaded save has to be kept";
	EXPECT_TRUE(TActorIterator<AQPBuildable>(world, LoadClass<AQPBuildable>(nullptr, tile)));
}

TEST(SavedLightweightBuildables, AreLoadedUpToADamagedPlace)
{
	constexpr const TCHAR* floor = TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C");
	FTestWorld world;
	for (int32 index = 0; index < 5; ++index)
	{
		Build(world, floor, FVector(800 * index, 0, 0));
	}
	TArray<uint8> bytes = SaveObject(AQPLightweightBuildableSubsystem::Get(world));
	bytes.Pop();
	FSaveReader reader(bytes);
	AQPLightweightBuildableSubsystem* const loaded = world.SpawnDeferred<AQPLightweightBuildableSubsystem>();
	loaded->Serialize(reader);
	EXPECT_EQ(4, loaded->GetRecords(LoadClass<AQPBuildable>(nullptr, floor)).Num());
	loaded->FinishSpawning(FTransform::Identity);
}

TEST(SavedLightweightBuildables, SurviveDamage)
{
	FTestWorld world;
	Build(world, TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"), FVector::ZeroVector);
	Build(world, TEXT("/Game/Building/Build_HallWall.Build_HallWall_C"), FVector(800, 0, 0));
	ReadMangled(SaveObject(AQPLightweightBuildableSubsystem::Get(world)),
		[&world](const TArray<uint8>& bytes)
		{
			AQPLightweightBuildableSubsystem* const loaded = world.SpawnDeferred<AQPLightweightBuildableSubsystem>();
			FSaveReader reader(bytes);
			loaded->Serialize(reader);
			loaded->FinishSpawning(FTransform::Identity);
			loaded->Destroy();
		});
}
