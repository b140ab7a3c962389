#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "SampleContent.h"
#include "SavedGame.h"

#include <gtest/gtest.h>

static FString DescribeMenu(const UWorld* world)
{
	FString text;
	TArray<UQPBlueprintCategory*> categories;
	AQPBlueprintSubsystem::Get(world)->GetAllBlueprintCategories(categories);
	for (const UQPBlueprintCategory* const category : categories)
	{
		for (const UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
		{
			text += category->GetCategoryNameFromInstanceAsString() + TEXT("/") +
					subCategory->GetCategoryNameFromInstanceAsString() + TEXT(":");
			for (const UQPBlueprintDescriptor* const descriptor : subCategory->GetDescriptors())
			{
				text += TEXT(" ") + descriptor->GetBlueprintNameAsString();
			}
			text += TEXT("; ");
		}
	}
	return text;
}

TEST(SavedBlueprints, StandInTheOrderOfThePlayers)
{
	FString menu;
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		AQPBuildable* const container = world->SpawnActor<AQPBuildable>(
			LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallContainer")), FTransform::Identity);
		TArray<UQPBlueprintDescriptor*> stored;
		for (const TCHAR* const name : {TEXT("Third"), TEXT("First"), TEXT("Second"), TEXT("Rest")})
		{
			FBlueprintRecord record;
			record.BlueprintName = name;
			stored.Add(blueprints.StoreBlueprintDescriptor(
				record, blueprints.WriteBlueprintToArchive(record, FTransform::Identity, {container}, FIntVector(4, 4, 4))));
		}
		container->Destroy();
		UQPBlueprintCategory* const halls = blueprints.CreateBlueprintCategory(FText::FromString(TEXT("Halls")), 1, 0);
		UQPBlueprintSubCategory* const sheds = blueprints.CreateBlueprintSubCategory(FText::FromString(TEXT("Sheds")), 0);
		halls->AddSubCategory(sheds);
		sheds->SetBlueprintDescriptors({stored[1], stored[2], stored[0]});
		blueprints.GetSubCategoryForUndefined()->SetBlueprintDescriptors({stored[3]});
		blueprints.SetBlueprintCategories({halls, blueprints.GetCategoryForUndefined()});
		menu = DescribeMenu(world);
		EXPECT_TRUE(menu.StartsWith(TEXT("Halls/Sheds: First Second Third; ")));
		// In the same frame.
		world.Save(TEXT("Menu"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Menu"));
	EXPECT_EQ(DescribeMenu(world), menu);
	world.Step(0.02f, 10);
	world.Save(TEXT("MenuAgain"));
	for (const FString& difference : FSavedGame(TEXT("MenuAgain")).FindDifferences(FSavedGame(TEXT("Menu"))))
	{
		ADD_FAILURE() << testing::PrintToString(difference);
	}
}
