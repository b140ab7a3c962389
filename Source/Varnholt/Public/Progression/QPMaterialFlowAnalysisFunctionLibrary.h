#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Progression/QPMaterialFlowGraph.h"
#include "QPMaterialFlowAnalysisFunctionLibrary.generated.h"

class AQPRecipeManager;

/**
 * For players who plan a factory: which recipes it takes to make something out of raw resources, how many machines of each, and how much
 * flows between them. Works on demand, on the game thread.
 */
UCLASS()
class VARNHOLT_API UQPMaterialFlowAnalysisFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** One machine for each of the recipes, supplied by what players have unlocked. Empty when something needs itself to be made. */
	UFUNCTION(BlueprintCallable)
	static FMaterialFlowGraph PerformMaterialFlowAnalysis(
		const TArray<TSubclassOf<UQPRecipe>>& recipes, AQPRecipeManager* recipeManager);
	/** Those of one layer, or all for -1, from the top down. */
	UFUNCTION(BlueprintPure)
	static TArray<FMaterialFlowNode> GetGraphNodes(const FMaterialFlowGraph& graph, int32 depth);
	UFUNCTION(BlueprintPure)
	static int32 GetGraphDepth(const FMaterialFlowGraph& graph);

	// For the console: by display names, to the log and the local player (QPMaterialFlowText.cpp).

	static void MaterialFlowAnalysisToLog(const TArray<FString>& recipeNames, AQPRecipeManager* recipeManager);
	/** Which recipes use an item, and which make it. */
	static void MaterialLookupToLog(const FString& itemName, AQPRecipeManager* recipeManager);
};
