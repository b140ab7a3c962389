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
		/** Seconds in neutral. */
		float GearChangeTime = 0.4f;
		TArray<float> ForwardRatios;
		TArray<float> ReverseRatios;
		/** Counts in all gears. */
		float FinalDriveRatio = 3.08f;
	};

	/** A gearbox: 0 is neutral, the reverse gears are negative. Subclasses may shift in another way. */
	class ENGINE_API FSimpleTransmissionSim : public TVehicleSystem<FSimpleTransmissionConfig>
	{
	public:
		explicit FSimpleTransmissionSim(FSimpleTransmissionConfig* config) : TVehicleSystem(config) {}
		virtual ~FSimpleTransmissionSim() = default;

		/** Through neutral, which takes its time, or at once. */
		virtual void SetGear(int32 gear, bool immediate = false);
		virtual void Simulate(float deltaTime);

		/** One gear from the one that it has or is about to have. */
		void ChangeUp() { SetGear(TargetGear + 1); }
		void ChangeDown() { SetGear(TargetGear - 1); }
		/** To the nearest gear there is. */
		void CorrectGearInputRange(int32& gear) const;
		/** Turns of the engine for one of the wheels: 0 in neutral, negative in reverse. */
		float GetGearRatio(int32 gear) const;
		/** What arrives at the wheels, with the gear's sign. */
		float GetTransmissionTorque(float engineTorque) const { return engineTorque * GetGearRatio(CurrentGear); }

		void SetEngineRPM(float rpm) { EngineRPM = rpm; }
		void SetAllowedToChangeGear(bool allowed) { AllowedToChangeGear = allowed; }
		bool IsCurrentlyChangingGear() const { return CurrentGear != TargetGear; }
		int32 GetCurrentGear() const { return CurrentGear; }
		int32 GetTargetGear() const { return TargetGear; }

		int32 CurrentGear = 0;
		int32 TargetGear = 0;
		/** Seconds until the target gear is in. */
		float CurrentGearChangeTime = 0.f;
		float EngineRPM = 0.f;
		bool AllowedToChangeGear = true;
	};
}
