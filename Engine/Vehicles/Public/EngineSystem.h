#pragma once

#include "Curves/RichCurve.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleEngineConfig
	{
		/** Torque of the engine at each RPM, as a fraction of MaxTorque. An empty curve means that the torque is always MaxTorque. */
		FRichCurve TorqueCurve;
		/** Maximum torque of the engine, in Nm. */
		float MaxTorque = 300.f;
		float MaxRPM = 6000.f;
		float EngineIdleRPM = 1200.f;
		/** Moment of inertia of the engine, in kg m². Higher values slow its speed-up while no gear is engaged. */
		float EngineRevUpMOI = 5.f;
		/** Decrease of the engine speed while no gear is engaged and the throttle is 0, in RPM per second. */
		float EngineRevDownRate = 600.f;
	};

	/** Simulates an engine. Its speed depends on the wheels while a gear is engaged, otherwise only on the throttle. */
	class ENGINE_API FSimpleEngineSim : public TVehicleSystem<FSimpleEngineConfig>
	{
	public:
		explicit FSimpleEngineSim(FSimpleEngineConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleEngineSim() = default;

		virtual void Simulate(float deltaTime);

		/** Sets the position of the throttle, from 0 to 1. */
		void SetThrottle(float throttle) { ThrottlePosition = throttle; }
		/** Returns the torque of the engine at full throttle, in Nm. If limitRPM is true, the torque is 0 above MaxRPM. */
		float GetTorqueFromRPM(float rpm, bool limitRPM = true) const;
		/** Makes the engine approach the speed `rpm`. If freeRunning is true, only the throttle determines the speed. */
		void SetEngineRPM(bool freeRunning, float rpm);
		float GetEngineRPM() const { return EngineStarted ? CurrentRPM : 0.f; }

		static float RPMToOmega(float rpm) { return rpm * 0.104719765f; }
		static float OmegaToRPM(float omega) { return omega * 9.549296f; }

		float ThrottlePosition = 0.f;
		/** Angular velocity that matches the speed of the wheels. While a gear is engaged, Omega gradually approaches it. */
		float TargetSpeed = 0.f;
		/** Angular velocity of the engine, in radians per second. */
		float Omega = 0.f;
		/** Angular acceleration in the last step, in radians per second². */
		float RateOfChange = 0.f;
		float CurrentRPM = 0.f;
		bool EngineStarted = true;
		bool FreeRunning = false;
	};
}
