#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "LargeFactory.h"
#include "ManyPlayers/BareLine.h"

// A hundred players, spread over six kilometres with 100,000 buildings: what a frame costs the server.

namespace
{
	void HundredPlayers(benchmark::State& state)
	{
		constexpr int32 numPlayers = 100;
		constexpr int32 side = 10;
		constexpr double distance = 60'000;
		FLargeFactory factory(1464.);
		UNetDriver& driver = *factory.Bench.Server->GetNetDriver();
		driver.MaxJoiningFromAddress = numPlayers;
		TArray<TUniquePtr<FBareLine>> lines;
		const auto step = [&]
		{
			const double time = factory.Frame();
			for (const TUniquePtr<FBareLine>& line : lines)
			{
				line->Step();
			}
			return time;
		};
		for (int32 player = 0; player < numPlayers; ++player)
		{
			lines.Add(MakeUnique<FBareLine>(player));
			APawn* pawn = nullptr;
			for (int32 frames = 0; !pawn; ++frames)
			{
				if (frames == 1000)
				{
					state.SkipWithError("A player does not get in");
					return;
				}
				step();
				const UNetConnection* const last =
					driver.ClientConnections.IsValidIndex(player) ? driver.ClientConnections[player].Get() : nullptr;
				pawn = last && last->PlayerController ? last->PlayerController->GetPawn() : nullptr;
			}
			pawn->SetActorLocation(
				FVector((player % side - side / 2 + 0.5) * distance, (player / side - side / 2 + 0.5) * distance, 1000));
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
