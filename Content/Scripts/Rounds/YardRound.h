#pragma once

#include "SampleRound.h"

class AQPBuildableFactory;

/** A round on open ground beside the camp, where supplies lie and a pole has power. All places are seen from the yard. */
class FYardRound : public FSampleRound
{
protected:
	FYardRound(AQPPlayerController* player, const FVector& yard) : FSampleRound(player), Yard(yard) {}

	void PlanFindingSupplies();
	/** With a wire to the pole. */
	void PlanStation(const TCHAR* recipe, const TCHAR* name, const FVector& place);
	AQPBuildableFactory* FindStation(const FVector& place) const;

	const FVector Yard;
};
