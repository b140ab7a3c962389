#pragma once

#include "CoreMinimal.h"

/** Fixed speeds (cm/s) and distances (cm) of the railway. */
namespace TrainConstants
{
	/** 1 km/h in cm/s. */
	constexpr float KMH = 27.777779f;

	/** Trains have to be slower than this to dock. */
	constexpr float DOCK_SPEED = 2.777778f;
	/** Speed limit within the last RESTRICTED_SPEED_DISTANCE before a stopping place. */
	constexpr float RESTRICTED_SPEED = 416.66666f;
	constexpr float RESTRICTED_SPEED_DISTANCE = 3000.f;
	/** Trains that collide derail above this speed. Slower ones only stop. */
	constexpr float MIN_SPEED_FOR_DERAILMENT = 833.3333f;

	/** A docking train stops at this distance from the next track connection ahead of the train. */
	constexpr float DOCK_STOP_OFFSET = 800.f;
	/** Distance at which a train stops before a red signal. */
	constexpr float SIGNAL_STOP_OFFSET = 1800.f;
	/** A train can dock if it is at most this far from its stopping place. */
	constexpr float DOCK_DISTANCE = 150.f;
	/** Within this distance, a train stops exactly at its stopping place, even if its brakes are too weak. */
	constexpr float CATCH_DISTANCE = 400.f;

	/** A switch is locked while a vehicle on the track before the branches is closer than this distance. */
	constexpr float SWITCH_FACING_OCCUPY_DISTANCE = 550.f;
	/** A switch is locked while a vehicle on one of its branches is closer than this distance. */
	constexpr float SWITCH_TRAILING_OCCUPY_DISTANCE = 1200.f;
	/** Maximum distance at which the driver of a train can set the next switch. */
	constexpr float SWITCH_INTERACTION_DISTANCE = 15000.f;
}
