#pragma once

#include "CoreTypes.h"
#include "Misc/ConfigUtilities.h"

/** Levels of picture quality by group, each a console variable "sg.<Group>", and what this machine can do. */
namespace Scalability
{
	struct FQualityLevels
	{
		/** Percent of the screen's resolution. */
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

		/** -1 until a benchmark ran. */
		float CPUBenchmarkResults = -1.0f;
		float GPUBenchmarkResults = -1.0f;
	};

	/** What the console variables say; groups without one keep their default. */
	ENGINE_API FQualityLevels GetQualityLevels();
	/** Sets the console variables that exist. */
	ENGINE_API void SetQualityLevels(const FQualityLevels& levels);

	/** Nothing is drawn here, so there is nothing to measure: the results are those that tests set, else -1. */
	ENGINE_API FQualityLevels BenchmarkQualityLevels(
		uint32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f);
	ENGINE_API void SetBenchmarkResults(float cpu, float gpu);
}
