#pragma once

#include "Curves/RichCurve.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleEngineConfig
	{
		/** Fraction of the maximum torque at each RPM. Without keys, it is always 1. */
		FRichCurve TorqueCurve;
		/** In newton meters. */
		float MaxTorque = 300.f;
		float MaxRPM = 6000.f;
		float EngineIdleRPM = 1200.f;
		/** Moment of inertia when the engine revs up without a gear. */
		float EngineRevUpMOI = 5.f;
		/** RPM lost per second without throttle. */
		float EngineRevDownRate = 600.f;
	};

	/**
	 * An engine. Follows the wheels while a gear is engaged, and otherwise revs freely.
	 *
	 * Subclasses can override Simulate.
	 */
	class ENGINE_API FSimpleEngineSim : public TVehicleSystem<FSimpleEngineConfig>
	{
	public:
		explicit FSimpleEngineSim(FSimpleEngineConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleEngineSim() = default;

		virtual void Simulate(float deltaTime);

		/** From 0 to 1. */
		void SetThrottle(float throttle) { ThrottlePosition = throttle; }
		/** Returns the torque at full throttle, in newton meters. With limitRPM, it is 0 above MaxRPM. */
		float GetTorqueFromRPM(float rpm, bool limitRPM = true) const;
		/** Sets the speed that results from the wheels. With freeRunning, only the throttle counts. */
		void SetEngineRPM(bool freeRunning, float rpm);
		float GetEngineRPM() const { return EngineStarted ? CurrentRPM : 0.f; }

		static float RPMToOmega(float rpm) { return rpm * 0.104719765f; }
		static float OmegaToRPM(float omega) { return omega * 9.549296f; }

		float ThrottlePosition = 0.f;
		/** Speeds in radians per second. Omega is the current one. */
		float TargetSpeed = 0.f;
		float Omega = 0.f;
		/** Change of Omega per second. */
		float RateOfChange = 0.f;
		float CurrentRPM = 0.f;
		bool EngineStarted = true;
		bool FreeRunning = false;
	};
}
