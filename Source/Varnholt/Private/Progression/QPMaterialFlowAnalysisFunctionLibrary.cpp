#include "Progression/QPMaterialFlowAnalysisFunctionLibrary.h"

#include "Containers/Map.h"
#include "Inventory/QPInventoryTypes.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Resources/QPResourceDescriptor.h"
#include "VarnholtLog.h"

/** Maximum number of layers in the graph. No real factory has that many, so a deeper graph means that a recipe supplies itself. */
static constexpr int32 MaxDepth = 99;

namespace
{
	using FNodePtr = FMaterialFlowGraph::FNodePtr;

	/** Builds the graph from the product to its ingredients. Adds a supplier for each ingredient until only raw resources are left. */
	class FMaterialFlowAnalysis
	{
	public:
		explicit FMaterialFlowAnalysis(const TArray<TSubclassOf<UQPRecipe>>& candidates) : Candidates(candidates) {}

		FMaterialFlowGraph Run(const TArray<TSubclassOf<UQPRecipe>>& recipes)
		{
			for (const TSubclassOf<UQPRecipe>& recipe : recipes)
			{
				Enter(Graph.CreateNodeFromRecipe(recipe, 0));
			}
			while (!Pending.IsEmpty())
			{
				const FNodePtr node = Pending.Pop();
				if (!node->Recipe)
				{
					continue;
				}
				if (node->Depth >= MaxDepth)
				{
					UE_LOG(LogGame, Warning, TEXT("PerformMaterialFlowAnalysis: Failed, flow graph possibly contain cycles."));
					return FMaterialFlowGraph();
				}
				for (const FMaterialFlowConnection& input : node->Inputs)
				{
					Supply(input.Descriptor, node->Depth + 1);
				}
			}
			Graph.SortNodes();
			Graph.UpdateTotals();
			return Graph;
		}

	private:
		void Enter(const FNodePtr& node)
		{
			if (!node->Outputs.IsEmpty())
			{
				Suppliers.Add(node->Outputs[0].Descriptor, node);
			}
			Pending.Push(node);
		}

		void Supply(TSubclassOf<UQPItemDescriptor> item, int32 depth)
		{
			if (const FNodePtr* const known = Suppliers.Find(item))
			{
				if ((*known)->Depth < depth)
				{
					// Processes the node again, because its suppliers have to move to a deeper layer, too.
					(*known)->Depth = depth;
					Pending.Push(*known);
				}
			}
			else if (item && item->IsChildOf(UQPResourceDescriptor::StaticClass()))
			{
				Enter(Graph.CreateNodeFromOutput(item, depth));
			}
			else if (const TSubclassOf<UQPRecipe>* const recipe = Candidates.FindByPredicate(
						 [&](const TSubclassOf<UQPRecipe>& candidate) { return CanSupply(candidate, item); }))
			{
				Enter(Graph.CreateNodeFromRecipe(*recipe, depth));
			}
		}

		static bool CanSupply(TSubclassOf<UQPRecipe> recipe, TSubclassOf<UQPItemDescriptor> item)
		{
			return recipe && item && UQPRecipe::GetManufacturingDuration(recipe) > 0 &&
				   UQPRecipe::GetProducts(recipe).ContainsByPredicate(
					   [&](const FItemAmount& product) { return product.ItemClass == item; });
		}

		const TArray<TSubclassOf<UQPRecipe>>& Candidates;
		FMaterialFlowGraph Graph;
		/** Nodes by their main product. */
		TMap<TSubclassOf<UQPItemDescriptor>, FNodePtr> Suppliers;
		/** Nodes whose ingredients still need a supplier. */
		TArray<FNodePtr> Pending;
	};
}

FMaterialFlowGraph UQPMaterialFlowAnalysisFunctionLibrary::PerformMaterialFlowAnalysis(
	const TArray<TSubclassOf<UQPRecipe>>& recipes, AQPRecipeManager* recipeManager)
{
	if (!recipeManager)
	{
		UE_LOG(LogGame, Warning, TEXT("PerformMaterialFlowAnalysis, no recipe manager given."));
		return FMaterialFlowGraph();
	}
	if (recipes.IsEmpty())
	{
		UE_LOG(LogGame, Warning, TEXT("PerformMaterialFlowAnalysis, no recipes given."));
		return FMaterialFlowGraph();
	}
	TArray<TSubclassOf<UQPRecipe>> available;
	recipeManager->GetAllAvailableRecipes(available);
	if (available.IsEmpty())
	{
		UE_LOG(LogGame, Warning, TEXT("PerformMaterialFlowAnalysis, no available recipes given."));
		return FMaterialFlowGraph();
	}
	return FMaterialFlowAnalysis(available).Run(recipes);
}

TArray<FMaterialFlowNode> UQPMaterialFlowAnalysisFunctionLibrary::GetGraphNodes(const FMaterialFlowGraph& graph, int32 depth)
{
	TArray<FMaterialFlowNode> nodes;
	for (const FNodePtr& node : graph.GetNodes(depth))
	{
		nodes.Add(*node);
	}
	return nodes;
}

int32 UQPMaterialFlowAnalysisFunctionLibrary::GetGraphDepth(const FMaterialFlowGraph& graph)
{
	return graph.GetDepth();
}
