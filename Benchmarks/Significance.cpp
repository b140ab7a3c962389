#include "BenchedManager.h"
#include "UObject/ObjectGlobals.h"

#include <benchmark/benchmark.h>

namespace
{
	/** Machines on a square field, 8 m apart. */
	struct FField
	{
		UBenchedManager* Manager = NewObject<UBenchedManager>();
		TArray<UBenchedMachine*> Machines;

		explicit FField(int32 count)
		{
			Manager->AddToRoot();
			const int32 side = FMath::CeilToInt(FMath::Sqrt(double(count)));
			for (int32 index = 0; index < count; ++index)
			{
				UBenchedMachine* const machine = NewObject<UBenchedMachine>();
				machine->Location = FVector(index % side * 800, index / side * 800, 0);
				Machines.Add(machine);
				Manager->RegisterStaticObject(machine, NAME_None, EPostSignificanceType::Sequential);
			}
		}
		~FField()
		{
			for (UBenchedMachine* machine : Machines)
			{
				Manager->RemoveStaticObject(machine);
			}
			Manager->RemoveFromRoot();
		}
	};

	/** Frame in which one player runs at 9 m/s, with 60 frames per second. */
	void UpdateWhileRunning(benchmark::State& state)
	{
		const FField field(int32(state.range(0)));
		FTransform viewpoint(FVector(50000, 50000, 0));
		for (auto _ : state)
		{
			viewpoint.AddToTranslation(FVector(15, 3, 0));
			if (viewpoint.GetLocation().X > 200000)
			{
				viewpoint.SetLocation(FVector(50000, 50000, 0));
			}
			field.Manager->Update(MakeArrayView(&viewpoint, 1));
		}
	}
	BENCHMARK(UpdateWhileRunning)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

	/** Frame in which every object is updated, as after a player joined or was teleported. */
	void UpdateAfterTeleport(benchmark::State& state)
	{
		const FField field(int32(state.range(0)));
		FTransform viewpoint;
		for (auto _ : state)
		{
			viewpoint.SetLocation(FVector(viewpoint.GetLocation().X > 0 ? 0 : 200000, 0, 0));
			field.Manager->Update(MakeArrayView(&viewpoint, 1));
		}
	}
	BENCHMARK(UpdateAfterTeleport)->Arg(100000)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
