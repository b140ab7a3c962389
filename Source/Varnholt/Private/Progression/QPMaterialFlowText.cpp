#include "Progression/QPMaterialFlowAnalysisFunctionLibrary.h"

#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryTypes.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "VarnholtLog.h"

// Console output of the material flow analysis

#define HALF_RULE TEXT("========================================================")
static constexpr const TCHAR* FullRule =
	TEXT("==============================================================================================================\n");

static constexpr int32 NumRows = 11;
/** Row of the text table that separates the outputs of a node from its inputs. */
static constexpr int32 DividingRow = 6;
/** Possible contents of a table cell. All cells have the same width. */
static constexpr const TCHAR* Empty = TEXT("             ");
static constexpr const TCHAR* EmptyWithSide = TEXT("|            ");
static constexpr const TCHAR* Line = TEXT("-------------");
static constexpr const TCHAR* LineWithCorner = TEXT("+------------");

static FString MakeHeading(const TCHAR* title)
{
	return FString(HALF_RULE) + title + HALF_RULE + TEXT("\n");
}

static FString GetNotFound(const FString& name)
{
	return FString::Printf(TEXT("No recipe named '%s' could be found.\n"), *name);
}

static void Show(FString text, const AQPRecipeManager& recipeManager)
{
	text += FullRule;
	TArray<FString> lines;
	text.ParseIntoArrayLines(lines);
	for (const FString& line : lines)
	{
		UE_LOG(LogGame, Log, TEXT("%s"), *line);
	}
	if (APlayerController* const player = recipeManager.GetWorld()->GetFirstPlayerController())
	{
		player->ClientMessage(text);
	}
}

// Cells of the table in the console output

static bool IsFluid(const FMaterialFlowConnection& connection)
{
	return IsFluid(UQPItemDescriptor::GetForm(connection.Descriptor));
}

static FString GetCount(const FMaterialFlowConnection& connection)
{
	return IsFluid(connection) ? FString::Printf(TEXT("| %3i m3     "), connection.Count / 1000)
							   : FString::Printf(TEXT("| %3i        "), connection.Count);
}

static FString GetFlowPerMinute(const FMaterialFlowConnection& connection, float flow)
{
	return IsFluid(connection) ? FString::Printf(TEXT("| %5.1f m3/m "), flow * 0.06f)
							   : FString::Printf(TEXT("| %5.1f/m    "), flow * 60);
}

static FString GetName(const FMaterialFlowConnection& connection)
{
	const FString name = connection.Descriptor ? UQPItemDescriptor::GetItemName(connection.Descriptor).ToString() : FString();
	return FString::Printf(TEXT("| %-10.10s "), *name);
}

static FString GetOutputCell(const FMaterialFlowNode& node, int32 column, int32 row)
{
	const bool isFirst = column == 0;
	if (!node.Outputs.IsValidIndex(column))
	{
		return row == 0 ? (isFirst ? LineWithCorner : Line) : isFirst ? EmptyWithSide : Empty;
	}
	const FMaterialFlowConnection& output = node.Outputs[column];
	switch (row)
	{
	case 0:
		return LineWithCorner;
	case 1:
		return node.Recipe ? GetCount(output) : GetFlowPerMinute(output, output.TotalFlow);
	case 2:
		return node.Recipe ? FString::Printf(TEXT("| %4.1fs      "), UQPRecipe::GetManufacturingDuration(node.Recipe))
						   : GetName(output);
	case 3:
		return node.Recipe ? GetFlowPerMinute(output, output.Flow) : EmptyWithSide;
	case 4:
		return node.Recipe ? GetName(output) : EmptyWithSide;
	default:
		return node.Recipe && isFirst ? FString::Printf(TEXT("| %3iX       "), node.ProducerCount) : FString(EmptyWithSide);
	}
}

static FString GetInputCell(const FMaterialFlowNode& node, int32 column, int32 row)
{
	const bool isFirst = column == 0;
	if (!node.Inputs.IsValidIndex(column))
	{
		return row == NumRows - 1 ? (isFirst ? LineWithCorner : Line) : isFirst ? EmptyWithSide : Empty;
	}
	const FMaterialFlowConnection& input = node.Inputs[column];
	switch (row)
	{
	case 7:
		return GetCount(input);
	case 8:
		return GetFlowPerMinute(input, input.Flow);
	case 9:
		return GetName(input);
	default:
		return LineWithCorner;
	}
}

static FString GetRow(const TArray<FMaterialFlowGraph::FNodePtr>& nodes, int32 row)
{
	FString text;
	for (const FMaterialFlowGraph::FNodePtr& node : nodes)
	{
		const int32 numColumns = FMath::Max(node->Outputs.Num(), node->Inputs.Num());
		for (int32 column = 0; column < numColumns; ++column)
		{
			text += row < DividingRow    ? GetOutputCell(*node, column, row)
					: row == DividingRow ? FString(LineWithCorner)
										 : GetInputCell(*node, column, row);
		}
		text += row == 0 || row == DividingRow || row == NumRows - 1 ? TEXT("+   ") : TEXT("|   ");
	}
	return text;
}

// Console commands

void UQPMaterialFlowAnalysisFunctionLibrary::MaterialFlowAnalysisToLog(
	const TArray<FString>& recipeNames, AQPRecipeManager* recipeManager)
{
	check(recipeManager);
	FString text = MakeHeading(TEXT(" MFA RESULT "));
	TArray<TSubclassOf<UQPRecipe>> available;
	recipeManager->GetAllAvailableRecipes(available);
	TArray<TSubclassOf<UQPRecipe>> recipes;
	for (const FString& name : recipeNames)
	{
		const TSubclassOf<UQPRecipe>* const recipe = available.FindByPredicate([&](const TSubclassOf<UQPRecipe>& candidate)
			{ return UQPRecipe::GetRecipeName(candidate).ToString().Equals(name, ESearchCase::IgnoreCase); });
		if (recipe)
		{
			recipes.AddUnique(*recipe);
		}
		else
		{
			text += GetNotFound(name);
		}
	}
	if (!recipes.IsEmpty())
	{
		text += FString::Printf(TEXT("RECIPE%s:"), recipes.Num() > 1 ? TEXT("S") : TEXT(""));
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			text += FString::Printf(TEXT("   '%s'"), *UQPRecipe::GetRecipeName(recipe).ToString());
		}
		text += TEXT("\n");
		const FMaterialFlowGraph graph = PerformMaterialFlowAnalysis(recipes, recipeManager);
		for (int32 depth = 0; depth < graph.GetDepth(); ++depth)
		{
			text += FString::Printf(HALF_RULE TEXT("= DEPTH %2i =") HALF_RULE TEXT("\n"), depth);
			for (int32 row = 0; row < NumRows; ++row)
			{
				text += GetRow(graph.GetNodes(depth), row) + TEXT("\n");
			}
		}
	}
	Show(MoveTemp(text), *recipeManager);
}

static TSubclassOf<UQPItemDescriptor> FindItem(const FString& name, const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		for (const TArray<FItemAmount>& items : {UQPRecipe::GetProducts(recipe), UQPRecipe::GetIngredients(recipe)})
		{
			for (const FItemAmount& item : items)
			{
				if (item.ItemClass &&
					UQPItemDescriptor::GetItemName(item.ItemClass).ToString().Equals(name, ESearchCase::IgnoreCase))
				{
					return item.ItemClass;
				}
			}
		}
	}
	return nullptr;
}

static FString JoinNames(const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	return FString::JoinBy(recipes, TEXT(""),
		[](const TSubclassOf<UQPRecipe>& recipe) { return UQPRecipe::GetRecipeName(recipe).ToString() + TEXT("\n"); });
}

void UQPMaterialFlowAnalysisFunctionLibrary::MaterialLookupToLog(const FString& itemName, AQPRecipeManager* recipeManager)
{
	check(recipeManager);
	FString text = MakeHeading(TEXT(" MATERIAL LOOKUP "));
	TArray<TSubclassOf<UQPRecipe>> available;
	recipeManager->GetAllAvailableRecipes(available);
	if (const TSubclassOf<UQPItemDescriptor> item = FindItem(itemName, available))
	{
		text += MakeHeading(TEXT(" USED BY ")) + JoinNames(recipeManager->FindRecipesByIngredient(item, true, true));
		text += MakeHeading(TEXT(" PRODUCED BY ")) + JoinNames(recipeManager->FindRecipesByProduct(item, true, true));
	}
	else
	{
		text += GetNotFound(itemName);
	}
	Show(MoveTemp(text), *recipeManager);
}
