#pragma once

#include "CoreTypes.h"
#include "UObject/ObjectMacros.h"
#include "WorldPartitionRuntimeCellState.generated.h"

/** Callers compare by order. */
UENUM()
enum class EWorldPartitionRuntimeCellState : uint8
{
	Unloaded,
	Loaded,
	/** Part of the world. */
	Activated
};

UENUM()
enum class EStreamingSourceTargetState : uint8
{
	Loaded,
	Activated
};
