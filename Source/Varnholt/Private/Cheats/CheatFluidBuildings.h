#pragma once

#include "Engine/EngineTypes.h"

class AQPBuildableFactory;
class UQPPipeConnectionComponent;
struct FFluidBox;

// Shared code of the cheat buildings that create or consume fluids

namespace CheatFluids
{
	/** Lowest rate that works as a limit, in cubic meters per second. Lower rates count as unlimited. */
	constexpr float LeastRate = 0.0001f;

	/** Returns the first pipe connection of the building. If it has none, logs an error and returns null. */
	UQPPipeConnectionComponent* FindConnection(const AQPBuildableFactory& building);
	/** Registers the building with the pipe subsystem, and sets up its fluid box. */
	void Join(AQPBuildableFactory& building, FFluidBox& box, const UQPPipeConnectionComponent* connection);
	void Leave(AQPBuildableFactory& building, const UQPPipeConnectionComponent* connection, EEndPlayReason::Type reason);
	/** Updates a smoothed rate with the volume that was moved in one step. */
	void Measure(float& rate, float moved, float dt);
}
