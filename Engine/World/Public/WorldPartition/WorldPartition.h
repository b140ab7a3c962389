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
 * A world that is divided into cells. Cells are loaded and unloaded as players and other streaming sources move.
 *
 * A server loads the cells around all players, a client only those around its own player. An HLOD cell shows an area from a distance and is
 * active only while no source is near. If there are no sources, cells change only through SetCellState.
 */
UCLASS(Config = Engine, Within = World)
class ENGINE_API UWorldPartition : public UObject
{
	GENERATED_BODY()

public:
	UWorldPartitionRuntimeHash* GetRuntimeHash() const { return RuntimeHash; }
	void SetRuntimeHash(UWorldPartitionRuntimeHash* hash) { RuntimeHash = hash; }
	/** Loads, activates or unloads a cell immediately. */
	void SetCellState(UWorldPartitionRuntimeCell* cell, EWorldPartitionRuntimeCellState state);
	/** Called once per frame. Checks the cells once per second, and when a source's movement could change a cell's state. */
	void UpdateStreaming();

	/** Returns true if all cells around the sources are active. If `sources` is null, all cells of the world have to be active. */
	bool IsStreamingCompleted(const TArray<FWorldPartitionStreamingSource>* sources = nullptr) const;
	/** Returns true if all cells around the locations have at least the state `queryState`, or exactly this state with `exactState`. */
	bool IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
		const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const;

	/** Class of the runtime hash for maps that do not set one. */
	UPROPERTY(Config)
	TSoftClassPtr<UWorldPartitionRuntimeHash> RuntimeHashClass;

private:
	TArray<FWorldPartitionStreamingSource> GetStreamingSources() const;
	bool IsUpToDate(const TArray<FWorldPartitionStreamingSource>& sources) const;
	/** Returns the state that a cell should have. Lowers `freeWay` if a shorter movement of a source could change this state. */
	static EWorldPartitionRuntimeCellState GetWantedState(
		const UWorldPartitionRuntimeCell& cell, const TArray<FWorldPartitionStreamingSource>& sources, double& freeWay);

	UPROPERTY()
	TObjectPtr<UWorldPartitionRuntimeHash> RuntimeHash;

	// State at the last check of the cells

	TArray<FVector> SourceLocations;
	double FreeWay = 0;
	double LookTime = 0;
};
