#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"

class APlayerController;

/** Reports sounds as text, for players without speakers. */
class FHearing
{
public:
	/**
	 * Returns the new sounds since the last call, such as "Drill Stroke of Ground Drill, 3 m ahead". Returns a sound that goes on only
	 * once, and again after a pause.
	 */
	TArray<FString> Listen(const APlayerController& player);

private:
	/** World time in seconds up to which sounds were reported. */
	double HeardUntil = 0.;
	/** Time of the last occurrence of each sound that was reported. */
	TMap<FString, double> HeardLast;
};
