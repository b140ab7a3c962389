#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"

class APlayerController;

/** Reports sounds as text, for players without speakers. */
class FHearing
{
public:
	/** Returns the new sounds since the last call, such as "Drill Stroke of Ground Drill, 3 m ahead". Repeats continuous ones rarely. */
	TArray<FString> Listen(const APlayerController& player);

private:
	/** World time in seconds up to which sounds were reported. */
	double HeardUntil = 0.;
	TMap<FString, double> Told;
};
