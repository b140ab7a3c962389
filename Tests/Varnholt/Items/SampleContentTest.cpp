#include "SampleContent.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Buildables/QPBuildable.h"
#include "Core/TestHooks.h"
#include "Engine/Blueprint.h"
#include "Engine/StaticMesh.h"
#include "Items/QPItemDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceSettings.h"
#include "TestWorld.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

/** Loads all classes in content files that derive from T. */
template <typename T>
static TArray<TSubclassOf<T>> LoadAll()
{
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsBelow(T::StaticClass()->GetClassPathName(), assets);
	EXPECT_FALSE(assets.IsEmpty());
	TArray<TSubclassOf<T>> classes;
	for (const FAssetData& asset : assets)
	{
		classes.Add(CastChecked<UBlueprint>(asset.GetAsset())->GeneratedClass.Get());
	}
	return classes;
}

TEST(SampleContent, LoadsWithoutMistakes)
{
	GetTestEngine(); // sets the class of world settings
	const FLogCapture log;
	IAssetRegistry::GetChecked().ReadFoldersAgain(); // only this reports syntax errors such as a missing comma
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByPath(TEXT("/Game"), assets);
	EXPECT_FALSE(assets.IsEmpty());
	for (const FAssetData& asset : assets)
	{
		EXPECT_TRUE(asset.GetAsset()) << asset.GetFullName();
	}
	for (const FLogLine& line : log.GetLines())
	{
		EXPECT_GT(line.Verbosity, ELogVerbosity::Warning) << line.Text;
	}
}

TEST(SampleContent, SettingsGiveStackSizesAndDefaultMesh)
{
	for (const FResourceDepositPackage& row : UQPResourceSettings::Get()->mResourceDepositTable)
	{
		const TSubclassOf<UQPItemDescriptor> resource = row.ResourceClass.LoadSynchronous();
		EXPECT_TRUE(resource) << row.ResourceClass.ToString();
		EXPECT_GT(UQPItemDescriptor::GetStackSize(resource), 0) << row.ResourceClass.ToString();
	}
	const TSubclassOf<UQPItemDescriptor> concrete = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Concrete"));
	EXPECT_EQ(GetNameSafe(UQPItemDescriptor::GetItemMesh(concrete)), TEXT("Mesh_Sack"));
}

TEST(SampleContent, ItemNamesAreNotHiddenByThoseOfTheirBuilding)
{
	const FTextProperty* const name =
		CastField<FTextProperty>(UQPItemDescriptor::StaticClass()->FindPropertyByName(TEXT("mDisplayName")));
	for (const TSubclassOf<UQPItemDescriptor>& item : LoadAll<UQPItemDescriptor>())
	{
		const FString given = name->GetPropertyValue_InContainer(item.GetDefaultObject()).ToString();
		EXPECT_TRUE(given.IsEmpty() || given == UQPItemDescriptor::GetItemName(item).ToString())
			<< item->GetPathName() << ": mDisplayName has no effect. Set it in the class of the building or vehicle instead";
	}
}

TEST(SampleContent, RecipesCanBeUnlockedAndMade)
{
	const FTestWorld world;
	TSet<TSubclassOf<UQPRecipe>> unlocked;
	for (const TSubclassOf<UQPSchematic>& schematic : LoadAll<UQPSchematic>())
	{
		for (const FItemAmount& item : UQPSchematic::GetCost(schematic))
		{
			EXPECT_GT(item.Amount, 0) << schematic->GetPathName() << ": the amounts of costs have to be positive";
		}
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock);
			unlocked.Append(recipes ? recipes->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>());
		}
	}
	for (const TSubclassOf<UQPRecipe>& recipe : LoadAll<UQPRecipe>())
	{
		TArray<FItemAmount> items = UQPRecipe::GetIngredients(recipe);
		items.Append(UQPRecipe::GetProducts(recipe));
		for (const FItemAmount& item : items)
		{
			EXPECT_GT(item.Amount, 0) << recipe->GetPathName() << ": the amounts of items have to be positive";
		}
		// Recipes without ingredients belong to parts of other buildings.
		EXPECT_TRUE(
			unlocked.Contains(recipe) || UQPRecipe::GetIngredients(recipe).IsEmpty() || recipe->HasAnyClassFlags(CLASS_Abstract))
			<< recipe->GetPathName() << ": no milestone, upgrade or research unlocks this recipe";
		for (const TSubclassOf<UObject>& producer : UQPRecipe::GetProducedIn(recipe))
		{
			if (producer->IsChildOf<AQPBuildableManufacturer>())
			{
				AQPBuildableManufacturer* const machine = world->SpawnActor<AQPBuildableManufacturer>(producer);
				machine->SetRecipe(recipe);
				EXPECT_EQ(machine->GetCurrentRecipe(), recipe)
					<< producer->GetPathName() << " has too few belt or pipe connections for " << recipe->GetPathName();
			}
		}
	}
}

TEST(SampleContent, BuildingsHaveValidDefaults)
{
	FTestWorld world({.Start = false});
	for (const TSubclassOf<AQPBuildable>& type : LoadAll<AQPBuildable>())
	{
		FString mistake;
		const AQPBuildable* const building = world->SpawnActor<AQPBuildable>(type, FVector::ZeroVector, FRotator::ZeroRotator);
		ASSERT_TRUE(building) << type->GetPathName();
		EXPECT_TRUE(building->VerifyDefaults(mistake)) << type->GetPathName() << ": " << mistake;
	}
}
