#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "WorldPartitionRuntimeCellState.generated.h"

/** State of a cell. The values are ordered: an activated cell is also loaded. */
UENUM()
enum class EWorldPartitionRuntimeCellState : uint8
{
	Unloaded,
	Loaded,
	/** The cell is part of the world. */
	Activated
};

UENUM()
enum class EStreamingSourceTargetState : uint8
{
	Loaded,
	Activated
};
