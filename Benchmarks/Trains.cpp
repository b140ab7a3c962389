// Frame of the whole world, not of the railway alone, while trains of four cars run by their timetables.

#include "BenchGame.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayRing.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "ThreadClock.h"

namespace
{
	/** Railway with 5,000 tracks and 1,000 signals, however many trains drive on it. */
	class FLongLine
	{
	public:
		explicit FLongLine(int32 numTrains) { Ring.AddTrains(numTrains, 4); }

		/** Returns the processor time of this thread in ms. */
		double Step()
		{
			const double begin = GetThreadMilliseconds();
			World.Step(1.f / 30);
			return GetThreadMilliseconds() - begin;
		}
		/** Runs until all trains have started. They search their routes in turns. */
		void Start(int32 seconds)
		{
			for (int32 frame = 0; frame < seconds * 30; ++frame)
			{
				Step();
			}
		}
		void Measure(benchmark::State& state)
		{
			double longest = 0;
			for (auto _ : state)
			{
				const double time = Step();
				longest = FMath::Max(longest, time);
				state.SetIterationTime(time / 1e3);
			}
			double speed = 0;
			for (const AQPTrain* const train : Ring.Trains)
			{
				speed += FMath::Abs(train->GetSimulationData().Velocity) * 0.036 / Ring.Trains.Num();
			}
			state.counters["longest_ms"] = longest;
			state.counters["kmh"] = speed;
		}

		FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}};
		FRailwayRing Ring{World, 50, 0, nullptr, FVector::ZeroVector, 91};
	};
}

static void RunTrains(benchmark::State& state)
{
	FLongLine line(int32(state.range(0)));
	line.Start(60);
	line.Measure(state);
}
BENCHMARK(RunTrains)->Arg(0)->Arg(100)->Arg(250)->Arg(500)->Unit(benchmark::kMillisecond)->Iterations(600)->UseManualTime();

/** All trains are on their way to the same station when a track before it is dismantled. */
static void CutMainLine(benchmark::State& state)
{
	FLongLine line(int32(state.range(0)));
	FRailwayRing& ring = line.Ring;
	for (AQPTrain* const train : ring.Trains)
	{
		ring.Schedule(train, {ring.Stations.Last(), ring.Stations[0]});
	}
	line.Start(60);
	IQPDismantleInterface::Execute_Dismantle(ring.Trunk.Last(100));
	line.Measure(state);
}
BENCHMARK(CutMainLine)->Arg(250)->Arg(500)->Unit(benchmark::kMillisecond)->Iterations(600)->UseManualTime();

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
