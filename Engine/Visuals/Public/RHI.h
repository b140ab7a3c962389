#pragma once

#include "CoreTypes.h"

// What this machine's graphics device says of itself. There is none: the answers are those of FProcessFacts (Misc/App.h).

struct FTextureMemoryStats
{
	/** Bytes; -1 when nobody knows. */
	int64 DedicatedVideoMemory = -1;

	bool AreHardwareStatsValid() const { return DedicatedVideoMemory >= 0; }
};

ENGINE_API void RHIGetTextureMemoryStats(FTextureMemoryStats& outStats);
ENGINE_API bool IsRHIDeviceAMD();
