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

	/** Random RPM that are added to the idle speed while the engine idles. */
	FInt32Range mIdleBounceRange;
	/** Random RPM that are subtracted from the maximum speed when the engine reaches it. */
	FInt32Range mRevLimiterBounceRange;
	/** RateOfChange is multiplied by this factor while the engine idles. */
	float mIdleRevRateBounceFactor = 0.f;
	/** RateOfChange is multiplied by this factor while the engine runs at its maximum speed. */
	float mRevLimiterRevRateBounceFactor = 0.f;
};
