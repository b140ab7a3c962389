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
		/** Seconds in neutral during a gear change. */
		float GearChangeTime = 0.4f;
		TArray<float> ForwardRatios;
		TArray<float> ReverseRatios;
		/** Applies to all gears. */
		float FinalDriveRatio = 3.08f;
	};

	/** A gearbox. Gear 0 is neutral, reverse gears are negative. Subclasses can change gears differently. */
	class ENGINE_API FSimpleTransmissionSim : public TVehicleSystem<FSimpleTransmissionConfig>
	{
	public:
		explicit FSimpleTransmissionSim(FSimpleTransmissionConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleTransmissionSim() = default;

		/** Changes to a gear at once, or through neutral, which takes GearChangeTime. */
		virtual void SetGear(int32 gear, bool immediate = false);
		virtual void Simulate(float deltaTime);

		/** Change by one gear, counted from the target gear. */
		void ChangeUp() { SetGear(TargetGear + 1); }
		void ChangeDown() { SetGear(TargetGear - 1); }
		/** Clamps the gear to the existing ones. */
		void CorrectGearInputRange(int32& gear) const;
		/** Returns the engine's revolutions per revolution of the wheels. 0 in neutral, negative in reverse. */
		float GetGearRatio(int32 gear) const;
		/** Returns the torque at the wheels. Negative in reverse. */
		float GetTransmissionTorque(float engineTorque) const { return engineTorque * GetGearRatio(CurrentGear); }

		void SetEngineRPM(float rpm) { EngineRPM = rpm; }
		void SetAllowedToChangeGear(bool allowed) { AllowedToChangeGear = allowed; }
		bool IsCurrentlyChangingGear() const { return CurrentGear != TargetGear; }
		int32 GetCurrentGear() const { return CurrentGear; }
		int32 GetTargetGear() const { return TargetGear; }

		int32 CurrentGear = 0;
		int32 TargetGear = 0;
		/** Seconds until the target gear is engaged. */
		float CurrentGearChangeTime = 0.f;
		float EngineRPM = 0.f;
		bool AllowedToChangeGear = true;
	};
}
