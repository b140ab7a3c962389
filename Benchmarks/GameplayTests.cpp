// Time in which the gameplay test library builds machines and removes them after a test, compared with doing both by hand.

#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPGameplayTest.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Cheats/QPTestManager.h"
#include "Content/ContentClassBuilder.h"
#include "GameFramework/GameModeBase.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"

namespace
{
	constexpr int32 Side = 100;
	constexpr double Distance = 900;

	template <typename Function>
	void Measure(benchmark::State& state, Function&& function)
	{
		using FClock = std::chrono::steady_clock;
		const FClock::time_point start = FClock::now();
		function();
		state.SetIterationTime(std::chrono::duration<double>(FClock::now() - start).count());
	}

	enum EWork
	{
		Build,
		TakeDown
	};

	class FMachines
	{
	public:
		void BuildByHand()
		{
			AQPBuildableSubsystem& buildings = *AQPBuildableSubsystem::Get(World);
			for (int32 index = 0; index < Side * Side; ++index)
			{
				const FTransform place(FVector(index / Side, index % Side, 0) * Distance);
				Buildings.Add(buildings.BeginSpawnBuildable(Smelter, place));
				Buildings.Last()->FinishSpawning(place);
			}
		}
		void BuildByLibrary()
		{
			UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(
				Smelter, FTransform::Identity, Side, Side, World, Buildings);
		}
		void TakeDownByHand()
		{
			for (AQPBuildable* const building : Buildings)
			{
				IQPDismantleInterface::Execute_Dismantle(building);
				building->Destroy();
			}
		}

		FTestWorld World{{.Map = TEXT("FlatGround"),
			.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
			.Options = TEXT("?QPEnableTestManager")}};
		const TSubclassOf<AQPBuildable> Smelter = LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallSmelter"));
		TArray<AQPBuildable*> Buildings;
	};

	void ByHand(benchmark::State& state, EWork work)
	{
		for (auto _ : state)
		{
			FMachines machines;
			if (work == Build)
			{
				Measure(state, [&] { machines.BuildByHand(); });
				continue;
			}
			machines.BuildByHand();
			machines.World.Step();
			Measure(state, [&] { machines.TakeDownByHand(); });
		}
	}

	void ByTest(benchmark::State& state, EWork work)
	{
		for (auto _ : state)
		{
			FMachines machines;
			const TSubclassOf<UQPGameplayTest> type =
				FContentClassBuilder(TEXT("/Bench/Machines"), UQPGameplayTest::StaticClass())
					.Override(TEXT("K2_OnTestStarted"), [&](UQPGameplayTest*) { machines.BuildByLibrary(); })
					.Load();
			AQPTestManager* const manager = AQPTestManager::Get(machines.World.operator->());
			UQPGameplayTest* test = nullptr;
			const auto start = [&] { test = manager->RunGameplayTest(type); };
			if (work == Build)
			{
				Measure(state, start);
			}
			else
			{
				start();
				machines.World.Step();
				test->Internal_TransitionToState(EQPGameplayTestState::Finished);
				Measure(state, [test] { test->Internal_TransitionToState(EQPGameplayTestState::Ended); });
			}
			UnloadContent(TEXT("/Bench/Machines"));
		}
	}
}

BENCHMARK_CAPTURE(ByHand, Build, Build)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ByTest, Build, Build)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ByHand, TakeDown, TakeDown)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ByTest, TakeDown, TakeDown)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
