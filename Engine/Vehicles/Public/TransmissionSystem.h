#pragma once

#include "Containers/Array.h"
#include "VehicleSystemTemplate.h"

namespace Chaos
{
	enum ETransmissionType : uint8
	{
		Manual,
		Automatic
	};

	struct FSimpleTransmissionConfig
	{
		ETransmissionType TransmissionType = Automatic;
		float ChangeUpRPM = 4500.f;
		float ChangeDownRPM = 2000.f;
		/** Duration of a gear change, in seconds. The engine does not drive the wheels during this time. */
		float GearChangeTime = 0.4f;
		TArray<float> ForwardRatios;
		TArray<float> ReverseRatios;
		/** Gear ratio of the axle. The ratio of each gear is multiplied by this value. */
		float FinalDriveRatio = 3.08f;
	};

	/** Simulates a gearbox. Gear 0 is neutral, and reverse gears are negative. Subclasses can override the functions that change gears. */
	class ENGINE_API FSimpleTransmissionSim : public TVehicleSystem<FSimpleTransmissionConfig>
	{
	public:
		explicit FSimpleTransmissionSim(FSimpleTransmissionConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleTransmissionSim() = default;

		/** Changes to another gear. Without `immediate`, the gearbox first stays in neutral for GearChangeTime seconds. */
		virtual void SetGear(int32 gear, bool immediate = false);
		virtual void Simulate(float deltaTime);

		void ChangeUp() { SetGear(TargetGear + 1); }
		void ChangeDown() { SetGear(TargetGear - 1); }
		/** Changes the number to the nearest gear that exists. */
		void CorrectGearInputRange(int32& gear) const;
		/** Returns the number of engine revolutions for each revolution of the wheels. Negative for reverse gears, and 0 for neutral. */
		float GetGearRatio(int32 gear) const;
		/** Converts the engine's torque to the torque at the wheels. Negative in a reverse gear, and 0 in neutral. */
		float GetTransmissionTorque(float engineTorque) const { return engineTorque * GetGearRatio(CurrentGear); }

		void SetEngineRPM(float rpm) { EngineRPM = rpm; }
		void SetAllowedToChangeGear(bool allowed) { AllowedToChangeGear = allowed; }
		bool IsCurrentlyChangingGear() const { return CurrentGear != TargetGear; }
		int32 GetCurrentGear() const { return CurrentGear; }
		int32 GetTargetGear() const { return TargetGear; }

		int32 CurrentGear = 0;
		int32 TargetGear = 0;
		/** Seconds until the new gear is engaged. 0 if no gear change is in progress. */
		float CurrentGearChangeTime = 0.f;
		float EngineRPM = 0.f;
		bool AllowedToChangeGear = true;
	};
}
