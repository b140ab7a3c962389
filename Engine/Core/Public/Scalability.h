#pragma once

#include "CoreTypes.h"
#include "Misc/ConfigUtilities.h"

/**
 * Levels of graphics quality, and benchmark results of this computer. Each group of quality settings has a console variable "sg.<Group>".
 */
namespace Scalability
{
	struct FQualityLevels
	{
		/** Percentage of the screen's resolution. */
		float ResolutionQuality = 100.0f;
		int32 ViewDistanceQuality = 3;
		int32 AntiAliasingQuality = 3;
		int32 ShadowQuality = 3;
		int32 GlobalIlluminationQuality = 3;
		int32 ReflectionQuality = 3;
		int32 PostProcessQuality = 3;
		int32 TextureQuality = 3;
		int32 EffectsQuality = 3;
		int32 FoliageQuality = 3;
		int32 ShadingQuality = 3;

		/** Results of the benchmark. -1 until a benchmark has run. */
		float CPUBenchmarkResults = -1.0f;
		float GPUBenchmarkResults = -1.0f;
	};

	/** Returns the values of the console variables of all quality groups. A group without a variable has its default value. */
	ENGINE_API FQualityLevels GetQualityLevels();
	/** Sets the console variable of each quality group. Groups without a variable are skipped. */
	ENGINE_API void SetQualityLevels(const FQualityLevels& levels);

	/** Measures nothing. Returns the current levels and the values from SetBenchmarkResults. */
	ENGINE_API FQualityLevels BenchmarkQualityLevels(
		uint32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f);
	ENGINE_API void SetBenchmarkResults(float cpu, float gpu);
}
