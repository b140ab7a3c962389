#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "FactoryGraph.h"
#include "NetBench.h"

#include <benchmark/benchmark.h>
#include <chrono>

// Server frame while actors are replicated to clients: time, and bytes sent to all clients together.

namespace
{
	enum ELoad
	{
		Idle,
		/** One in a hundred actors changes in each frame. */
		Changing,
		/** All actors are dormant. */
		Asleep
	};

	void ServerFrame(benchmark::State& state, ELoad load, int32 numActors, int32 numClients)
	{
		using FClock = std::chrono::steady_clock;
		FNetBench bench({.Graph = UFactoryGraph::StaticClass()});
		TArray<ASharedBuilding*> actors;
		for (int32 index = 0; index < numActors; ++index)
		{
			actors.Add(
				bench.Server->SpawnActor<ASharedBuilding>(FVector(index % 10000, index / 10000, 0), FRotator::ZeroRotator));
			if (load == Asleep)
			{
				actors.Last()->SetNetDormancy(DORM_DormantAll);
			}
		}
		for (int32 index = 0; index < numClients; ++index)
		{
			bench.StartClient();
		}
		const auto hasAll = [&]
		{
			for (const TUniquePtr<FNetMachine>& client : bench.Clients)
			{
				if (!client->GetWorld() || !bench.FindCopy(*client, actors.Last()))
				{
					return false;
				}
			}
			return true;
		};
		if (!bench.StepUntil(hasAll, 1000))
		{
			state.SkipWithError("The clients do not get all actors");
			return;
		}
		bench.Step(64);

		int32 next = 0;
		const int64 bytesBefore = bench.Network.GetBytesSent();
		for (auto _ : state)
		{
			for (int32 count = load == Changing ? numActors / 100 : 0; count > 0; --count)
			{
				actors[next++ % numActors]->Progress += 1.f;
			}
			bench.Network.Advance(1.f / 32);
			const auto start = FClock::now();
			bench.Server.Step(1.f / 32);
			state.SetIterationTime(std::chrono::duration<double>(FClock::now() - start).count());
			for (const TUniquePtr<FNetMachine>& client : bench.Clients)
			{
				client->Step(1.f / 32);
			}
		}
		state.counters["bytes"] = double(bench.Network.GetBytesSent() - bytesBefore) / double(state.iterations());
	}
}

BENCHMARK_CAPTURE(ServerFrame, 10000ActorsIdle, Idle, 10000, 8)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ServerFrame, 10000ActorsChanging, Changing, 10000, 8)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ServerFrame, 10000ActorsAsleep, Asleep, 10000, 8)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ServerFrame, 100000ActorsAsleep, Asleep, 100000, 2)->UseManualTime()->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
