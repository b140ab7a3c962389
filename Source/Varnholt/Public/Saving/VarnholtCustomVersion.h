#pragma once

#include "Misc/Guid.h"

/** Version of data that the module's classes serialize themselves, in assets and in saves. */
struct VARNHOLT_API FVarnholtCustomVersion
{
	enum Type
	{
		/** Items serialize themselves. */
		ItemSerializer = 2,
		/** Resource scanners distinguish resources by node type. */
		PairsOfScannableResources = 19,
		/** From this version on, biomes define fog by its luminance. */
		LuminanceOfFog = 24,
		/** From this version on, biomes use the same curve types as all other classes. */
		PlainCurvesOfBiomes = 25,
		/** From this version on, assets contain railroad track positions in the format of FRailroadTrackPosition::Serialize(). */
		TrackPositionSerializer = 27,

		LatestVersion = 28
	};
	static const FGuid GUID;
};
