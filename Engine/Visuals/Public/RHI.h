#pragma once

#include "CoreTypes.h"

// Properties of the graphics device. There is none, so the values come from FProcessFacts (Misc/App.h).

struct FTextureMemoryStats
{
	/** In bytes. -1 if unknown. */
	int64 DedicatedVideoMemory = -1;

	bool AreHardwareStatsValid() const { return DedicatedVideoMemory >= 0; }
};

ENGINE_API void RHIGetTextureMemoryStats(FTextureMemoryStats& outStats);
ENGINE_API bool IsRHIDeviceAMD();
