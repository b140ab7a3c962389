// Buildings that are stored as records, which means without actors, compared with the same buildings as actors.

#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "EngineUtils.h"
#include "HAL/IConsoleManager.h"
#include "Math/RandomStream.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"

#include <malloc.h>

namespace
{
	using FClock = std::chrono::steady_clock;

	double GetSecondsSince(FClock::time_point start)
	{
		return std::chrono::duration<double>(FClock::now() - start).count();
	}

	/** Returns the memory in use. The process may hold more. */
	double GetMemoryInKiB()
	{
		const struct mallinfo2 info = mallinfo2();
		return double(info.uordblks + info.hblkhd) / 1024;
	}

	TSubclassOf<AQPBuildable> GetFloor()
	{
		return LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
	}

	FRuntimeBuildableInstanceData MakeFloor(int32 index)
	{
		static const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
		FRuntimeBuildableInstanceData floor;
		floor.Transform.SetLocation(FVector(800 * (index % 1000), 800 * (index / 1000), 0));
		floor.BuiltWithRecipe = recipe;
		return floor;
	}

	void Build(UWorld* world, int32 count)
	{
		AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		for (int32 index = 0; index < count; ++index)
		{
			records.AddFromBuildableInstanceData(GetFloor(), MakeFloor(index));
		}
	}

	enum EWork
	{
		Place,
		Find,
		Paint,
		Remove
	};

	/** Changes one building among many. Clears the processor's caches before each change, as the rest of a frame would. */
	void One(benchmark::State& state, EWork work)
	{
		FTestWorld world;
		const int32 count = int32(state.range(0));
		Build(world, count);
		AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		const TSubclassOf<AQPBuildable> floor = GetFloor();
		FRandomStream random(1);
		FFactoryCustomizationData paint;
		TArray<uint8> frame;
		frame.SetNumZeroed(64 << 20);
		TArray<double> times;
		for (auto _ : state)
		{
			int32 index = random.RandHelper(count);
			if (work == Remove)
			{
				index = records.AddFromBuildableInstanceData(floor, MakeFloor(index));
			}
			const FRuntimeBuildableInstanceData place = MakeFloor(index);
			const FInstanceHandle handle = *records.GetRuntimeDataForBuildableClassAndIndex(floor, index)->Handles[0];
			for (int32 byte = 0; byte < frame.Num(); byte += 64)
			{
				++frame[byte];
			}
			const FClock::time_point start = FClock::now();
			switch (work)
			{
			case Place:
				records.AddFromBuildableInstanceData(floor, place);
				break;
			case Find:
				benchmark::DoNotOptimize(records.GetRuntimeDataForHandle(handle));
				break;
			case Paint:
				records.SetCustomizationDataOnInstance(floor, paint, index);
				break;
			case Remove:
				records.RemoveByInstanceIndex(floor, index);
			}
			times.Add(GetSecondsSince(start));
			state.SetIterationTime(times.Last());
		}
		// The median, because other processes on the computer lengthen only some of the samples.
		times.Sort();
		state.counters["median, us"] = times[times.Num() / 2] * 1e6;
	}

	/** Frame of a player who dismantles, with 3,000 walls around: the first frame, which spawns their actors, or a later one. */
	void DismantleMode(benchmark::State& state, bool isFirst)
	{
		FTestWorld world;
		AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		for (int32 index = 0; index < 3000; ++index)
		{
			FRuntimeBuildableInstanceData wall = MakeFloor(0);
			wall.Transform.SetLocation(FVector(index % 15 * 100, index / 15 % 15 * 100, index / 225 * 100));
			records.AddFromBuildableInstanceData(GetFloor(), wall);
		}
		records.AddInstanceConverterInstigator(1150, nullptr, FTransform(FVector(700, 700, 700)));
		world.Step(1.f / 60, isFirst ? 1 : 400);
		for (auto _ : state)
		{
			records.Tick(1.f / 60);
		}
	}

	void AtRest(benchmark::State& state)
	{
		FTestWorld world;
		Build(world, 100000);
		AQPLightweightBuildableSubsystem& records = *AQPLightweightBuildableSubsystem::Get(world);
		for (auto _ : state)
		{
			records.Tick(1.f / 60);
		}
	}

	void BareInstances(benchmark::State& state)
	{
		for (auto _ : state)
		{
			FTestWorld world;
			AActor* const owner = world.Spawn<AActor>();
			UProxmeshDataObject* const data = GetFloor().GetDefaultObject()->GetLightweightInstanceData();
			TArray<FInstanceHandle*> handles;
			const FClock::time_point start = FClock::now();
			for (int32 index = 0; index < state.range(0); ++index)
			{
				AProxmeshManager::SetInstancedStatic(owner, MakeFloor(index).Transform, data, handles, false);
			}
			state.SetIterationTime(GetSecondsSince(start));
		}
	}

	void Load(benchmark::State& state)
	{
		TArray<uint8> saved;
		{
			FTestWorld world;
			Build(world, int32(state.range(0)));
			saved = SaveObject(AQPLightweightBuildableSubsystem::Get(world));
		}
		for (auto _ : state)
		{
			FTestWorld world({.Start = false});
			world->InitializeActorsForPlay(FURL());
			FSaveReader reader(saved);
			AQPLightweightBuildableSubsystem::Get(world)->Serialize(reader);
			const FClock::time_point start = FClock::now();
			AQPLightweightBuildableSubsystem::Get(world)->DispatchBeginPlay();
			state.SetIterationTime(GetSecondsSince(start));
		}
	}

	/** Joins a world of 100,000 floors, with 40 ms delay and 1 % packet loss. */
	void Join(benchmark::State& state, bool asRecords)
	{
		IConsoleVariable* const management = IConsoleManager::Get().FindConsoleVariable(TEXT("QP.AllowLightweightManagement"));
		IConsoleVariable* const perSend =
			IConsoleManager::Get().FindConsoleVariable(TEXT("QP.Lightweight.MaxNumConstructDataPerSend"));
		management->Set(asRecords ? TEXT("1") : TEXT("0"));
		perSend->Set(TEXT("6144"));
		const int32 count = int32(state.range(0));
		for (auto _ : state)
		{
			FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
			const double before = GetMemoryInKiB();
			const TSubclassOf<AQPBuildable> floor = GetFloor();
			for (int32 index = 0; index < count; ++index)
			{
				FRuntimeBuildableInstanceData place = MakeFloor(index);
				// Close together, because actors are replicated only to players who are near enough.
				place.Transform.SetLocation(FVector(index % 317 - 158, index / 317 - 158, 0) * 300);
				FActorSpawnParameters parameters;
				parameters.bDeferConstruction = true;
				AQPBuildable* const building =
					CastChecked<AQPBuildable>(bench.Server->SpawnActor(floor, &place.Transform, parameters));
				building->SetBuiltWithRecipe(place.BuiltWithRecipe);
				building->FinishSpawning(place.Transform);
				if (asRecords && index % 1000 == 0)
				{
					// Spreads the building over several frames, as players would.
					bench.Step();
					CollectGarbage();
				}
			}
			bench.Step(10);
			CollectGarbage();
			state.counters["KiB each"] = (GetMemoryInKiB() - before) / count;

			bench.Network.SetConditions({.Delay = 0.04f, .Loss = 0.01f});
			FNetMachine& client = bench.StartClient(TEXT("?Name=Ann"));
			double longest = 0;
			double seconds = 0;
			const auto hasAll = [&]
			{
				if (!AQPLightweightBuildableSubsystem::Get(client.GetWorld()))
				{
					return false;
				}
				if (!asRecords)
				{
					int32 there = 0;
					for (const AQPBuildable* const building : TActorRange<AQPBuildable>(client, floor))
					{
						there += building != nullptr;
					}
					return there == count;
				}
				const auto records = AQPLightweightBuildableSubsystem::Get(client.GetWorld())->GetRecords(floor);
				return records.Num() == count && records.Last().IsValid();
			};
			for (int32 frame = 0; !(frame % 16 == 0 && hasAll()) && seconds < 1000; ++frame)
			{
				constexpr float delta = 1.f / 32;
				bench.Network.Advance(delta);
				const FClock::time_point start = FClock::now();
				bench.Server.Step(delta);
				longest = FMath::Max(longest, GetSecondsSince(start));
				client.Step(delta);
				seconds += delta;
			}
			state.counters["longest server frame, ms"] = longest * 1000;
			// Game time, which is how long the player waits.
			state.SetIterationTime(seconds);
		}
		management->Set(TEXT("1"));
	}
}

BENCHMARK_CAPTURE(One, Place, Place)->Arg(1000)->Arg(1000000)->UseManualTime()->Iterations(300);
BENCHMARK_CAPTURE(One, Find, Find)->Arg(1000)->Arg(1000000)->UseManualTime()->Iterations(300);
BENCHMARK_CAPTURE(One, Paint, Paint)->Arg(1000)->Arg(1000000)->UseManualTime()->Iterations(300);
BENCHMARK_CAPTURE(One, Remove, Remove)->Arg(1000)->Arg(1000000)->UseManualTime()->Iterations(300);
BENCHMARK_CAPTURE(DismantleMode, First, true)->Iterations(100)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DismantleMode, Then, false)->Unit(benchmark::kMicrosecond);
BENCHMARK(AtRest);
BENCHMARK(BareInstances)->Arg(100000)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Load)->Arg(100000)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Join, Actors, false)->Arg(100000)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Join, Records, true)->Arg(100000)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
