#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Environment/QPEventSubsystem.h"
#include "FatalError.h"
#include "Framework/QPGameState.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPItemCategory.h"
#include "ItemsGame.h"
#include "Machines/QPBuildableManufacturer.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPSchematicManager.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPRecipeRCO.h"
#include "Resources/QPResourceDescriptor.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

using FRecipes = TArray<TSubclassOf<UQPRecipe>>;

namespace
{
	constexpr const char* Content = R"({
		"Desc_Ore": { "parent": "QPResourceDescriptor", "mDisplayName": "ore", "mCategory": "Cat_Raw" },
		"Desc_Plate": { "parent": "QPItemDescriptor", "mDisplayName": "Plate" },
		"Desc_House": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_House" },
		"Build_House": { "parent": "QPBuildable", "mDisplayName": "House" },
		"Build_Press": { "parent": "QPBuildableManufacturer" },
		"Build_LargePress": { "parent": "Build_Press" },
		"Cat_Raw": { "parent": "QPItemCategory" },
		"Cat_Parts": { "parent": "QPItemCategory" },

		"Recipe_Plate": {
			"parent": "QPRecipe", "mProducedIn": ["Build_Press"],
			"mIngredients": [{ "ItemClass": "Desc_Ore", "Amount": 2 }], "mProduct": [{ "ItemClass": "Desc_Plate", "Amount": 1 }],
			"mOverriddenCategory": "Cat_Parts", "mManufactoringDuration": 4, "mManualManufacturingMultiplier": 0.5
		},
		"Recipe_Ore": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mProduct": [{ "ItemClass": "Desc_Ore", "Amount": 1 }] },
		"Recipe_House": {
			"parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mMaterialCustomizationRecipe": "Recipe_Paint",
			"mIngredients": [{ "ItemClass": "Desc_Plate", "Amount": 5 }], "mProduct": [{ "ItemClass": "Desc_House", "Amount": 1 }]
		},
		"Recipe_Paint": { "parent": "QPCustomizationRecipe", "mIngredients": [{ "ItemClass": "Desc_Plate", "Amount": 1 }] },
		"Recipe_Gift": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mRelevantEvents": ["EV_Christmas"],
			"mDisplayNameOverride": true, "mDisplayName": "gift", "mProduct": [{ "ItemClass": "Desc_Plate", "Amount": 1 }] },
		"Recipe_Dream": { "parent": "QPRecipe" },

		"Unlock_Recipe": { "parent": "QPUnlockRecipe" },
		"Schematic_Start": { "parent": "QPSchematic",
			"mUnlocks": [{ "class": "Unlock_Recipe", "mRecipes": ["Recipe_Plate", "Recipe_House"] },
				{ "class": "Unlock_Recipe", "mRecipes": ["Recipe_Plate", "Recipe_Ore"] }] }
	})";

	class Recipes : public testing::Test
	{
	protected:
		Recipes() { Folder.Write(TEXT("Recipes.json"), Content); }

		/** Loads a class of the test content by its short name. */
		static UClass* Load(const TCHAR* name)
		{
			UClass* const type = LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/ItemsTests/%s.%s_C"), name, name));
			EXPECT_TRUE(type) << FString(name);
			return type;
		}
		static FString GetNames(const FRecipes& recipes)
		{
			return FString::JoinBy(recipes, TEXT(" "),
				[](const TSubclassOf<UQPRecipe>& recipe)
				{ return GetNameSafe(recipe).Replace(TEXT("Recipe_"), TEXT("")).Replace(TEXT("_C"), TEXT("")); });
		}

		const FContentFolder Folder{TEXT("/ItemsTests/")};
	};
}

TEST_F(Recipes, GiveDurationCategoryAndIngredients)
{
	const TSubclassOf<UQPRecipe> plate = Load(TEXT("Recipe_Plate")), house = Load(TEXT("Recipe_House"));
	const TSubclassOf<UQPItemDescriptor> plateItem = Load(TEXT("Desc_Plate"));

	EXPECT_EQ(UQPRecipe::GetManualManufacturingDuration(plate), 2);
	EXPECT_EQ(UQPRecipe::GetDescriptorForRecipe(plate), plateItem);
	EXPECT_EQ(UQPRecipe::GetCategory(plate), Load(TEXT("Cat_Parts")));
	EXPECT_EQ(UQPRecipe::GetCategory(Load(TEXT("Recipe_Ore"))), Load(TEXT("Cat_Raw")));

	// The ingredients of the material come last, and are not merged with the others.
	const TArray<FItemAmount> cost = UQPRecipe::GetIngredients(house);
	ASSERT_EQ(cost.Num(), 2);
	EXPECT_EQ(cost[0].Amount, 5);
	EXPECT_EQ(cost[1].Amount, 1);

	FRecipes sorted = {house, plate, Load(TEXT("Recipe_Gift")), Load(TEXT("Recipe_Ore")), Load(TEXT("Recipe_Dream"))};
	UQPRecipe::SortByName(sorted);
	EXPECT_EQ(GetNames(sorted), TEXT("Gift House Dream Ore Plate"));
	sorted.Add(nullptr);
	EXPECT_FATAL(UQPRecipe::SortByName(sorted), "A");
	EXPECT_EQ(UQPRecipe::GetRecipeName(nullptr).ToString(), TEXT("N/A"));
}

TEST_F(Recipes, ProducersAreKnownWithoutLoadingThem)
{
	const TSubclassOf<UQPRecipe> plate = Load(TEXT("Recipe_Plate"));
	EXPECT_TRUE(UQPRecipe::HasAnyProducers(plate));
	EXPECT_TRUE(UQPRecipe::GetProducedIn(plate).IsEmpty());
	EXPECT_FALSE(UQPRecipe::IsProducedIn(plate, AQPBuildableManufacturer::StaticClass()));

	UClass* const largePress = Load(TEXT("Build_LargePress"));
	EXPECT_TRUE(UQPRecipe::IsProducedIn(plate, largePress));
	EXPECT_FALSE(UQPRecipe::IsProducedIn(plate, AQPBuildableManufacturer::StaticClass()));
}

TEST_F(Recipes, UnlockingARecipeMakesItsBuildingAvailable)
{
	const FTestWorld world({.GameMode = AItemsGameMode::StaticClass()});
	AQPRecipeManager* const manager = AQPRecipeManager::Get(world);
	// The list also contains the recipes of the sample game.
	EXPECT_TRUE(GetNames(manager->GetAllRecipes()).EndsWith(TEXT(" Plate House Ore"))) << GetNames(manager->GetAllRecipes());

	FRecipes available;
	manager->GetAllAvailableRecipes(available);
	const FString fromTheStart = GetNames(available);
	for (const TCHAR* recipe :
		{TEXT("Recipe_Dream"), TEXT("Recipe_Gift"), TEXT("Recipe_House"), TEXT("Recipe_House"), TEXT("Recipe_Ore")})
	{
		manager->AddAvailableRecipe(Load(recipe));
	}
	available.Empty();
	manager->GetAllAvailableRecipes(available);
	EXPECT_EQ(GetNames(available), fromTheStart + TEXT(" House Paint Ore"));
	EXPECT_TRUE(manager->IsCustomizationRecipeAvailable(Load(TEXT("Recipe_Paint"))));
	EXPECT_TRUE(manager->IsBuildingAvailable(Load(TEXT("Build_House"))));
	EXPECT_EQ(manager->FindBuildingDescriptorByClass(Load(TEXT("Build_House"))), Load(TEXT("Desc_House")));

	FRecipes made;
	manager->GetAvailableRecipesForProducer(Load(TEXT("Build_LargePress")), made);
	EXPECT_EQ(GetNames(made), TEXT("House Ore"));
	EXPECT_EQ(GetNames(manager->FindRecipesByIngredient(Load(TEXT("Desc_Plate")), true, false)), TEXT("House Paint"));
	EXPECT_EQ(GetNames(manager->FindRecipesByProduct(Load(TEXT("Desc_Plate")), false, true)), TEXT("Plate"));
	EXPECT_FATAL(manager->AddAvailableRecipe(nullptr), "recipe != nullptr");
}

TEST_F(Recipes, AreDroppedFromSavesIfNoLongerAvailable)
{
	const FTestWorld world({.GameMode = AItemsGameMode::StaticClass()});
	AQPRecipeManager* const manager = AQPRecipeManager::Get(world);
	const auto* const member = CastField<FArrayProperty>(manager->GetClass()->FindPropertyByName(TEXT("mAvailableRecipes")));
	*member->ContainerPtrToValuePtr<FRecipes>(manager) = {
		nullptr, Load(TEXT("Recipe_Gift")), Load(TEXT("Recipe_House")), nullptr, Load(TEXT("Recipe_Ore"))};

	const FLogCapture log;
	IQPSaveInterface::Execute_PostLoadGame(manager, 46, 0);
	FRecipes available;
	manager->GetAllAvailableRecipes(available);
	EXPECT_EQ(GetNames(available), TEXT("Ore House"));
	EXPECT_TRUE(manager->IsBuildingAvailable(Load(TEXT("Build_House"))));
	EXPECT_TRUE(log.Contains(TEXT("found 2 nullpointers")));
	EXPECT_TRUE(log.Contains(TEXT("'Recipe_Gift_C' can not be added to available recipes anymore.")));
}

TEST_F(Recipes, LongListsAreReplicatedInParts)
{
	FNetBench bench({.GameMode = AItemsGameMode::StaticClass()});
	AQPRecipeManager* const manager = AQPRecipeManager::Get(bench.Server);
	const UClass* const plate = Load(TEXT("Recipe_Plate"));
	TArray<FString> packages;
	for (int32 i = 0; i < 1300; ++i)
	{
		packages.Add(FString::Printf(TEXT("/ItemsTests/Many/Recipe_%i"), i));
		manager->AddAvailableRecipe(FContentClassBuilder(*packages.Last(), plate).Load());
	}

	FNetMachine& client = bench.AddClient();
	const auto isEqual = [&]
	{
		const AQPRecipeManager* const copy = AQPRecipeManager::Get(client);
		FRecipes sent, received;
		manager->GetAllAvailableRecipes(sent);
		if (copy)
		{
			copy->GetAllAvailableRecipes(received);
		}
		return received == sent && copy->GetAllRecipes() == manager->GetAllRecipes();
	};
	EXPECT_TRUE(bench.StepUntil(isEqual));
	// An invalid request gets no answer, and the game goes on.
	for (const int32 index : {-1, 1301, TNumericLimits<int32>::Min()})
	{
		CastChecked<AQPPlayerController>(client.GetController())
			->GetRemoteCallObjectOfClass<UQPRecipeRCO>()
			->Server_RequestAvailableRecipeUpdate(index);
	}
	bench.Step(4);
	EXPECT_TRUE(isEqual());
	// Recipes that are unlocked later arrive, too.
	manager->AddAvailableRecipe(Load(TEXT("Recipe_House")));
	EXPECT_TRUE(bench.StepUntil(isEqual));
	EXPECT_TRUE(AQPRecipeManager::Get(client)->IsBuildingAvailable(Load(TEXT("Build_House"))));

	for (const FString& package : packages)
	{
		UnloadContent(*package);
	}
}
