#pragma once

#include "Containers/Array.h"
#include "UObject/NameTypes.h"

class AQPBuildable;
class AQPBuildableConveyorBase;
class AQPConveyorChainActor;

/** A line of conveyors joined end to end. */
struct FConveyorTickGroup
{
	/** The downstream end, where items leave, comes first. */
	TArray<AQPBuildableConveyorBase*> Conveyors;
	/** Moves the items. Null from a change of the line to its next step. */
	AQPConveyorChainActor* ChainActor = nullptr;
	/** Gives items to this line and may give to others: their workers would meet in it. */
	const AQPBuildable* SharedFeeder = nullptr;
	/** By which the feeder does it. */
	FName FeedingOutput;

	/** Whose worker ticks it, and what it counted there when it came. */
	int32 WorkerGroup = INDEX_NONE;
	int32 Load = 0;
};
