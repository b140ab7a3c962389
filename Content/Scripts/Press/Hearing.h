#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"

class APlayerController;

/** Reports sounds as text, for players without speakers. */
class SAMPLESCRIPTS_API FHearing
{
public:
	/**
	 * Returns the sounds that have begun since the last call, such as "Drill Stroke of Ground Drill, 3 m ahead". A sound that is repeated
	 * only counts as begun after 30 seconds of silence.
	 */
	TArray<FString> Listen(const APlayerController& player);

private:
	/** World time in seconds up to which sounds were reported. */
	double HeardUntil = 0.;
	/** World time in seconds at which each sound was last heard. The keys are texts such as "Drill Stroke of Ground Drill". */
	TMap<FString, double> HeardLast;
};
