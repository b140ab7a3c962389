// A frame of the world while trains run by their time tables, each with four cars: all of it, not the railway's share alone.

#include "BenchGame.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayRing.h"
#include "SampleContent.h"
#include "TestWorld.h"

static void RunTrains(benchmark::State& state)
{
	constexpr float Frame = 1.f / 30;
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	FRailwayRing ring(world, FMath::Max(int32(state.range(0)) / 6 * 2, 2));
	ring.AddTrains(int32(state.range(0)), 4);
	// Until they are on their way.
	world.Step(Frame, 600);
	for (auto _ : state)
	{
		world.Step(Frame);
	}
}
BENCHMARK(RunTrains)->Arg(0)->Arg(60)->Arg(100)->Arg(250)->Unit(benchmark::kMillisecond)->Iterations(600);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
