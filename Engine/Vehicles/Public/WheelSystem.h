#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleWheelConfig
	{
		float WheelRadius = 30.f;
		float WheelMass = 20.f;
		/** Degrees at full lock. */
		float MaxSteeringAngle = 0.f;
		/** Newton metres. */
		float MaxBrakeTorque = 1500.f;
		float HandbrakeTorque = 3000.f;
		/** How much of its load a tyre can hold; with the side slip, how much of that across. */
		float FrictionMultiplier = 1.f;
		float SideSlipModifier = 1.f;
		bool BrakeEnabled = true;
		bool HandbrakeEnabled = false;
		bool EngineEnabled = false;
		/** The engine gives no more than the tyre can hold. */
		bool TractionControlEnabled = false;
	};

	/** A wheel with its tyre: turns with the ground as long as the tyre holds. */
	class ENGINE_API FSimpleWheelSim : public TVehicleSystem<FSimpleWheelConfig>
	{
	public:
		explicit FSimpleWheelSim(FSimpleWheelConfig* config) : TVehicleSystem(config) {}

		float GetEffectiveRadius() const { return Setup().WheelRadius; }
		float GetWheelRPM() const { return Omega * 9.549296f; }
		bool InContact() const { return bInContact; }
		/** Newton metres times 10,000. */
		void SetDriveTorque(float torque) { DriveTorque = torque; }
		/** Of the engine's torque, how much this wheel gets. */
		float GetTorqueRatio() const { return TorqueRatio; }

		/** Radians a second, positive forward. */
		float Omega = 0.f;
		/** Radians. */
		float AngularPosition = 0.f;
		/** Degrees. */
		float SteeringAngle = 0.f;
		float DriveTorque = 0.f;
		/** As the drive torque, against the way it turns. */
		float BrakeTorque = 0.f;
		float TorqueRatio = 0.f;
		bool bInContact = false;
		/** Centimetres a second: how fast the tyre slips in its own direction, and how fast it slides to the right. */
		float SlipSpeed = 0.f;
		float SkidSpeed = 0.f;
	};
}
