// A server's frames with a million moving items on 100,000 belts, beside 100,000 machines that work for a microsecond each, and two
// clients. A line of 4,000 belts gains a belt and loses it again in every second. "worst" is the longest frame, in milliseconds.

#include "BenchFactory.h"
#include "BenchGame.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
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
			ABenchLineBelt* last = nullptr;
			for (int32 index = 0; index < NumBelts; ++index)
			{
				const bool isLong = index < BeltsOfLongLine;
				const bool isFirst = isLong ? index == 0 : index % BeltsOfLine == 0;
				last = AddBelt(isFirst ? nullptr : last, FVector(index % 200 * 1200, index / 200 * 200, 0));
				End = index == BeltsOfLongLine - 1 ? last : End;
			}
		}

		/** Behind another one, and full of items. */
		ABenchLineBelt* AddBelt(ABenchLineBelt* previous, const FVector& location)
		{
			constexpr double Length = 1200;
			const FTransform place(location);
			auto* const belt = Bench.Server->SpawnActorDeferred<ABenchLineBelt>(ABenchLineBelt::StaticClass(), place);
			const FVector course(Length, 0, 0);
			*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
			belt->GetConnection0()->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
			belt->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
			if (previous)
			{
				previous->GetConnection1()->SetConnection(belt->GetConnection0());
			}
			belt->FinishSpawning(place);
			TArray<FConveyorBeltItem> items;
			for (int32 item = 0; item < 10; ++item)
			{
				items.Emplace(FInventoryItem(UQPItemDescriptor::StaticClass()), 1000 - float(item) * 100);
			}
			belt->SetItems(MoveTemp(items));
			return belt;
		}

		ABenchLineBelt* End = nullptr;
	};

	void ServerFrame(benchmark::State& state)
	{
		static FLines& lines = *new FLines;
		while (lines.Bench.Clients.Num() < 2)
		{
			lines.Bench.StartClient();
		}
		// Until they have what is around them.
		for (int32 frame = 0; frame < 600; ++frame)
		{
			lines.Frame();
		}
		ABenchLineBelt* added = nullptr;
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
