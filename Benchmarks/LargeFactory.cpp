#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/NetDriver.h"
#include "SampleContent.h"
#include "UObject/GarbageCollection.h"

// The sample game with 100,000 buildings and everything that belongs to them, as a server and those who join it feel it. "worst" is the
// server's longest frame, in milliseconds.

namespace
{
	constexpr int32 NumBuildings = 100'000;

	class FLargeFactory : public FBenchGame
	{
	public:
		/** One for all cases, kept to the end: it takes a second to build. */
		static FLargeFactory& Get()
		{
			static FLargeFactory* const factory = new FLargeFactory;
			return *factory;
		}

		AQPBuildable* Build(UClass* type, const FVector& place)
		{
			const FTransform transform(place);
			AQPBuildable* const building = AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(type, transform);
			building->FinishSpawning(transform);
			return building;
		}

		/** Answers the worst frame until the client has all buildings. */
		double Join(int32& numFrames)
		{
			const FNetMachine& client = Bench.StartClient();
			double worst = 0;
			for (int32 numThere = 0; numThere < Buildings.Num(); ++numFrames)
			{
				worst = FMath::Max(worst, Frame());
				while (client.GetController() && numThere < Buildings.Num() && Bench.FindCopy(client, Buildings[numThere]))
				{
					++numThere;
				}
			}
			return worst;
		}

		TArray<AQPBuildable*> Buildings;
		UClass* Floor;

	private:
		FLargeFactory()
		{
			Content.Write(TEXT("Floors.json"), R"({
				"Mesh_Floor": { "type": "StaticMesh", "BodySetup": { "AggGeom": { "BoxElems": [{ "X": 800, "Y": 800, "Z": 100 }] } } },
				"Build_Floor": { "parent": "QPBuildableFoundation", "mDisplayName": "Floor", "mCanContainLightweightInstances": true,
					"mInstanceDataCDO": { "Instances": [{ "Mesh": "Mesh_Floor" }] } } })");
			const auto load = [](const TCHAR* path) { return LoadClass<AQPBuildable>(nullptr, path); };
			Floor = load(TEXT("/LargeFactory/Build_Floor.Build_Floor_C"));
			UClass* const equipment[] = {load(TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C")),
				load(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C")),
				load(TEXT("/Game/Lights/Build_CeilingLamp.Build_CeilingLamp_C"))};
			// Storeys of a hundred by a hundred floors, with something on three of seven.
			constexpr int32 side = 100;
			for (int32 index = 0; Buildings.Num() < NumBuildings; ++index)
			{
				const FVector place(
					(index % side - side / 2) * 800, (index / side % side - side / 2) * 800, index / side / side * 1200);
				Buildings.Add(Build(Floor, place));
				if (index % 7 < 3)
				{
					Buildings.Add(Build(equipment[index % 7], place + FVector(0, 0, 50)));
				}
			}
			// What was just built has its first frame behind it when the players come.
			Frame();
		}

		const FContentFolder Content{TEXT("/LargeFactory/")};
	};

	/** Over a poor line. Most of the time is that of the client. */
	void JoinAndLeave(benchmark::State& state)
	{
		FLargeFactory& factory = FLargeFactory::Get();
		FNetBench& bench = factory.Bench;
		bench.Network.SetConditions({.Delay = 0.04f, .Jitter = 0.01f, .Loss = 0.01f});
		const int64 bytesBefore = bench.Network.GetBytesSent();
		int32 numFrames = 0;
		double worst = 0, worstLeaving = 0;
		for (auto _ : state)
		{
			worst = FMath::Max(worst, factory.Join(numFrames));
			state.PauseTiming();
			bench.RemoveClient(*bench.Clients.Last());
			while (!bench.Server->GetNetDriver()->ClientConnections.IsEmpty())
			{
				worstLeaving = FMath::Max(worstLeaving, factory.Frame());
			}
			state.ResumeTiming();
		}
		bench.Network.SetConditions({});
		state.counters["worst"] = worst;
		state.counters["worstLeaving"] = worstLeaving;
		state.counters["seconds"] = numFrames * FBenchGame::FrameSeconds / double(state.iterations());
		state.counters["bytesEach"] =
			double(bench.Network.GetBytesSent() - bytesBefore) / double(state.iterations()) / factory.Buildings.Num();
	}
	BENCHMARK(JoinAndLeave)->Iterations(2)->Unit(benchmark::kMillisecond);

	/** With two clients. Busy: in each frame one floor is built, one taken down, and three buildings are painted. */
	void ServerFrame(benchmark::State& state, bool isBusy)
	{
		FLargeFactory& factory = FLargeFactory::Get();
		for (int32 numFrames = 0; factory.Bench.Clients.Num() < 2;)
		{
			factory.Join(numFrames);
		}
		FFactoryCustomizationData paint;
		paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Blue"));
		AQPBuildable* built = nullptr;
		int32 next = 0;
		double worst = 0;
		for (auto _ : state)
		{
			for (int32 count = isBusy ? 3 : 0; count > 0; --count)
			{
				factory.Buildings[next++ % factory.Buildings.Num()]->SetCustomizationData_Native(paint, false);
			}
			if (built)
			{
				IQPDismantleInterface::Execute_Dismantle(built);
			}
			built = isBusy ? factory.Build(factory.Floor, FVector(next % 1000, 0, -5000)) : nullptr;
			const double time = factory.Frame();
			worst = FMath::Max(worst, time);
			state.SetIterationTime(time / 1000);
		}
		state.counters["worst"] = worst;
	}
	BENCHMARK_CAPTURE(ServerFrame, Idle, false)->UseManualTime()->Iterations(1000)->Unit(benchmark::kMillisecond);
	BENCHMARK_CAPTURE(ServerFrame, Busy, true)->UseManualTime()->Iterations(1000)->Unit(benchmark::kMillisecond);

	/** All three worlds at once, so a third of it is what a player feels. */
	void Collect(benchmark::State& state)
	{
		FLargeFactory::Get();
		for (auto _ : state)
		{
			CollectGarbage();
		}
	}
	BENCHMARK(Collect)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
