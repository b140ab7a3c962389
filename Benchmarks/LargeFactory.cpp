#include "LargeFactory.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/NetDriver.h"
#include "SampleContent.h"
#include "UObject/GarbageCollection.h"

#include <malloc.h>

// Server frames and joining in a large factory. "worst" is the server's longest frame in ms.

namespace
{
	/** Shared by all benchmarks and never destroyed, because it takes a second to build. */
	FLargeFactory& GetFactory()
	{
		static FLargeFactory* const factory = new FLargeFactory;
		return *factory;
	}

	/** Server frame without clients. */
	void FrameAlone(benchmark::State& state)
	{
		for (auto _ : state)
		{
			state.SetIterationTime(GetFactory().Frame() / 1000);
		}
	}
	BENCHMARK(FrameAlone)->UseManualTime()->Iterations(300)->Unit(benchmark::kMillisecond);

	/** Adds a client and runs until it has all buildings. Returns the longest server frame in ms. */
	double Join(int32& numFrames)
	{
		FLargeFactory& factory = GetFactory();
		const FNetMachine& client = factory.Bench.StartClient();
		double worst = 0;
		for (int32 numThere = 0; numThere < factory.Buildings.Num(); ++numFrames)
		{
			worst = FMath::Max(worst, factory.Frame());
			while (client.GetController() && numThere < factory.Buildings.Num() &&
				   factory.Bench.FindCopy(client, factory.Buildings[numThere]))
			{
				++numThere;
			}
		}
		return worst;
	}

	/** Joins over a slow connection with packet loss. Most of the time is spent in the client. */
	void JoinAndLeave(benchmark::State& state)
	{
		FLargeFactory& factory = GetFactory();
		FNetBench& bench = factory.Bench;
		bench.Network.SetConditions({.Delay = 0.04f, .Jitter = 0.01f, .Loss = 0.01f});
		const int64 bytesBefore = bench.Network.GetBytesSent();
		int32 numFrames = 0;
		double worst = 0, worstLeaving = 0;
		for (auto _ : state)
		{
			worst = FMath::Max(worst, Join(numFrames));
			state.PauseTiming();
			bench.RemoveClient(*bench.Clients.Last());
			// Returns the client's memory to the system here, because otherwise the server's next frame would have to.
			malloc_trim(0);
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

	/** Server frame with two clients. If busy, each frame builds one floor, dismantles another and paints three buildings. */
	void ServerFrame(benchmark::State& state, bool isBusy)
	{
		FLargeFactory& factory = GetFactory();
		for (int32 numFrames = 0; factory.Bench.Clients.Num() < 2;)
		{
			Join(numFrames);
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

	/** Collects garbage for the server and two clients in one process. One process of a real game needs about a third of that time. */
	void Collect(benchmark::State& state)
	{
		GetFactory();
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
