#pragma once

#include "EngineSystem.h"
#include "SuspensionSystem.h"
#include "Templates/UniquePtr.h"
#include "TransmissionSystem.h"
#include "WheelSystem.h"

namespace Chaos
{
	/**
	 * Parts of a vehicle with wheels. Each wheel has its own suspension. Engine and transmission are optional, and can be objects of
	 * subclasses.
	 */
	class FSimpleWheeledVehicle
	{
	public:
		FSimpleEngineSim& GetEngine() { return *Engine[0]; }
		FSimpleTransmissionSim& GetTransmission() { return *Transmission[0]; }
		bool HasEngine() const { return !Engine.IsEmpty(); }
		bool HasTransmission() const { return !Transmission.IsEmpty(); }

		TArray<TUniquePtr<FSimpleEngineSim>> Engine;
		TArray<TUniquePtr<FSimpleTransmissionSim>> Transmission;
		TArray<FSimpleWheelSim> Wheels;
		TArray<FSimpleSuspensionSim> Suspension;
	};
}
