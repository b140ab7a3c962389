#pragma once

#include "Delegates/Delegate.h"
#include "TransmissionSystem.h"

/** A gearbox that shifts automatically, forward and in reverse, and broadcasts gear changes. */
class VARNHOLT_API FQPSimpleTransmissionSim : public Chaos::FSimpleTransmissionSim
{
public:
	using FSimpleTransmissionSim::FSimpleTransmissionSim;

	void SetGear(int32 gear, bool immediate = false) override;
	void Simulate(float deltaTime) override;

	float GetEngineRPMFromWheelRPMInTargetGear(float wheelRPM) const { return GetGearRatio(TargetGear) * wheelRPM; }

	/** Delegates with the new gear, not always called on the game thread. An immediate change only calls mOnGearChangedImmediate. */
	DECLARE_MULTICAST_DELEGATE_OneParam(FGearChanged, int32);
	FGearChanged mOnGearChangedImmediate;
	FGearChanged mOnGearChangeBegin;
	FGearChanged mOnGearChangeEnd;

private:
	void ShiftAutomatically();
};
