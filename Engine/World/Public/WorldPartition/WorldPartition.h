#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"
#include "WorldPartition.generated.h"

class UWorldPartitionRuntimeCell;
class UWorldPartitionRuntimeHash;

/**
 * A world in cells that are streamed one by one.
 *
 * Cells are switched by whoever runs the world; nothing here follows the players by itself.
 */
UCLASS(Within = World)
class ENGINE_API UWorldPartition : public UObject
{
	GENERATED_BODY()

public:
	UWorldPartitionRuntimeHash* GetRuntimeHash() const { return RuntimeHash; }
	void SetRuntimeHash(UWorldPartitionRuntimeHash* hash) { RuntimeHash = hash; }
	/** Loads, activates or unloads a cell now. The level that becomes its content is made from the cell's own package. */
	void SetCellState(UWorldPartitionRuntimeCell* cell, EWorldPartitionRuntimeCellState state);
	/** Puts a level into a cell that is to be loaded next. */
	void SetCellLevel(UWorldPartitionRuntimeCell* cell, class ULevel* level);

	/** True when every cell that the sources want is there. Without sources, those of the players are asked. */
	bool IsStreamingCompleted(const TArray<FWorldPartitionStreamingSource>* sources = nullptr) const;
	bool IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
		const TArray<struct FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const;

private:
	UPROPERTY()
	TObjectPtr<UWorldPartitionRuntimeHash> RuntimeHash;
};
