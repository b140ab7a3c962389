#include "TestConditions.h"

#include "Engine/Engine.h"
#include "Engine/World.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <string_view>

namespace
{
	FTestConditions Current;

	constexpr double SecondsPerDay = 86400.;

	double ReadNumber(const char* variable)
	{
		const char* const text = std::getenv(variable);
		return text ? std::atof(text) : 0.;
	}

	/** Returns 0 for clients and loaded saves, because their clocks always begin at 0. */
	double FindFirstTime(const UWorld& world)
	{
		return world.IsServer() && !world.URL.HasOption(TEXT("loadgame")) ? Current.WorldAge : 0.;
	}

	class FConditionSetter : public testing::EmptyTestEventListener
	{
		void OnTestStart(const testing::TestInfo& test) override
		{
			const bool isExact = std::string_view(test.name()).starts_with("EXACT_");
			Current = isExact ? FTestConditions() : Chosen;
		}

		const FTestConditions Chosen{
			// In the units of the host's switches -PktLag, -PktJitter and -PktLoss: milliseconds and percent
			.Line = {.Delay = float(ReadNumber("PKT_LAG") / 1000),
				.Jitter = float(ReadNumber("PKT_JITTER") / 1000),
				.Loss = float(ReadNumber("PKT_LOSS") / 100)},
			.Seed = uint32(ReadNumber("PKT_SEED")) + 1,
			.WorldAge = ReadNumber("WORLD_DAYS") * SecondsPerDay,
			.CollectsGarbageInEachFrame = ReadNumber("GC_EACH_FRAME") != 0.,
		};
	};
}

const FTestConditions& FTestConditions::Get()
{
	return Current;
}

void SetUpConditions()
{
	UWorld::FindFirstTime = &FindFirstTime;
	testing::UnitTest::GetInstance()->listeners().Append(new FConditionSetter);
}

void FinishTestFrame(float deltaSeconds)
{
	if (Current.CollectsGarbageInEachFrame)
	{
		GEngine->CollectGarbageSoon();
	}
	GEngine->FinishFrame(deltaSeconds);
}
