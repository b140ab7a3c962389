#include "BenchGame.h"
#include "Containers/StringConv.h"
#include "ContentBench.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Items/QPItemCategory.h"
#include "Recipes/QPRecipeManager.h"

// Menus query all their lists when a player opens them. With 1,300 recipes in 40 categories, the lists of all categories should be ready
// within one frame.

namespace
{
	constexpr int32 NumRecipes = 1300;
	constexpr int32 NumCategories = 40;

	class FMenuGame : public FBenchGame
	{
	public:
		static FMenuGame& Get()
		{
			static FMenuGame* const game = new FMenuGame;
			return *game;
		}

		TArray<TSubclassOf<UQPCategory>> Categories;

	private:
		FMenuGame()
		{
			FString json = TEXT("{ ");
			for (int32 index = 0; index < NumCategories; ++index)
			{
				json +=
					FString::Printf(TEXT("\"Cat_%i\": { \"parent\": \"QPItemCategory\", \"mDisplayName\": \"Category %i\" },"),
						index, index * 7 % 40);
			}
			for (int32 index = 0; index < NumRecipes; ++index)
			{
				const int32 category = index % NumCategories;
				json +=
					FString::Printf(TEXT("\"Desc_%i\": { \"parent\": \"QPItemDescriptor\", \"mDisplayName\": \"Item %i\", "
										 "\"mMenuPriority\": %i, \"mCategory\": \"Cat_%i\", \"mSubCategories\": [\"Cat_%i\"] },"),
						index, index * 31 % NumRecipes, index * 17 % 100, category, (category + 1) % NumCategories);
				json +=
					FString::Printf(TEXT("\"Recipe_%i\": { \"parent\": \"QPRecipe\", \"mProducedIn\": [\"Build_CraftingBench\"], "
										 "\"mIngredients\": [{ \"ItemClass\": \"Desc_%i\", \"Amount\": 1 }], "
										 "\"mProduct\": [{ \"ItemClass\": \"Desc_%i\", \"Amount\": 1 }] },"),
						index, index / 2, index);
			}
			Content.Write(TEXT("Menus.json"), TCHAR_TO_UTF8(*(json + TEXT(" }"))));
			const auto load = [](const TCHAR* kind, int32 index)
			{
				const FString name = FString::Printf(TEXT("%s_%i"), kind, index);
				return LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/Menus/%s.%s_C"), *name, *name));
			};
			for (int32 index = 0; index < NumCategories; ++index)
			{
				Categories.Add(load(TEXT("Cat"), index));
			}
			for (int32 index = 0; index < NumRecipes; ++index)
			{
				AQPRecipeManager::Get(Bench.Server.GetWorld())->AddAvailableRecipe(load(TEXT("Recipe"), index));
			}
		}

		const FContentFolder Content{TEXT("/Menus/")};
	};

	void AllLists(benchmark::State& state)
	{
		using FAsk = UQPBlueprintFunctionLibrary;
		FMenuGame& game = FMenuGame::Get();
		UWorld* const world = game.Bench.Server.GetWorld();
		for (auto _ : state)
		{
			TArray<TSubclassOf<UQPItemDescriptor>> items;
			FAsk::GetAllDescriptorsSorted(world, items);
			benchmark::DoNotOptimize(items);
			for (const TSubclassOf<UQPCategory>& category : game.Categories)
			{
				TArray<TSubclassOf<UQPRecipe>> recipes;
				FAsk::GetAvailableRecipesInCategory(world, category, recipes);
				for (const TSubclassOf<UQPCategory>& subCategory :
					FAsk::GetAvailableSubCategoriesForCategory(world, category, UQPCategory::StaticClass()))
				{
					TArray<TSubclassOf<UQPRecipe>> fewer;
					FAsk::GetAvailableRecipesInSubCategory(world, category, subCategory, fewer);
					TArray<TSubclassOf<UQPCustomizationRecipe>> materials;
					FAsk::GetValidMaterialRecipesSubCategory(world, category, subCategory, materials);
				}
				benchmark::DoNotOptimize(FAsk::GetAllItemsInCategory(world, category.Get()));
			}
		}
	}
	BENCHMARK(AllLists)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
