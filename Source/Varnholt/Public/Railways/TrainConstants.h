#pragma once

#include "CoreMinimal.h"

/** Fixed speeds (cm/s) and distances (cm) of the railway. */
namespace TrainConstants
{
	/** What one km/h is in cm/s. */
	constexpr float KMH = 27.777779f;

	/** Trains that are slower may dock. */
	constexpr float DOCK_SPEED = 2.777778f;
	/** Within the last RESTRICTED_SPEED_DISTANCE before a place to stop. */
	constexpr float RESTRICTED_SPEED = 416.66666f;
	constexpr float RESTRICTED_SPEED_DISTANCE = 3000.f;
	/** Slower trains that collide only stop. */
	constexpr float MIN_SPEED_FOR_DERAILMENT = 833.3333f;

	/** How far before the end of its track a train stops for a station. */
	constexpr float DOCK_STOP_OFFSET = 800.f;
	/** And for a red signal: so far that half a car of the train ahead may still reach back over it. */
	constexpr float SIGNAL_STOP_OFFSET = 1800.f;
	/** How far from the place to dock it may stand. */
	constexpr float DOCK_DISTANCE = 150.f;
	/** That near to a place to stop, the train's movement brings it exactly there. */
	constexpr float CATCH_DISTANCE = 400.f;

	/** A switch is locked while something stands that near to it: on the track that leads to it, or on one of its branches. */
	constexpr float SWITCH_FACING_OCCUPY_DISTANCE = 550.f;
	constexpr float SWITCH_TRAILING_OCCUPY_DISTANCE = 1200.f;
	/** From how far away drivers set the next switch. */
	constexpr float SWITCH_INTERACTION_DISTANCE = 15000.f;
}
