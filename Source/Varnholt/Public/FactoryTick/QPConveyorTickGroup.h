#pragma once

#include "Containers/Array.h"

class AQPBuildableConveyorBase;

/** A line of conveyors joined end to end, which one worker ticks after the other from its output back to its input. */
struct FConveyorTickGroup
{
	/** The downstream end, where items leave, comes first. */
	TArray<AQPBuildableConveyorBase*> Conveyors;
};
