#pragma once

#include "Containers/Array.h"

class AQPBuildable;
class AQPBuildableConveyorBase;

/** A line of conveyors joined end to end, which one worker ticks after the other from its output back to its input. */
struct FConveyorTickGroup
{
	/** The building that feeds this line among others; they are ticked by one worker, since they share it. Null for most lines. */
	AQPBuildable* ForceIntoSharedByBuildable = nullptr;
	/** The downstream end, where items leave, comes first. */
	TArray<AQPBuildableConveyorBase*> Conveyors;
};
