#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "WorldPartition/WorldPartitionRuntimeCellState.h"
#include "WorldPartitionRuntimeCell.generated.h"

class ULevel;

UCLASS()
class ENGINE_API UWorldPartitionRuntimeCell : public UObject
{
	GENERATED_BODY()

public:
	/** Returns the cell's level. Null while the cell is unloaded. */
	ULevel* GetLevel() const { return Level; }
	EWorldPartitionRuntimeCellState GetCurrentState() const { return State; }
	/** Returns true if the cell holds a simplified version of its area, which is drawn from a distance. */
	bool GetIsHLOD() const { return bIsHLOD; }
	bool IsAlwaysLoaded() const { return bIsAlwaysLoaded; }
	const FBox& GetContentBounds() const { return ContentBounds; }

	UPROPERTY()
	FBox ContentBounds = FBox(ForceInit);
	/** Number of the cell's grid. All cells of a grid have the same loading range. */
	UPROPERTY()
	int32 Grid = 0;
	/** Distance to a streaming source within which the cell is loaded, in cm. The game can override it for each grid. */
	UPROPERTY()
	float LoadingRange = 25600.f;
	/** Package of the map with the cell's content. */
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
