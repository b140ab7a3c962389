#pragma once

#include "EngineSystem.h"
#include "Math/Range.h"

/** An engine whose speed fluctuates at idle and at the rev limiter. */
class VARNHOLT_API FQPSimpleEngineSim : public Chaos::FSimpleEngineSim
{
public:
	explicit FQPSimpleEngineSim(Chaos::FSimpleEngineConfig* config);

	void Simulate(float deltaTime) override;

	float GetThrottlePosition() const { return ThrottlePosition; }

	/** Random offsets in RPM: above the idle speed, and below the maximum speed. */
	FInt32Range mIdleBounceRange;
	FInt32Range mRevLimiterBounceRange;
	/** Factors on the rate of change when the engine speed bounces. */
	float mIdleRevRateBounceFactor = 0.f;
	float mRevLimiterRevRateBounceFactor = 0.f;
};
