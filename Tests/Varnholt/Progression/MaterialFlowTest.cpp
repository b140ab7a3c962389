#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Progression/QPMaterialFlowAnalysisFunctionLibrary.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

using FLibrary = UQPMaterialFlowAnalysisFunctionLibrary;

namespace
{
	/** A relic cannot be produced, and yeast needs yeast. */
	constexpr const char* Content = R"({
		"Ore": { "parent": "QPResourceDescriptor", "mDisplayName": "Ore" },
		"Water": { "parent": "QPResourceDescriptor", "mDisplayName": "Water", "mForm": "RF_LIQUID" },
		"Ingot": { "parent": "QPItemDescriptor", "mDisplayName": "Ingot" },
		"Plate": { "parent": "QPItemDescriptor", "mDisplayName": "Reinforced Plate" },
		"Wire": { "parent": "QPItemDescriptor", "mDisplayName": "Wire" },
		"Coil": { "parent": "QPItemDescriptor", "mDisplayName": "Coil" },
		"Frame": { "parent": "QPItemDescriptor", "mDisplayName": "Frame" },
		"Relic": { "parent": "QPItemDescriptor", "mDisplayName": "Relic" },
		"Yeast": { "parent": "QPItemDescriptor", "mDisplayName": "Yeast" },
		"Spark": { "parent": "QPItemDescriptor", "mDisplayName": "Spark" },
		"Machine": { "parent": "QPBuildableManufacturer" },
		"Recipe": { "parent": "QPRecipe", "mProducedIn": ["Machine"] },

		"Recipe_Ingot": { "parent": "Recipe", "mManufactoringDuration": 2, "mProduct": [{ "ItemClass": "Ingot", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Ore", "Amount": 1 }, { "ItemClass": "Water", "Amount": 1000 }] },
		"Recipe_Plate": { "parent": "Recipe", "mManufactoringDuration": 6, "mProduct": [{ "ItemClass": "Plate", "Amount": 2 }],
			"mIngredients": [{ "ItemClass": "Ingot", "Amount": 3 }] },
		"Recipe_Wire": { "parent": "Recipe", "mManufactoringDuration": 3, "mProduct": [{ "ItemClass": "Wire", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Ingot", "Amount": 1 }] },
		"Recipe_Frame": { "parent": "Recipe", "mManufactoringDuration": 3, "mProduct": [{ "ItemClass": "Frame", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Plate", "Amount": 6 }, { "ItemClass": "Ingot", "Amount": 3 },
				{ "ItemClass": "Relic", "Amount": 3 }] },
		"Recipe_Coil": { "parent": "Recipe", "mManufactoringDuration": 3, "mProduct": [{ "ItemClass": "Coil", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Wire", "Amount": 7 }] },
		"Recipe_Yeast": { "parent": "Recipe", "mProduct": [{ "ItemClass": "Yeast", "Amount": 2 }],
			"mIngredients": [{ "ItemClass": "Yeast", "Amount": 1 }] },
		"Recipe_Spark": { "parent": "Recipe", "mManufactoringDuration": 0, "mProduct": [{ "ItemClass": "Spark", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Ore", "Amount": 1 }] }
	})";

	class MaterialFlow : public testing::Test
	{
	protected:
		MaterialFlow()
		{
			Folder.Write(TEXT("Flow.json"), Content);
			for (const TCHAR* const name :
				{TEXT("Ingot"), TEXT("Plate"), TEXT("Wire"), TEXT("Frame"), TEXT("Yeast"), TEXT("Spark")})
			{
				Manager->AddAvailableRecipe(Load(name));
			}
		}
		static TSubclassOf<UQPRecipe> Load(const FString& name)
		{
			return LoadClass<UQPRecipe>(nullptr, *FString::Printf(TEXT("/ProgressionTests/Recipe_%s.Recipe_%s_C"), *name, *name));
		}
		/** Returns the layer, main product and number of machines of each node. */
		FString Analyse(const TCHAR* targets) const
		{
			TArray<FString> names;
			FString(targets).ParseIntoArray(names, TEXT(" "));
			TArray<TSubclassOf<UQPRecipe>> recipes;
			for (const FString& name : names)
			{
				recipes.Add(Load(name));
			}
			return FString::JoinBy(FLibrary::GetGraphNodes(FLibrary::PerformMaterialFlowAnalysis(recipes, Manager), -1),
				TEXT(", "),
				[](const FMaterialFlowNode& node)
				{
					return FString::Printf(TEXT("%d %s %d"), node.Depth,
						*UQPItemDescriptor::GetItemName(node.Outputs[0].Descriptor).ToString(), node.ProducerCount);
				});
		}

		const FContentFolder Folder{TEXT("/ProgressionTests/")};
		FTestWorld World;
		AQPRecipeManager* const Manager = World.Spawn<AQPRecipeManager>();
	};
}

TEST_F(MaterialFlow, ListsAllIngredientsDownToRawResources)
{
	const struct
	{
		const TCHAR* Targets;
		const TCHAR* Nodes;
	} cases[] = {
		// Ingots are needed for frames and plates, so they are in a layer below both.
		{TEXT("Frame"), TEXT("0 Frame 1, 1 Reinforced Plate 6, 2 Ingot 8, 3 Ore 4, 3 Water 4000")},
		{TEXT("Plate Wire"), TEXT("0 Reinforced Plate 1, 0 Wire 1, 1 Ingot 2, 2 Ore 1, 2 Water 1000")},
		{TEXT("Frame Plate"), TEXT("0 Frame 1, 1 Reinforced Plate 6, 2 Ingot 8, 3 Ore 4, 3 Water 4000")},
		// Because of rounding, 7 / 3 divided by 1 / 3 is slightly more than 7.
		{TEXT("Coil"), TEXT("0 Coil 1, 1 Wire 7, 2 Ingot 5, 3 Ore 3, 3 Water 2500")},
		{TEXT("Spark"), TEXT("0 Spark 1, 1 Ore 0")},
		{TEXT("Yeast"), TEXT("")},
		{TEXT(""), TEXT("")},
	};
	for (const auto& [targets, nodes] : cases)
	{
		EXPECT_EQ(nodes, Analyse(targets)) << FString(targets);
	}
}

/** Returns the console output without its rulers and trailing spaces. */
static FString GetText(const FLogCapture& log)
{
	return TEXT("\n") + FString::JoinBy(log.GetLines(), TEXT("\n"),
							[](const FLogLine& line) { return line.Text.Replace(TEXT("="), TEXT("")).TrimStartAndEnd(); });
}

TEST_F(MaterialFlow, IsShownOnTheConsole)
{
	FLogCapture log;
	FLibrary::MaterialFlowAnalysisToLog({TEXT("reinforced PLATE"), TEXT("Cake")}, Manager);
	EXPECT_EQ(TEXT(R"(
MFA RESULT
No recipe named 'Cake' could be found.
RECIPE:   'Reinforced Plate'
DEPTH  0
+------------+
|   2        |
|  6.0s      |
|  20.0/m    |
| Reinforced |
|   1X       |
+------------+
|   3        |
|  30.0/m    |
| Ingot      |
+------------+
DEPTH  1
+-------------------------+
|   1                     |
|  2.0s                   |
|  30.0/m                 |
| Ingot                   |
|   1X                    |
+------------+------------+
|   1        |   1 m3     |
|  30.0/m    |  30.0 m3/m |
| Ore        | Water      |
+------------+------------+
DEPTH  2
+------------+   +------------+
|  30.0/m    |   |  30.0 m3/m |
| Ore        |   | Water      |
|            |   |            |
|            |   |            |
|            |   |            |
+------------+   +------------+
|            |   |            |
|            |   |            |
|            |   |            |
+------------+   +------------+
)"),
		GetText(log));

	log.Reset();
	FLibrary::MaterialLookupToLog(TEXT("INGOT"), Manager);
	FLibrary::MaterialLookupToLog(TEXT("Cake"), Manager);
	EXPECT_EQ(TEXT(R"(
MATERIAL LOOKUP
USED BY
Reinforced Plate
Wire
Frame
PRODUCED BY
Ingot

MATERIAL LOOKUP
No recipe named 'Cake' could be found.
)"),
		GetText(log));
}
