#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Progression/QPMaterialFlowGraph.h"
#include "QPMaterialFlowAnalysisFunctionLibrary.generated.h"

class AQPRecipeManager;

/**
 * Helps players to plan a factory: calculates which recipes make a product from raw resources, how many machines each recipe needs, and the
 * flow between the machines. Runs on demand, on the game thread.
 */
UCLASS()
class VARNHOLT_API UQPMaterialFlowAnalysisFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Plans the machines for the recipes and for all their ingredients. Returns an empty graph if an item is needed to make itself. */
	UFUNCTION(BlueprintCallable)
	static FMaterialFlowGraph PerformMaterialFlowAnalysis(
		const TArray<TSubclassOf<UQPRecipe>>& recipes, AQPRecipeManager* recipeManager);
	/** Returns the nodes of one layer, or of all layers if depth is -1. Layer 0 contains the requested products. */
	UFUNCTION(BlueprintPure)
	static TArray<FMaterialFlowNode> GetGraphNodes(const FMaterialFlowGraph& graph, int32 depth);
	UFUNCTION(BlueprintPure)
	static int32 GetGraphDepth(const FMaterialFlowGraph& graph);

	// Console commands. They take display names, and print to the log and to the local player (QPMaterialFlowText.cpp)

	static void MaterialFlowAnalysisToLog(const TArray<FString>& recipeNames, AQPRecipeManager* recipeManager);
	/** Prints the recipes that use an item and those that make it. */
	static void MaterialLookupToLog(const FString& itemName, AQPRecipeManager* recipeManager);
};
