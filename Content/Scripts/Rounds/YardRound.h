#pragma once

#include "SampleRound.h"

class AQPBuildableFactory;

/**
 * Base class for rounds in a yard: open ground beside the camp, with a container of materials and a powered pole. Places are relative to
 * the yard.
 */
class FYardRound : public FSampleRound
{
protected:
	FYardRound(AQPPlayerController* player, const FVector& yard) : FSampleRound(player), Yard(yard) {}

	void PlanFindingSupplies();
	/** Adds steps that build a station, for example for trucks or drones, and connect it to the nearest power pole. */
	void PlanStation(const TCHAR* recipe, const TCHAR* name, const FVector& place);
	AQPBuildableFactory* FindStation(const FVector& place) const;

	const FVector Yard;
};
