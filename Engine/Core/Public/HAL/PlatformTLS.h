#pragma once

#include "CoreTypes.h"

struct FPlatformTLS
{
	/** Returns an id that is unique among all running threads. Never 0. */
	ENGINE_API static uint32 GetCurrentThreadId();
};
