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

/** The sample game on a server, with those who join it. */
class FBenchGame
{
public:
	static constexpr float FrameSeconds = 1.f / 30;

	FBenchGame() { IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"))->Set(true); }

	/** Answers how many milliseconds the server took; if wanted with the end of the frame, which all machines share here. */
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

/** The whole of `main` for those who play the sample game. It leaves nothing among the user's files. */
inline void RunGameBenchmarks(int argc, char** argv)
{
	benchmark::Initialize(&argc, argv);
	ProcessNewlyLoadedUObjects();
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	benchmark::RunSpecifiedBenchmarks();
}
