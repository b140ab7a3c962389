#pragma once

#include "Containers/Map.h"
#include "UObject/ObjectMacros.h"
#include "QPWorldPartitionValidation.generated.h"

// Layout of a map's grids. Each save contains the layout from the time of saving, so that a load can find the cells that have changed

USTRUCT()
struct VARNHOLT_API FWPGridValidationData
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere)
	int32 CellSize = 0;
	UPROPERTY(VisibleAnywhere)
	uint32 GridHash = 0;
	/** Name of each cell, and a hash of its content. */
	UPROPERTY(VisibleAnywhere)
	TMap<FName, uint32> CellHashes;
};

USTRUCT()
struct VARNHOLT_API FWorldPartitionValidationData
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere)
	TMap<FName, FWPGridValidationData> Grids;
};

USTRUCT()
struct VARNHOLT_API FWPCellIdentifier
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere)
	FName GridName;
	UPROPERTY(VisibleAnywhere)
	FName CellName;
};
