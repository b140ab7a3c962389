#include "Vehicles/QPSimpleTransmissionSim.h"

#include "Math/MathUtility.h"

void FQPSimpleTransmissionSim::SetGear(int32 gear, bool immediate)
{
	CorrectGearInputRange(gear);
	TargetGear = gear;
	if (TargetGear == CurrentGear)
	{
		return;
	}
	if (!immediate && Setup().GearChangeTime != 0)
	{
		CurrentGear = 0;
		CurrentGearChangeTime = Setup().GearChangeTime;
		mOnGearChangeBegin.Broadcast(TargetGear);
	}
	else
	{
		CurrentGear = TargetGear;
		mOnGearChangedImmediate.Broadcast(TargetGear);
	}
}

void FQPSimpleTransmissionSim::Simulate(float deltaTime)
{
	const bool isSettled = CurrentGear == TargetGear && CurrentGearChangeTime <= 0;
	if (Setup().TransmissionType == Chaos::Automatic && isSettled && AllowedToChangeGear)
	{
		ShiftAutomatically();
	}
	if (CurrentGear != TargetGear || CurrentGearChangeTime > 0)
	{
		CurrentGearChangeTime -= deltaTime;
		if (CurrentGearChangeTime <= 0)
		{
			CurrentGearChangeTime = 0.f;
			CurrentGear = TargetGear;
			mOnGearChangeEnd.Broadcast(TargetGear);
		}
	}
}

/** Shifts up at high RPM and down at low RPM, also in reverse. Never shifts from first gear to neutral. */
void FQPSimpleTransmissionSim::ShiftAutomatically()
{
	const bool isForward = CurrentGear > 0;
	if (EngineRPM >= Setup().ChangeUpRPM)
	{
		isForward ? ChangeUp() : ChangeDown();
	}
	else if (EngineRPM <= Setup().ChangeDownRPM && FMath::Abs(CurrentGear) >= 2)
	{
		isForward ? ChangeDown() : ChangeUp();
	}
}
