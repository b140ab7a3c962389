#include "ContentBench.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Items/QPItemCategory.h"
#include "Items/QPQuickSwitchGroup.h"
#include "ItemsGame.h"
#include "Recipes/QPRecipeManager.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	using FAsk = UQPBlueprintFunctionLibrary;

	constexpr const char* Content = R"({
		"Cat_Parts": { "parent": "QPItemCategory", "mDisplayName": "Parts" },
		"Cat_Walls": { "parent": "QPCategory", "mDisplayName": "walls" },
		"Cat_Floors": { "parent": "QPCategory", "mDisplayName": "Floors" },
		"Cat_Paint": { "parent": "QPCategory", "mDisplayName": "Paint" },
		"Variants": { "parent": "QPQuickSwitchGroup" },
		"Build_Press": { "parent": "QPBuildable" },
		"Build_Wall": { "parent": "QPBuildable" },
		"Build_BrickWall": { "parent": "QPBuildable" },

		"Desc_Ore": { "parent": "QPResourceDescriptor", "mDisplayName": "ore", "mMenuPriority": 5, "mCategory": "Cat_Parts" },
		"Desc_Steam": { "parent": "QPItemDescriptor", "mDisplayName": "Steam", "mForm": "RF_HEAT", "mCategory": "Cat_Parts" },
		"Desc_Waste": { "parent": "QPItemDescriptor", "mDisplayName": "Waste" },
		"Desc_Rod": { "parent": "QPItemDescriptorNuclearFuel", "mDisplayName": "Rod", "mMenuPriority": 5, "mCategory": "Cat_Parts",
			"mSpentFuelClass": "Desc_Waste", "mSubCategories": ["Cat_Walls"], "mQuickSwitchGroup": "Variants" },
		"Desc_Bolt": { "parent": "QPItemDescriptor", "mDisplayName": "Bolt", "mMenuPriority": 1, "mCategory": "Cat_Parts",
			"mSubCategories": ["Cat_Floors", "Cat_Walls"], "mQuickSwitchGroup": "Variants" },
		"Desc_Wall": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Wall", "mCategory": "Cat_Walls", "mSubCategories": ["Cat_Walls"] },
		"Desc_BrickWall": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_BrickWall", "mCategory": "Cat_Walls", "mSubCategories": ["Cat_Walls"] },
		"Brick": { "parent": "QPFactoryCustomizationDescriptor_Material", "ID": 7, "mCategory": "Cat_Parts", "mMenuPriority": 0,
			"mSubCategories": ["Cat_Paint"], "mBuildableMap": { "Build_Wall": "Recipe_BrickWall" } },

		"Recipe_Rod": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"],
			"mIngredients": [{ "ItemClass": "Desc_Ore", "Amount": 2 }, { "ItemClass": "Desc_Steam", "Amount": 1 }], "mProduct": [{ "ItemClass": "Desc_Rod", "Amount": 1 }] },
		"Recipe_Bolt": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mProduct": [{ "ItemClass": "Desc_Bolt", "Amount": 1 }] },
		"Recipe_Ore": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mProduct": [{ "ItemClass": "Desc_Ore", "Amount": 1 }] },
		"Recipe_Brick": { "parent": "QPCustomizationRecipe", "mProducedIn": ["Build_Press"], "mCustomizationDesc": "Brick" },
		"Recipe_Wall": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mProduct": [{ "ItemClass": "Desc_Wall", "Amount": 1 }] },
		"Recipe_BrickWall": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"], "mMaterialCustomizationRecipe": "Recipe_Brick",
			"mProduct": [{ "ItemClass": "Desc_BrickWall", "Amount": 1 }] }
	})";

	/** A world where everything above is available, in the order in which it was unlocked. */
	class Menus : public testing::Test
	{
	protected:
		Menus()
		{
			Folder.Write(TEXT("Menus.json"), Content);
			AQPRecipeManager::Get(Here)->ResetAllRecipes();
			for (const TCHAR* const name : {TEXT("Recipe_Rod"), TEXT("Recipe_Brick"), TEXT("Recipe_Bolt"), TEXT("Recipe_Ore"),
					 TEXT("Recipe_Wall"), TEXT("Recipe_BrickWall")})
			{
				AQPRecipeManager::Get(Here)->AddAvailableRecipe(Load(name));
			}
		}

		static UClass* Load(const TCHAR* name)
		{
			return LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/MenusTest/%s.%s_C"), name, name));
		}
		template <typename T>
		static FString Names(const TArray<TSubclassOf<T>>& classes)
		{
			return FString::JoinBy(classes, TEXT(" "),
				[](const TSubclassOf<T>& type)
				{
					FString kind, name = type->GetName().Replace(TEXT("_C"), TEXT(""));
					return name.Split(TEXT("_"), &kind, &name) ? name : type->GetName().Replace(TEXT("_C"), TEXT(""));
				});
		}

		const FContentFolder Folder{TEXT("/MenusTest/")};
		FTestWorld World{{.GameMode = AItemsGameMode::StaticClass()}};
		UWorld* const Here = World;
	};
}

TEST_F(Menus, ListRecipesByPriorityAndPaintLast)
{
	TArray<TSubclassOf<UQPRecipe>> recipes;
	FAsk::GetAvailableRecipesInCategory(Here, Load(TEXT("Cat_Parts")), recipes);
	EXPECT_EQ(Names(recipes), TEXT("Bolt Rod Ore Brick"));
	recipes.Reset();
	FAsk::GetAvailableRecipesInSubCategory(Here, Load(TEXT("Cat_Parts")), Load(TEXT("Cat_Walls")), recipes);
	EXPECT_EQ(Names(recipes), TEXT("Bolt Rod"));
	EXPECT_EQ(Names(FAsk::GetAvailableSubCategoriesForCategory(Here, Load(TEXT("Cat_Parts")), UQPCategory::StaticClass())),
		TEXT("Floors Paint Walls"));
	EXPECT_EQ(
		Names(FAsk::GetAllCategoriesFromRecipes(
			{Load(TEXT("Recipe_Wall")), Load(TEXT("Recipe_Bolt")), Load(TEXT("Recipe_Brick"))}, UQPCategory::StaticClass())),
		TEXT("Walls Parts"));

	TArray<TSubclassOf<UQPRecipe>> variants;
	FAsk::GetMatchingQuickSwitchGroupRecipes(
		Load(TEXT("Recipe_Bolt")), {Load(TEXT("Recipe_Ore")), Load(TEXT("Recipe_Rod")), Load(TEXT("Recipe_Bolt"))}, variants);
	EXPECT_EQ(Names(variants), TEXT("Rod Bolt"));
}

TEST_F(Menus, ListItemsByNameIncludingSpentFuel)
{
	TArray<TSubclassOf<UQPItemDescriptor>> items;
	FAsk::GetAllDescriptorsSorted(Here, items);
	EXPECT_EQ(Names(items), TEXT("Bolt Ore Rod Waste"));
	EXPECT_EQ(Names(FAsk::GetAllItemsInCategory(Here, Load(TEXT("Cat_Parts")))), TEXT("Bolt Ore Rod"));
	EXPECT_EQ(Names(FAsk::GetAllItemsInCategory(Here, nullptr)), TEXT("Waste"));
}

TEST_F(Menus, FindMaterialsForBuildingsAndCategories)
{
	UClass* const walls = Load(TEXT("Cat_Walls"));
	TArray<TSubclassOf<UQPCustomizationRecipe>> materials;
	FAsk::GetValidMaterialRecipesSubCategory(Here, walls, walls, materials);
	EXPECT_EQ(Names(materials), TEXT("Brick"));
	EXPECT_EQ(FAsk::GetMaterialDescriptorForBuildableClass(Here, Load(TEXT("Build_BrickWall"))).Get(), Load(TEXT("Brick")));
	EXPECT_FALSE(FAsk::GetMaterialDescriptorForBuildableClass(Here, Load(TEXT("Build_Wall"))));
	EXPECT_EQ(FAsk::GetIDForCustomizationDesc(Load(TEXT("Brick"))), 7);
	EXPECT_EQ(FAsk::GetIDForCustomizationDesc(Load(TEXT("Recipe_Brick"))), -1);
}

TEST_F(Menus, WriteColorsAsText)
{
	EXPECT_EQ(FAsk::HexToLinearColor(TEXT("FF000080")), FLinearColor(1.f, 0.f, 0.f, 128 / 255.f));
	EXPECT_EQ(FAsk::LinearColorToHex(FLinearColor::White), TEXT("FFFFFFFF"));
}
