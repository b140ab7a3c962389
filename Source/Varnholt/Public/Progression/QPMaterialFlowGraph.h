#pragma once

#include "Items/QPItemDescriptor.h"
#include "Templates/SharedPointer.h"
#include "QPMaterialFlowGraph.generated.h"

class UQPRecipe;

/** One item that goes into or comes out of the machines of a recipe. */
USTRUCT(BlueprintType)
struct FMaterialFlowConnection
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> Descriptor;
	/** Number of items that one machine takes or makes in one cycle. */
	UPROPERTY(BlueprintReadOnly)
	int32 Count = 0;
	/** Items per second, for one machine. */
	UPROPERTY(BlueprintReadOnly)
	float Flow = 0;
	/** Number of items in one cycle of all machines. */
	UPROPERTY(BlueprintReadOnly)
	int32 TotalCount = 0;
	/**
	 * Items per second. For an input, what the node needs. For an output, what other machines need, or one machine's output if nothing
	 * needs it.
	 */
	UPROPERTY(BlueprintReadOnly)
	float TotalFlow = 0;
};

/** A recipe and the machines that make it, or a raw resource. `Recipe` is null for a raw resource. */
USTRUCT(BlueprintType)
struct FMaterialFlowNode
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPRecipe> Recipe;
	/** Layer of the node. Requested products are in layer 0. Suppliers are in a higher layer than their customers. */
	UPROPERTY(BlueprintReadOnly)
	int32 Depth = INDEX_NONE;
	UPROPERTY(BlueprintReadOnly)
	int32 ProducerCount = 0;
	UPROPERTY(BlueprintReadOnly)
	TArray<FMaterialFlowConnection> Outputs;
	UPROPERTY(BlueprintReadOnly)
	TArray<FMaterialFlowConnection> Inputs;
};

/** Machines and their suppliers. Copies of a graph share their nodes. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FMaterialFlowGraph
{
	GENERATED_BODY()

	using FNodePtr = TSharedPtr<FMaterialFlowNode, ESPMode::ThreadSafe>;

	/** Number of layers. */
	int32 GetDepth() const;
	/** Returns the nodes of one layer, or of all layers if depth is -1. */
	TArray<FNodePtr> GetNodes(int32 depth) const;

	FNodePtr CreateNodeFromRecipe(TSubclassOf<UQPRecipe> recipe, int32 depth);
	/** Adds a node for a raw resource that yields one item per second. */
	FNodePtr CreateNodeFromOutput(TSubclassOf<UQPItemDescriptor> item, int32 depth);

	/** Sorts the nodes by layer, layer 0 first. Nodes of one layer keep their order. */
	void SortNodes();
	/** Calculates the machines and total flow that each node needs. Call SortNodes() first. */
	void UpdateTotals();

private:
	TArray<FNodePtr> mNodes;
};
