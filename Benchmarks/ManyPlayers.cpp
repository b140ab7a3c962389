#include "BarePlayers.h"
#include "LargeFactory.h"

// Server frame with 100 players, spread over six kilometers with 100,000 buildings.

namespace
{
	void HundredPlayers(benchmark::State& state)
	{
		constexpr int32 numPlayers = 100;
		constexpr int32 side = 10;
		constexpr double distance = 60'000;
		FLargeFactory factory(1464.);
		FBarePlayers players(factory, numPlayers);
		const auto step = [&]
		{
			const double time = factory.Frame();
			players.Step();
			return time;
		};
		for (int32 player = 0; player < numPlayers; ++player)
		{
			if (!players.Join(
					FVector((player % side - side / 2 + 0.5) * distance, (player / side - side / 2 + 0.5) * distance, 1000)))
			{
				state.SkipWithError("A player does not get in");
				return;
			}
		}
		double worst = 0;
		for (int32 frames = 0; frames < 600; ++frames)
		{
			worst = FMath::Max(worst, step());
		}
		state.counters["worstBefore"] = worst;
		worst = 0;
		for (auto _ : state)
		{
			const double time = step();
			worst = FMath::Max(worst, time);
			state.SetIterationTime(time / 1000);
		}
		state.counters["worst"] = worst;
	}
	BENCHMARK(HundredPlayers)->UseManualTime()->Iterations(300)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
