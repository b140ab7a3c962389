#pragma once

#include "CoreMinimal.h"

#include <cmath>

/**
 * Returns the server time that the server rounded to `sent`. In a world that is 200 days old, `sent` differs from that time by up to 1 s.
 *
 * @param expected   exact time that the client expects. If it does not fit, the result is `sent`
 */
inline double RestoreServerTime(float sent, double expected)
{
	const double step = std::nextafter(sent, TNumericLimits<float>::Max()) - sent;
	return FMath::Abs(expected - sent) <= step ? expected : sent;
}
