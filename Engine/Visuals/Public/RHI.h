#pragma once

#include "CoreTypes.h"

// Properties of the graphics device. This program uses no graphics device, so the values are taken from FProcessFacts (see Misc/App.h).

struct FTextureMemoryStats
{
	/** Size of the graphics memory, in bytes. -1 if it is unknown. */
	int64 DedicatedVideoMemory = -1;

	bool AreHardwareStatsValid() const { return DedicatedVideoMemory >= 0; }
};

ENGINE_API void RHIGetTextureMemoryStats(FTextureMemoryStats& outStats);
ENGINE_API bool IsRHIDeviceAMD();
