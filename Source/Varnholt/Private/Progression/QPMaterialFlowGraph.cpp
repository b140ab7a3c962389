#include "Progression/QPMaterialFlowGraph.h"

#include "Containers/Map.h"
#include "Inventory/QPInventoryTypes.h"
#include "Recipes/QPRecipe.h"

int32 FMaterialFlowGraph::GetDepth() const
{
	int32 depth = 0;
	for (const FNodePtr& node : mNodes)
	{
		depth = FMath::Max(depth, node->Depth + 1);
	}
	return depth;
}

TArray<FMaterialFlowGraph::FNodePtr> FMaterialFlowGraph::GetNodes(int32 depth) const
{
	return depth == INDEX_NONE ? mNodes : mNodes.FilterByPredicate([&](const FNodePtr& node) { return node->Depth == depth; });
}

static TArray<FMaterialFlowConnection> MakeConnections(const TArray<FItemAmount>& items, float cyclesPerSecond)
{
	TArray<FMaterialFlowConnection> connections;
	for (const FItemAmount& item : items)
	{
		connections.Add({.Descriptor = item.ItemClass, .Count = item.Amount, .Flow = item.Amount * cyclesPerSecond});
	}
	return connections;
}

FMaterialFlowGraph::FNodePtr FMaterialFlowGraph::CreateNodeFromRecipe(TSubclassOf<UQPRecipe> recipe, int32 depth)
{
	const FNodePtr node = MakeShared<FMaterialFlowNode, ESPMode::ThreadSafe>();
	node->Recipe = recipe;
	node->Depth = depth;
	if (recipe)
	{
		const float duration = UQPRecipe::GetManufacturingDuration(recipe);
		const float cyclesPerSecond = duration > 0 ? 1 / duration : 0;
		node->Inputs = MakeConnections(UQPRecipe::GetIngredients(recipe), cyclesPerSecond);
		node->Outputs = MakeConnections(UQPRecipe::GetProducts(recipe), cyclesPerSecond);
	}
	mNodes.Add(node);
	return node;
}

FMaterialFlowGraph::FNodePtr FMaterialFlowGraph::CreateNodeFromOutput(TSubclassOf<UQPItemDescriptor> item, int32 depth)
{
	const FNodePtr node = MakeShared<FMaterialFlowNode, ESPMode::ThreadSafe>();
	node->Depth = depth;
	if (item)
	{
		node->Outputs.Add({.Descriptor = item, .Count = 1, .Flow = 1});
	}
	mNodes.Add(node);
	return node;
}

void FMaterialFlowGraph::SortNodes()
{
	mNodes.StableSort([](const FNodePtr& a, const FNodePtr& b) { return a->Depth < b->Depth; });
}

/** Returns the smallest number of machines that yields the needed flow. The tolerance keeps rounding errors from adding a machine. */
static int32 CountProducers(float need, float flow)
{
	constexpr double Tolerance = 1e-5;
	return int32(FMath::Clamp(FMath::CeilToDouble(double(need) / flow * (1 - Tolerance)), 0., double(INT32_MAX)));
}

static int32 CountTotal(int32 count, int32 producers)
{
	return int32(FMath::Min<int64>(int64(count) * producers, INT32_MAX));
}

void FMaterialFlowGraph::UpdateTotals()
{
	TMap<TSubclassOf<UQPItemDescriptor>, float> demand;
	for (const FNodePtr& node : mNodes)
	{
		for (FMaterialFlowConnection& output : node->Outputs)
		{
			// Plans one machine if nothing needs this output. Does the same if `Flow` is 0, because the number cannot be calculated then.
			const float* const need = output.Flow > 0 ? demand.Find(output.Descriptor) : nullptr;
			output.TotalFlow = need ? *need : output.Flow;
			node->ProducerCount = FMath::Max(node->ProducerCount, need ? CountProducers(*need, output.Flow) : 1);
		}
		for (FMaterialFlowConnection& output : node->Outputs)
		{
			output.TotalCount = CountTotal(output.Count, node->ProducerCount);
		}
		for (FMaterialFlowConnection& input : node->Inputs)
		{
			input.TotalCount = CountTotal(input.Count, node->ProducerCount);
			input.TotalFlow = node->ProducerCount * input.Flow;
			demand.FindOrAdd(input.Descriptor) += input.TotalFlow;
		}
	}
}
