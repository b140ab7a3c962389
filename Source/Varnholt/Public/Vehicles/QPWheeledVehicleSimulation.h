#pragma once

#include "ChaosWheeledVehicleMovementComponent.h"

/** How wheels, engine and gearbox of the game's vehicles turn each other, and how their wheels look for ground. */
class VARNHOLT_API UQPWheeledVehicleSimulation : public UChaosWheeledVehicleSimulation
{
protected:
	void PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace, FCollisionQueryParams& traceParams,
		FCollisionResponseContainer& collisionResponse, TArray<FWheelTraceParams>& wheelTraceParams) override;
	void ProcessMechanicalSimulation(float deltaTime) override;
};
