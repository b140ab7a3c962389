// Server frames with a million moving items on 100,000 belts, 100,000 machines that work for 1 us each, and two clients. Once per second
// a line of 4,000 belts gains a belt and loses it again. "worst" is the longest frame in ms.

#include "BeltLine.h"
#include "BenchFactory.h"
#include "BenchGame.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Items/QPItemDescriptor.h"

namespace
{
	constexpr int32 NumMachines = 100'000;
	constexpr int32 NumBelts = 100'000;
	constexpr int32 BeltsOfLine = 20;
	constexpr int32 BeltsOfLongLine = 4'000;
	constexpr int32 NumFrames = 3 * 60 * 30;

	class FLines : public FBenchGame
	{
	public:
		FLines()
		{
			for (int32 index = 0; index < NumMachines; ++index)
			{
				Bench.Server->SpawnActor<ABenchMachine>(
					FVector(index % 300 * 800, index / 300 * 800, -5000), FRotator::ZeroRotator);
			}
			AQPBuildableConveyorBelt* last = nullptr;
			for (int32 index = 0; index < NumBelts; ++index)
			{
				const bool isLong = index < BeltsOfLongLine;
				const bool isFirst = isLong ? index == 0 : index % BeltsOfLine == 0;
				last = AddBelt(isFirst ? nullptr : last, FVector(index % 200 * 1200, index / 200 * 200, 0));
				End = index == BeltsOfLongLine - 1 ? last : End;
			}
		}

		/** Adds a belt full of items behind `previous`. */
		AQPBuildableConveyorBelt* AddBelt(const AQPBuildableConveyorBelt* previous, const FVector& location)
		{
			return AddFullBelt(
				Bench.Server, ABenchLineBelt::StaticClass(), previous, location, 1200, UQPItemDescriptor::StaticClass(), 10, 100);
		}

		AQPBuildableConveyorBelt* End = nullptr;
	};

	void ServerFrame(benchmark::State& state)
	{
		static FLines& lines = *new FLines;
		while (lines.Bench.Clients.Num() < 2)
		{
			lines.Bench.StartClient();
		}
		// Waits until the clients have received the actors around them.
		for (int32 frame = 0; frame < 600; ++frame)
		{
			lines.Frame();
		}
		AQPBuildableConveyorBelt* added = nullptr;
		int32 frame = 0;
		double worst = 0;
		for (auto _ : state)
		{
			if (++frame % 30 == 0 && added)
			{
				IQPDismantleInterface::Execute_Dismantle(Exchange(added, nullptr));
			}
			else if (frame % 30 == 15)
			{
				added = lines.AddBelt(lines.End, lines.End->GetActorLocation() + FVector(1200, 0, 0));
			}
			const double time = lines.Frame(true);
			worst = FMath::Max(worst, time);
			state.SetIterationTime(time / 1000);
		}
		state.counters["worst"] = worst;
	}
	BENCHMARK(ServerFrame)->UseManualTime()->Iterations(NumFrames)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
