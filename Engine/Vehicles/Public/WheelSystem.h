#pragma once

#include "Math/Vector.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	struct FSimpleWheelConfig
	{
		float WheelRadius = 30.f;
		float WheelMass = 20.f;
		/** Maximum steering angle, in degrees. */
		float MaxSteeringAngle = 0.f;
		/** Maximum torque of the brake, in Nm. */
		float MaxBrakeTorque = 1500.f;
		/** Maximum torque of the handbrake, in Nm. */
		float HandbrakeTorque = 3000.f;
		/** FrictionMultiplier is the tire's maximum force divided by its load. SideSlipModifier multiplies the friction to the side. */
		float FrictionMultiplier = 1.f;
		float SideSlipModifier = 1.f;
		bool BrakeEnabled = true;
		bool HandbrakeEnabled = false;
		bool EngineEnabled = false;
		/** True if the force of the engine is limited so that the wheel does not spin. */
		bool TractionControlEnabled = false;
	};

	/** Simulates a wheel with its tire. The wheel rolls on the ground, unless the tire slips. */
	class ENGINE_API FSimpleWheelSim : public TVehicleSystem<FSimpleWheelConfig>
	{
	public:
		explicit FSimpleWheelSim(FSimpleWheelConfig* config) : TVehicleSystem(config) {}

		float GetEffectiveRadius() const { return Setup().WheelRadius; }
		float GetWheelRPM() const { return Omega * 9.549296f; }
		bool InContact() const { return bInContact; }
		/** Sets the torque with which the engine drives this wheel, in kg cm²/s². 1 Nm is 10,000 of these units. */
		void SetDriveTorque(float torque) { DriveTorque = torque; }
		/** Returns the fraction of the total engine torque that drives this wheel. */
		float GetTorqueRatio() const { return TorqueRatio; }

		/** Angular velocity in radians per second. Positive if the wheel rolls forward. */
		float Omega = 0.f;
		/** Current angle of the rolling wheel, in radians. */
		float AngularPosition = 0.f;
		/** Current steering angle, in degrees. */
		float SteeringAngle = 0.f;
		float DriveTorque = 0.f;
		/** Torque of the brakes, in kg cm²/s². It always acts against the rotation of the wheel. */
		float BrakeTorque = 0.f;
		float TorqueRatio = 0.f;
		bool bInContact = false;
		/** Speed in cm/s at which the tire slides over the ground in the rolling direction. */
		float SlipSpeed = 0.f;
		/** Speed in cm/s at which the tire slides to the right. */
		float SkidSpeed = 0.f;
	};
}
