#pragma once

#include "Curves/RichCurve.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleEngineConfig
	{
		/** The share of the greatest torque at each RPM. Without keys it is the same at all. */
		FRichCurve TorqueCurve;
		/** Newton metres. */
		float MaxTorque = 300.f;
		float MaxRPM = 6000.f;
		float EngineIdleRPM = 1200.f;
		/** How hard it is to rev up out of gear. */
		float EngineRevUpMOI = 5.f;
		/** RPM lost in a second without throttle. */
		float EngineRevDownRate = 600.f;
	};

	/**
	 * An engine: follows the wheels while it is in gear, and revs freely otherwise.
	 *
	 * Subclasses that run in another way replace Simulate.
	 */
	class ENGINE_API FSimpleEngineSim : public TVehicleSystem<FSimpleEngineConfig>
	{
	public:
		explicit FSimpleEngineSim(FSimpleEngineConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleEngineSim() = default;

		virtual void Simulate(float deltaTime);

		/** From 0 to 1. */
		void SetThrottle(float throttle) { ThrottlePosition = throttle; }
		/** In newton metres, at full throttle. With the limit there is none beyond the highest RPM. */
		float GetTorqueFromRPM(float rpm, bool limitRPM = true) const;
		/** What the wheels make of it; out of gear only the throttle counts. */
		void SetEngineRPM(bool freeRunning, float rpm);
		float GetEngineRPM() const { return EngineStarted ? CurrentRPM : 0.f; }

		static float RPMToOmega(float rpm) { return rpm * 0.104719765f; }
		static float OmegaToRPM(float omega) { return omega * 9.549296f; }

		float ThrottlePosition = 0.f;
		/** Radians a second, as the engine's own speed. */
		float TargetSpeed = 0.f;
		float Omega = 0.f;
		/** How fast that changes. */
		float RateOfChange = 0.f;
		float CurrentRPM = 0.f;
		bool EngineStarted = true;
		bool FreeRunning = false;
	};
}
