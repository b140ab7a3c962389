#pragma once

#include "CoreTypes.h"

struct FPlatformTLS
{
	/** Returns an id that no other running thread has. Never 0. */
	ENGINE_API static uint32 GetCurrentThreadId();
};
