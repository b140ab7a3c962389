#pragma once

#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Framework/QPGameInstance.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "TemporaryFolder.h"

#include <benchmark/benchmark.h>
#include <chrono>

/** The sample game on a server, with its clients. */
class FBenchGame
{
public:
	static constexpr float FrameSeconds = 1.f / 30;

	FBenchGame() { IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"))->Set(true); }

	/** Returns the server's time in ms. With `countsEnd`, includes the end of the frame, which server and clients share in this process. */
	double Frame(bool countsEnd = false)
	{
		++GFrameCounter;
		Bench.Network.Advance(FrameSeconds);
		double time = Measure([this] { Bench.Server.Step(FrameSeconds); });
		for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
		{
			client->Step(FrameSeconds);
		}
		const double end = Measure([] { GEngine->FinishFrame(FrameSeconds); });
		return countsEnd ? time + end : time;
	}

	FNetBench Bench{
		{.Map = TEXT("FlatGround"), .Options = TEXT("?MaxPlayers=128"), .GameInstance = UQPGameInstance::StaticClass()}};

private:
	template <typename Function>
	static double Measure(Function&& function)
	{
		using FClock = std::chrono::steady_clock;
		const FClock::time_point start = FClock::now();
		function();
		return std::chrono::duration<double, std::milli>(FClock::now() - start).count();
	}
};

/** Body of `main` for benchmarks of the sample game. Saved files go to a temporary folder. */
inline void RunGameBenchmarks(int argc, char** argv)
{
	benchmark::Initialize(&argc, argv);
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	benchmark::RunSpecifiedBenchmarks();
}
