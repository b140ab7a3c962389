#pragma once

#include "Engine/EngineTypes.h"

class AQPBuildableFactory;
class UQPPipeConnectionComponent;
struct FFluidBox;

// What the buildings have in common that make or swallow fluids without end.

namespace CheatFluids
{
	/** Cubic metres a second. With less, everything happens at once. */
	constexpr float LeastRate = 0.0001f;

	/** Null, and an error, unless there is exactly one. */
	UQPPipeConnectionComponent* FindConnection(const AQPBuildableFactory& building);
	/** The building belongs to the pipes from now on. */
	void Join(AQPBuildableFactory& building, FFluidBox& box, const UQPPipeConnectionComponent* connection);
	void Leave(AQPBuildableFactory& building, const UQPPipeConnectionComponent* connection, EEndPlayReason::Type reason);
	/** Smooths what was moved in a step. */
	void Measure(float& rate, float moved, float dt);
}
