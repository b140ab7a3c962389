#pragma once

#include "EngineSystem.h"
#include "Math/Range.h"

/** An engine that trembles when it idles, and stutters when it comes to its limit. */
class VARNHOLT_API FQPSimpleEngineSim : public Chaos::FSimpleEngineSim
{
public:
	explicit FQPSimpleEngineSim(Chaos::FSimpleEngineConfig* config);

	void Simulate(float deltaTime) override;

	float GetThrottlePosition() const { return ThrottlePosition; }

	/** RPM above idle, and below the highest. */
	FInt32Range mIdleBounceRange;
	FInt32Range mRevLimiterBounceRange;
	/** What is left of the rate of change when it bounces. */
	float mIdleRevRateBounceFactor = 0.f;
	float mRevLimiterRevRateBounceFactor = 0.f;
};
