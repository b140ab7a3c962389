#pragma once

#include "Misc/Guid.h"

/** Version of what the module's classes write themselves, into content and saved games alike. */
struct VARNHOLT_API FVarnholtCustomVersion
{
	enum Type
	{
		/** Items write themselves. */
		ItemSerializer = 2,
		/** Scanners look for resources by what they lie in. */
		PairsOfScannableResources = 19,
		/** Biomes know fog by how bright it is. */
		LuminanceOfFog = 24,
		/** Biomes have the curves that all others have. */
		PlainCurvesOfBiomes = 25,
		/** Places on the rails write themselves. */
		TrackPositionSerializer = 27,

		LatestVersion = 28
	};
	static const FGuid GUID;
};
