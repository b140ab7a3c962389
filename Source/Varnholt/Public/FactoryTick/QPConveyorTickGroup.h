#pragma once

#include "Containers/Array.h"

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
	/** Gives items to this line and may give to others: their workers would meet in it. Found again when it is not known. */
	const AQPBuildable* SharedFeeder = nullptr;
	bool IsFeederKnown = false;
};
