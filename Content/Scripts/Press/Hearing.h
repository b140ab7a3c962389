#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"

class APlayerController;

/** The ears of whoever has no loudspeaker. */
class FHearing
{
public:
	/** What that player has heard since the last call, and of what: "Drill Stroke of Ground Drill, 3 m ahead". Things that go on and on are told now and then. */
	TArray<FString> Listen(const APlayerController& player);

private:
	/** In seconds of the world. */
	double HeardUntil = 0.;
	TMap<FString, double> Told;
};
