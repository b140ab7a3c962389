#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/BoxComponent.h"
#include "EngineUtils.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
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

TEST(SavedBlueprints, KeepTheirCategoriesAndOrder)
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
		// From here on, only the order changes.
		world.Step(0.02f, 1);
		sheds->SetBlueprintDescriptors({stored[1], stored[2], stored[0]});
		blueprints.GetSubCategoryForUndefined()->SetBlueprintDescriptors({stored[3]});
		blueprints.SetBlueprintCategories({halls, blueprints.GetCategoryForUndefined()});
		menu = DescribeMenu(world);
		EXPECT_TRUE(menu.StartsWith(TEXT("Halls/Sheds: First Second Third; ")));
		// Saves in the same frame in which the menu has changed.
		world.Save(TEXT("Menu"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Menu"));
	EXPECT_EQ(DescribeMenu(world), menu);
	TArray<UQPBlueprintCategory*> categories;
	AQPBlueprintSubsystem::Get(world)->GetAllBlueprintCategories(categories);
	EXPECT_EQ(categories[0]->GetIconIdFromInstance(), 1);
	world.Step(0.02f, 10);
	world.Save(TEXT("MenuAgain"));
	for (const FString& difference : FSavedGame(TEXT("MenuAgain")).FindDifferences(FSavedGame(TEXT("Menu"))))
	{
		ADD_FAILURE() << testing::PrintToString(difference);
	}
}

/** A blueprint that was saved before its build effect had ended can still be dismantled as a whole. */
TEST(SavedBlueprints, PlacedBuildingsCanStillBeDismantledTogether)
{
	const TSubclassOf<AQPBuildable> floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	const TSubclassOf<AQPBuildable> container = LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallContainer"));
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		AQPBuildableBlueprintDesigner* const room =
			world->SpawnActor<AQPBuildableBlueprintDesigner>(FVector(50000, 0, 0), FRotator::ZeroRotator);
		TArray<AQPBuildable*> drawn;
		for (const TSubclassOf<AQPBuildable>& type : {floor, floor, container})
		{
			const FTransform place(FVector(50000 + 800 * drawn.Num(), 0, 150));
			drawn.Add(world->SpawnActorDeferred<AQPBuildable>(type, place));
			drawn.Last()->SetInsideBlueprintDesigner(room);
			drawn.Last()->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")));
			drawn.Last()->FinishSpawning(place);
		}
		FBlueprintRecord record;
		record.BlueprintName = TEXT("Placed");
		UQPBlueprintDescriptor* const descriptor = blueprints.StoreBlueprintDescriptor(
			record, blueprints.WriteBlueprintToArchive(record, FTransform(FVector(50000, 0, 100)), drawn, FIntVector(4, 4, 4)));
		for (AQPBuildable* const original : drawn)
		{
			original->Destroy();
		}
		room->Destroy();
		const FTransform place(FRotator(0, 90, 0), FVector(3000, 0, 0));
		AQPBlueprintProxy* const proxy = world->SpawnActorDeferred<AQPBlueprintProxy>(AQPBlueprintProxy::StaticClass(), place);
		proxy->Setup(FText::FromString(TEXT("Placed")), FBox(FVector(-400, -400, 0), FVector(2000, 400, 500)));
		TArray<AQPBuildable*> copies;
		ASSERT_TRUE(blueprints.LoadStoredBlueprint(descriptor, place, copies, false, nullptr, nullptr, {}, proxy));
		proxy->FinishSpawning(place);
		world.Save(TEXT("Placed"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Placed"));
	world.Save(TEXT("PlacedAgain"));
	for (const FString& difference : FSavedGame(TEXT("PlacedAgain")).FindDifferences(FSavedGame(TEXT("Placed"))))
	{
		ADD_FAILURE() << testing::PrintToString(difference);
	}
	world.Step(0.02f, 10);
	AQPBlueprintProxy* const proxy = *TActorIterator<AQPBlueprintProxy>(world);
	ASSERT_TRUE(proxy);
	EXPECT_EQ(proxy->GetBlueprintDescriptor(), AQPBlueprintSubsystem::Get(world)->GetBlueprintDescriptorByName(TEXT("Placed")));
	EXPECT_EQ(proxy->GetBoundingBox()->GetScaledBoxExtent(), FVector(1200, 400, 250));
	ASSERT_EQ(proxy->GetBuildables().Num(), 1);
	EXPECT_TRUE(proxy->GetBuildables()[0]->IsA(container) && !proxy->GetBuildables()[0]->IsHidden());
	ASSERT_EQ(proxy->GetLightweightClassAndIndices().Num(), 1);
	EXPECT_EQ(proxy->GetLightweightClassAndIndices()[0].Indices.Num(), 2) << "the floors go with it";
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(world);
	ASSERT_EQ(records->GetRecords(floor).Num(), 2);
	for (int32 index = 0; index < 2; ++index)
	{
		const FRuntimeBuildableInstanceData& record = records->GetRecords(floor)[index];
		EXPECT_TRUE(record.BlueprintProxy == proxy && !record.Handles[0]->IsHidden());
		records->RemoveByInstanceIndex(floor, index);
	}
	EXPECT_TRUE(IsValid(proxy));
	IQPDismantleInterface::Execute_Dismantle(proxy->GetBuildables()[0]);
	world.Step();
	world.Save(TEXT("TakenDown"));
	for (const auto& [path, object] : FSavedGame(TEXT("TakenDown")).Objects)
	{
		EXPECT_FALSE(object.Class.Contains(TEXT("BlueprintProxy"))) << "a frame around nothing";
	}
	world.Step(0.1f, 50);
	EXPECT_FALSE(TActorIterator<AQPBlueprintProxy>(world)) << "it goes with the last of them";
}
