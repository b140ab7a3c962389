#pragma once

#include "Containers/Map.h"
#include "UObject/ObjectMacros.h"
#include "QPWorldPartitionValidation.generated.h"

// How a map's grids were cut when it was built. A save keeps them, and tells by them which cells have changed since.

USTRUCT()
struct VARNHOLT_API FWPGridValidationData
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere)
	int32 CellSize = 0;
	UPROPERTY(VisibleAnywhere)
	uint32 GridHash = 0;
	/** By the name of the cell. */
	UPROPERTY(VisibleAnywhere)
	TMap<FName, uint32> CellHashes;
};

USTRUCT()
struct VARNHOLT_API FWorldPartitionValidationData
{
	GENERATED_BODY()

	/** By the name of the grid. */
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
