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
	/** In one cycle of one machine. */
	UPROPERTY(BlueprintReadOnly)
	int32 Count = 0;
	/** Each second, of one machine. */
	UPROPERTY(BlueprintReadOnly)
	float Flow = 0;
	/** In one cycle of all machines. */
	UPROPERTY(BlueprintReadOnly)
	int32 TotalCount = 0;
	/** Each second: what all machines take, or what is needed of them. */
	UPROPERTY(BlueprintReadOnly)
	float TotalFlow = 0;
};

/** All machines that make one recipe, or a raw resource, which has none. */
USTRUCT(BlueprintType)
struct FMaterialFlowNode
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPRecipe> Recipe;
	/** 0 for what is wanted in the end; suppliers lie below all that they supply. */
	UPROPERTY(BlueprintReadOnly)
	int32 Depth = INDEX_NONE;
	UPROPERTY(BlueprintReadOnly)
	int32 ProducerCount = 0;
	UPROPERTY(BlueprintReadOnly)
	TArray<FMaterialFlowConnection> Outputs;
	UPROPERTY(BlueprintReadOnly)
	TArray<FMaterialFlowConnection> Inputs;
};

/** Who supplies whom. Copies share their nodes. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FMaterialFlowGraph
{
	GENERATED_BODY()

	using FNodePtr = TSharedPtr<FMaterialFlowNode, ESPMode::ThreadSafe>;

	/** The number of layers. */
	int32 GetDepth() const;
	/** Those of one layer, or all for -1. */
	TArray<FNodePtr> GetNodes(int32 depth) const;

	FNodePtr CreateNodeFromRecipe(TSubclassOf<UQPRecipe> recipe, int32 depth);
	/** For what comes out of the ground, one each second. */
	FNodePtr CreateNodeFromOutput(TSubclassOf<UQPItemDescriptor> item, int32 depth);

	/** From the top down. Nodes of one layer keep their order. */
	void SortNodes();
	/** How many machines it takes, and what they move, so that one of each at the top never waits. Of sorted nodes. */
	void UpdateTotals();

private:
	TArray<FNodePtr> mNodes;
};
