#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleWheelConfig
	{
		float WheelRadius = 30.f;
		float WheelMass = 20.f;
		/** Largest steering angle, in degrees. */
		float MaxSteeringAngle = 0.f;
		/** In newton meters. */
		float MaxBrakeTorque = 1500.f;
		float HandbrakeTorque = 3000.f;
		/**
		 * FrictionMultiplier is the largest tire force divided by the load. SideSlipModifier is the fraction of that for sideways forces.
		 */
		float FrictionMultiplier = 1.f;
		float SideSlipModifier = 1.f;
		bool BrakeEnabled = true;
		bool HandbrakeEnabled = false;
		bool EngineEnabled = false;
		/** Limits the engine's torque to what the tire can transfer. */
		bool TractionControlEnabled = false;
	};

	/** A wheel with its tire. Rolls on the ground as long as the tire holds. */
	class ENGINE_API FSimpleWheelSim : public TVehicleSystem<FSimpleWheelConfig>
	{
	public:
		explicit FSimpleWheelSim(FSimpleWheelConfig* config) : TVehicleSystem(config) {}

		float GetEffectiveRadius() const { return Setup().WheelRadius; }
		float GetWheelRPM() const { return Omega * 9.549296f; }
		bool InContact() const { return bInContact; }
		/** In kg cm²/s², which is newton meters * 10,000. */
		void SetDriveTorque(float torque) { DriveTorque = torque; }
		/** Returns the fraction of the engine's torque that this wheel gets. */
		float GetTorqueRatio() const { return TorqueRatio; }

		/** In radians per second. Positive when rolling forward. */
		float Omega = 0.f;
		/** In radians. */
		float AngularPosition = 0.f;
		/** In degrees. */
		float SteeringAngle = 0.f;
		float DriveTorque = 0.f;
		/** Same unit as DriveTorque. Acts against the rotation. */
		float BrakeTorque = 0.f;
		float TorqueRatio = 0.f;
		bool bInContact = false;
		/** Speed in cm per second at which the tire slips along its direction (slip) and to the right (skid). */
		float SlipSpeed = 0.f;
		float SkidSpeed = 0.f;
	};
}
