#include "Vehicles/QPSimpleEngineSim.h"

#include "Math/MathUtility.h"

namespace
{
	/** Returns a random value of the range, both ends included. */
	int32 GetBounce(const FInt32Range& range)
	{
		const int32 lower = range.GetLowerBoundValue();
		return FMath::RandRange(lower, FMath::Max(range.GetUpperBoundValue(), lower));
	}
}

FQPSimpleEngineSim::FQPSimpleEngineSim(Chaos::FSimpleEngineConfig* config) : FSimpleEngineSim(config) {}

void FQPSimpleEngineSim::Simulate(float deltaTime)
{
	if (!EngineStarted)
	{
		return;
	}
	const float before = Omega;
	if (FreeRunning)
	{
		const float torque = GetTorqueFromRPM(CurrentRPM, true) * ThrottlePosition;
		const float up = torque / Setup().EngineRevUpMOI * deltaTime;
		const float down = -RPMToOmega(Setup().EngineRevDownRate) * deltaTime;
		Omega += down + ThrottlePosition * (up - down);
	}
	else
	{
		constexpr float Follow = 4.f;
		Omega += (TargetSpeed - Omega) * Follow * deltaTime;
	}
	CurrentRPM = OmegaToRPM(Omega);
	RateOfChange = (Omega - before) / deltaTime;

	// These corrections change the engine speed only in the next step, because CurrentRPM is already calculated.
	constexpr float LimiterMargin = 10.f;
	if (CurrentRPM <= Setup().EngineIdleRPM)
	{
		RateOfChange *= mIdleRevRateBounceFactor;
		Omega = RPMToOmega(Setup().EngineIdleRPM + float(GetBounce(mIdleBounceRange)));
	}
	if (CurrentRPM >= Setup().MaxRPM - LimiterMargin)
	{
		RateOfChange *= mRevLimiterRevRateBounceFactor;
		Omega = RPMToOmega(Setup().MaxRPM - float(GetBounce(mRevLimiterBounceRange)));
	}
}
