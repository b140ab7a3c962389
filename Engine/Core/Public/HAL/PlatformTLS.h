#pragma once

#include "CoreTypes.h"

struct FPlatformTLS
{
	/** A number that no other living thread has; never 0. */
	ENGINE_API static uint32 GetCurrentThreadId();
};
