#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"
#include "WorldPartition.generated.h"

class UWorldPartitionRuntimeCell;
class UWorldPartitionRuntimeHash;
struct FWorldPartitionStreamingQuerySource;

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
	/** Loads, activates or unloads a cell, at once. */
	void SetCellState(UWorldPartitionRuntimeCell* cell, EWorldPartitionRuntimeCellState state);

	/** True when every cell around the sources is there. Without sources, all cells are asked. */
	bool IsStreamingCompleted(const TArray<FWorldPartitionStreamingSource>* sources = nullptr) const;
	/** The same for places; `exactState` does not take more than was asked for. */
	bool IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
		const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const;

private:
	UPROPERTY()
	TObjectPtr<UWorldPartitionRuntimeHash> RuntimeHash;
};
