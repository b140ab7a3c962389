#pragma once

#include "ChaosWheeledVehicleMovementComponent.h"

/** Simulates how wheels, engine and gearbox turn each other, and finds the ground under the wheels. */
class VARNHOLT_API UQPWheeledVehicleSimulation : public UChaosWheeledVehicleSimulation
{
protected:
	void PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace, FCollisionQueryParams& traceParams,
		FCollisionResponseContainer& collisionResponse, TArray<FWheelTraceParams>& wheelTraceParams) override;
	void ProcessMechanicalSimulation(float deltaTime) override;
};
