// Four clients, each in a process of its own, keep joining and leaving a factory of 50,000 buildings for ten minutes. "longest" is the
// server's longest frame in ms; "walks" is the longest time in s from a client's first packet to its first step.

#include "BenchGame.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "HostProcess.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/NetworkVersion.h"
#include "NetLine.h"
#include "RoomClock.h"
#include "SampleContent.h"

#include <thread>

namespace
{
	/** Hosts the sample game for clients in other processes. */
	class FFactoryHost
	{
	public:
		static constexpr int32 NumBuildings = 50'000;
		static constexpr double FrameSeconds = 1. / 30;

		FFactoryHost()
		{
			// Has to equal the version that the clients take from the game.
			FNetworkVersion::SetProjectVersion(FApp::GetBuildVersion());
			FCommandLine::Set(*FString::Printf(TEXT("-port=%d -NoAutoSave"), Port));
			Machine.Browse(TEXT("FlatGround?listen?MaxPlayers=8"));
			Build();
		}

		void WaitForNextFrame() const { std::this_thread::sleep_until(Due); }
		/** Returns the duration of the frame in ms. */
		double Frame()
		{
			const FClock::time_point begin = FClock::now();
			const double passed = std::chrono::duration<double>(begin - Exchange(Last, begin)).count();
			Due = FMath::Max(Due, begin) + std::chrono::microseconds(int64(FrameSeconds * 1e6));
			++GFrameCounter;
			Machine.Step(float(passed));
			GEngine->FinishFrame(float(passed));
			return std::chrono::duration<double, std::milli>(FClock::now() - begin).count();
		}

		const int Port = FindFreePort();
		FNetMachine Machine{UQPGameInstance::StaticClass(), true};

	private:
		using FClock = std::chrono::steady_clock;

		/** Builds floors in several stories, with a container, a smelter or a lamp on each floor. */
		void Build()
		{
			UClass* const floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
			UClass* const equipment[] = {LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallContainer")),
				LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallSmelter")),
				LoadSample<AQPBuildable>(TEXT("Lights/Build_CeilingLamp"))};
			constexpr int32 side = 60;
			for (int32 index = 0; index < NumBuildings / 2; ++index)
			{
				const FVector place(
					(index % side - side / 2) * 800, (index / side % side - side / 2) * 800, 1000 + index / side / side * 1200);
				Build(floor, place);
				Build(equipment[index % 3], place + FVector(0, 0, 50));
			}
		}
		void Build(UClass* type, const FVector& place)
		{
			const FTransform transform(place);
			AQPBuildableSubsystem::Get(Machine)->BeginSpawnBuildable(type, transform)->FinishSpawning(transform);
		}

		FClock::time_point Last = FClock::now();
		FClock::time_point Due = Last;
	};

	/** A client that keeps joining, walking a step, staying for a while and leaving. */
	class FGuest
	{
	public:
		FGuest(FFactoryHost& host, int32 number)
			: Host(host), Name("Guest" + std::to_string(number)), Key("WASD"[number]), Pause(number * 5.)
		{
		}

		/** Called once per frame. */
		void Live()
		{
			Pause -= FFactoryHost::FrameSeconds;
			if (Program)
			{
				Program->Listen(0);
			}
			if (Pause > 0)
			{
				return;
			}
			if (!Program)
			{
				Program = MakeUnique<FHostProcess>(
					std::vector<std::string>{"127.0.0.1:" + std::to_string(Host.Port), "-Login=" + Name});
				Start = FVector::ZeroVector;
				State = EState::Comes;
			}
			else if (State == EState::Comes)
			{
				constexpr double BetweenTries = 0.25;
				Pause = BetweenTries;
				Program->Say(std::string("Press Hold ") + Key + " 0.2");
				LookWhetherWalking();
			}
			else if (State == EState::Stays)
			{
				constexpr double ForGoodbyes = 3;
				Pause = ForGoodbyes;
				State = EState::Leaves;
				Program->Say("quit");
			}
			else
			{
				Program.Reset();
			}
		}

		int32 NumVisits = 0;
		double LongestWait = 0;

	private:
		enum class EState : uint8
		{
			Comes,
			Stays,
			Leaves
		};

		void LookWhetherWalking()
		{
			for (const UNetConnection* connection : Host.Machine->GetNetDriver()->ClientConnections)
			{
				const APlayerController* const player = connection->PlayerController;
				const APawn* const body = player ? player->GetPawn() : nullptr;
				if (!body || !player->PlayerState || player->PlayerState->GetPlayerName() != FString(Name.c_str()))
				{
					continue;
				}
				const FVector place = body->GetActorLocation() * FVector(1, 1, 0);
				Start = Start.IsZero() ? place : Start;
				constexpr double Step = 50;
				if (FVector::Dist(place, Start) > Step)
				{
					constexpr double StaysFor = 15;
					State = EState::Stays;
					Pause = StaysFor;
					++NumVisits;
					LongestWait = FMath::Max(LongestWait, connection->GetLine().GetAge());
				}
			}
		}

		FFactoryHost& Host;
		const std::string Name;
		/** Each client walks in another direction, because all start at the same place and would block each other. */
		const char Key;
		TUniquePtr<FHostProcess> Program;
		double Pause;
		FVector Start;
		EState State = EState::Comes;
	};

	void ServerFrame(benchmark::State& state)
	{
		FFactoryHost host;
		TArray<TUniquePtr<FGuest>> guests;
		for (int32 number = 0; number < 4; ++number)
		{
			guests.Add(MakeUnique<FGuest>(host, number));
		}
		for (int32 frame = 0; frame < 60; ++frame)
		{
			host.WaitForNextFrame();
			host.Frame();
		}
		FRoomClock clock;
		double longest = 0;
		int32 numLong = 0;
		for (auto _ : state)
		{
			host.WaitForNextFrame();
			clock.BeginFrame();
			const double time = host.Frame();
			clock.EndFrame();
			longest = FMath::Max(longest, time);
			numLong += time > 1000 * FFactoryHost::FrameSeconds;
			state.SetIterationTime(time / 1000);
			for (const TUniquePtr<FGuest>& guest : guests)
			{
				guest->Live();
			}
		}
		state.counters["longest"] = longest;
		state.counters["over33"] = numLong;
		for (const TUniquePtr<FGuest>& guest : guests)
		{
			state.counters["visits"] += guest->NumVisits;
			state.counters["walks"] = FMath::Max(double(state.counters["walks"]), guest->LongestWait);
		}
		clock.Print();
	}
	BENCHMARK(ServerFrame)->UseManualTime()->Iterations(18000)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
