#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "WorldPartition/WorldPartitionRuntimeCellState.h"
#include "WorldPartitionRuntimeCell.generated.h"

class ULevel;

/** One piece of a partitioned world, streamed by itself. */
UCLASS()
class ENGINE_API UWorldPartitionRuntimeCell : public UObject
{
	GENERATED_BODY()

public:
	/** The part of the world that this holds; null while it is unloaded. */
	ULevel* GetLevel() const { return Level; }
	EWorldPartitionRuntimeCellState GetCurrentState() const { return State; }
	/** Stands for its surroundings as seen from afar. */
	bool GetIsHLOD() const { return bIsHLOD; }
	bool IsAlwaysLoaded() const { return bIsAlwaysLoaded; }
	const FBox& GetContentBounds() const { return ContentBounds; }

	UPROPERTY()
	FBox ContentBounds = FBox(ForceInit);
	/** Cells of one grid share their loading range. */
	UPROPERTY()
	int32 Grid = 0;
	/** How near to a source it has to be there, unless the game overrides the range of its grid. */
	UPROPERTY()
	float LoadingRange = 25600.f;
	/** The package of the map that is this cell's content. */
	UPROPERTY()
	FName LevelPackage;
	UPROPERTY()
	bool bIsHLOD = false;
	UPROPERTY()
	bool bIsAlwaysLoaded = false;

private:
	friend class UWorldPartition;

	UPROPERTY(Transient)
	TObjectPtr<ULevel> Level;
	EWorldPartitionRuntimeCellState State = EWorldPartitionRuntimeCellState::Unloaded;
};
