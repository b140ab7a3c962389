#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"
#include "WorldPartition.generated.h"

class UWorldPartitionRuntimeCell;
class UWorldPartitionRuntimeHash;
struct FWorldPartitionStreamingQuerySource;

/**
 * A world in cells that are streamed one by one, as players and other sources come near and go.
 *
 * A server has the cells of all its players, a client those around its own. What stands for a cell's surroundings from afar gives way to
 * them. As long as there is no source, cells are switched by hand.
 */
UCLASS(Config = Engine, Within = World)
class ENGINE_API UWorldPartition : public UObject
{
	GENERATED_BODY()

public:
	UWorldPartitionRuntimeHash* GetRuntimeHash() const { return RuntimeHash; }
	void SetRuntimeHash(UWorldPartitionRuntimeHash* hash) { RuntimeHash = hash; }
	/** Loads, activates or unloads a cell, at once. */
	void SetCellState(UWorldPartitionRuntimeCell* cell, EWorldPartitionRuntimeCellState state);
	/** Once a frame. Looks at the cells only when a source has gone far enough to change one, and once a second. */
	void UpdateStreaming();

	/** True when every cell around the sources is there. Without sources, all cells are asked. */
	bool IsStreamingCompleted(const TArray<FWorldPartitionStreamingSource>* sources = nullptr) const;
	/** The same for places; `exactState` does not take more than was asked for. */
	bool IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
		const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const;

	/** What maps that do not name one have their cells in. */
	UPROPERTY(Config)
	TSoftClassPtr<UWorldPartitionRuntimeHash> RuntimeHashClass;

private:
	TArray<FWorldPartitionStreamingSource> GetStreamingSources() const;
	bool IsUpToDate(const TArray<FWorldPartitionStreamingSource>& sources) const;
	/** What the sources want of a cell. Lowers the way that any of them can go before that changes. */
	static EWorldPartitionRuntimeCellState GetWantedState(
		const UWorldPartitionRuntimeCell& cell, const TArray<FWorldPartitionStreamingSource>& sources, double& freeWay);

	UPROPERTY()
	TObjectPtr<UWorldPartitionRuntimeHash> RuntimeHash;

	// The last look at the cells.

	TArray<FVector> SourceLocations;
	double FreeWay = 0;
	double LookTime = 0;
};
