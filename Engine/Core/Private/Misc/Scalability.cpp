#include "Scalability.h"
#include "Containers/String.h"
#include "HAL/IConsoleManager.h"

namespace Scalability
{
	namespace
	{
		struct FGroup
		{
			const TCHAR* Variable;
			int32 FQualityLevels::*Level;
		};
		constexpr FGroup Groups[] = {
			{TEXT("sg.ViewDistanceQuality"), &FQualityLevels::ViewDistanceQuality},
			{TEXT("sg.AntiAliasingQuality"), &FQualityLevels::AntiAliasingQuality},
			{TEXT("sg.ShadowQuality"), &FQualityLevels::ShadowQuality},
			{TEXT("sg.GlobalIlluminationQuality"), &FQualityLevels::GlobalIlluminationQuality},
			{TEXT("sg.ReflectionQuality"), &FQualityLevels::ReflectionQuality},
			{TEXT("sg.PostProcessQuality"), &FQualityLevels::PostProcessQuality},
			{TEXT("sg.TextureQuality"), &FQualityLevels::TextureQuality},
			{TEXT("sg.EffectsQuality"), &FQualityLevels::EffectsQuality},
			{TEXT("sg.FoliageQuality"), &FQualityLevels::FoliageQuality},
			{TEXT("sg.ShadingQuality"), &FQualityLevels::ShadingQuality},
		};
		constexpr const TCHAR* ResolutionVariable = TEXT("sg.ResolutionQuality");

		float CpuResults = -1.0f;
		float GpuResults = -1.0f;
	}

	FQualityLevels GetQualityLevels()
	{
		FQualityLevels levels;
		IConsoleManager& console = IConsoleManager::Get();
		for (const FGroup& group : Groups)
		{
			if (const IConsoleVariable* const variable = console.FindConsoleVariable(group.Variable))
			{
				levels.*group.Level = variable->GetInt();
			}
		}
		if (const IConsoleVariable* const variable = console.FindConsoleVariable(ResolutionVariable))
		{
			levels.ResolutionQuality = variable->GetFloat();
		}
		return levels;
	}

	void SetQualityLevels(const FQualityLevels& levels)
	{
		IConsoleManager& console = IConsoleManager::Get();
		for (const FGroup& group : Groups)
		{
			if (IConsoleVariable* const variable = console.FindConsoleVariable(group.Variable))
			{
				variable->Set(levels.*group.Level, ECVF_SetByScalability);
			}
		}
		if (IConsoleVariable* const variable = console.FindConsoleVariable(ResolutionVariable))
		{
			variable->Set(levels.ResolutionQuality, ECVF_SetByScalability);
		}
	}

	FQualityLevels BenchmarkQualityLevels(uint32 workScale, float cpuMultiplier, float gpuMultiplier)
	{
		FQualityLevels levels = GetQualityLevels();
		levels.CPUBenchmarkResults = CpuResults;
		levels.GPUBenchmarkResults = GpuResults;
		return levels;
	}

	void SetBenchmarkResults(float cpu, float gpu)
	{
		CpuResults = cpu;
		GpuResults = gpu;
	}
}
