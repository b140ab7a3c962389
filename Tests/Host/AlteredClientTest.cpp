#include "AlteredClient.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Framework/QPGameInstance.h"
#include "HAL/PlatformTime.h"
#include "HostProcess.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/NetworkVersion.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "TestConditions.h"
#include "TestPlayer.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <memory>
#include <sstream>

/** Returns the duration of each half of the test, in seconds. Can be set with the environment variable ALTERED_SECONDS. */
static double GetSeconds()
{
	const char* const seconds = std::getenv("ALTERED_SECONDS");
	return seconds ? std::atof(seconds) : 5.;
}

namespace
{
	/** A server on which Ann plays while Mallory's altered client calls every server function. */
	class FAttack
	{
	public:
		FAttack();
		/** Attacks until the server has refused a call, and then for this time. Meanwhile, the server's console has to answer questions. */
		void Go(double seconds);
		/** Moves all players to another map, and continues until Ann is there. */
		void Travel(const std::string& map);
		/** Checks response times, memory (in MB) and that Ann has stayed in the game. Then ends the server. */
		void End(const std::vector<double>& memory);

	private:
		static std::string FindAddress();
		void Step();
		/** Returns false if the condition does not hold within five minutes. */
		template <typename Condition>
		bool GoOnUntil(const Condition& condition);
		bool HasSaid(const std::string& text, size_t start) const
		{
			return Server.GetLog().find(text, start) != std::string::npos;
		}
		/** Returns how often the server has logged this about Ann. */
		int32 CountNews(const char* what) const;

		const std::string Address = FindAddress();

	public:
		FHostProcess Server;

	private:
		std::unique_ptr<FHostProcess> Ann;
		FNetMachine Machine;
		FAlteredClient Mallory;
		int32 NumFrames = 0;
		int32 NumTravels = 0;
		bool IsTravelling = false;
		double SlowestTravel = 0.;
		double SlowestAnswer = 0.;
		int32 NumQuestions = 0;
	};
}

std::string FAttack::FindAddress()
{
	setenv("ASAN_OPTIONS", KeepLittleFreedMemory, false);
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetworkVersion::SetProjectVersion(FApp::GetBuildVersion());
	// Only Mallory's connection follows the test conditions, because the server and Ann are separate programs.
	const FLineConditions& line = FTestConditions::Get().Line;
	FCommandLine::Append(
		FString::Printf(TEXT(" -PktLag=%f -PktJitter=%f -PktLoss=%f"), line.Delay * 1000, line.Jitter * 1000, line.Loss * 100));
	return "127.0.0.1:" + std::to_string(FindFreePort());
}

FAttack::FAttack()
	: Server({"-server", "-NoAutoSave", "-port=" + Address.substr(Address.find(':') + 1)})
	, Machine(UQPGameInstance::StaticClass(), false)
	, Mallory(Machine, 1)
{
	EXPECT_TRUE(Server.WaitFor("Others can join")) << Server.GetLog();
	Ann = std::make_unique<FHostProcess>(std::vector<std::string>{"-Login=Ann", Address});
	EXPECT_TRUE(Server.WaitFor("\"Ann\" (127.0.0.1:")) << Server.GetLog();
	Machine.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Mallory")));
}

void FAttack::Step()
{
	constexpr int32 CallsPerFrame = 20;
	constexpr float Frame = 1.f / 30;
	const double end = FPlatformTime::Seconds() + Frame;
	if (!Machine.GetWorld() || Machine.GetWorld()->GetNetMode() != NM_Client)
	{
		// The server may have kicked Mallory. She joins again.
		NumFrames % 30 == 0 ? Machine.Browse(FString(Address.c_str()) + TEXT("?Name=Mallory")) : void();
	}
	else if (Machine.GetController())
	{
		Mallory.Send(CallsPerFrame);
	}
	Machine.Step(Frame);
	FinishTestFrame(Frame);
	if (++NumFrames % 15 == 0 && !IsTravelling)
	{
		const std::string question = "Question" + std::to_string(++NumQuestions);
		const double asked = Server.GetWork();
		Server.Say(question);
		EXPECT_TRUE(Server.WaitFor("There is no command \"" + question + "\"")) << Server.GetLog();
		SlowestAnswer = FMath::Max(SlowestAnswer, Server.GetWork() - asked);
	}
	Ann->Listen(0);
	Server.Listen(int32(FMath::Max(0., end - FPlatformTime::Seconds()) * 1000));
}

template <typename Condition>
bool FAttack::GoOnUntil(const Condition& condition)
{
	const double end = FPlatformTime::Seconds() + 300.;
	while (!condition() && FPlatformTime::Seconds() < end)
	{
		Step();
	}
	return condition();
}

void FAttack::Go(double seconds)
{
	EXPECT_TRUE(GoOnUntil([this] { return HasSaid("Refused ", 0); })) << "nobody attacks" << Server.GetLog();
	const double end = FPlatformTime::Seconds() + seconds;
	while (FPlatformTime::Seconds() < end)
	{
		Step();
	}
}

void FAttack::Travel(const std::string& map)
{
	const double start = FPlatformTime::Seconds();
	const size_t where = Server.GetLog().size();
	const int32 numJoined = CountNews("has joined");
	IsTravelling = true;
	Server.Say("Travel " + map);
	EXPECT_TRUE(GoOnUntil([&] { return HasSaid("Others can join", where); })) << Server.GetLog();
	Server.Say("Arrived");
	EXPECT_TRUE(GoOnUntil([&] { return HasSaid("There is no command \"Arrived", where); })) << Server.GetLog();
	IsTravelling = false;
	SlowestTravel = FMath::Max(SlowestTravel, FPlatformTime::Seconds() - start);
	++NumTravels;
	EXPECT_TRUE(GoOnUntil([&] { return CountNews("has joined") > numJoined; })) << Server.GetLog() << Ann->GetLog();
}

int32 FAttack::CountNews(const char* what) const
{
	int32 count = 0;
	std::istringstream log(Server.GetLog());
	for (std::string line; std::getline(log, line);)
	{
		count += line.find("\"Ann\" (") != std::string::npos && line.find(what) != std::string::npos;
	}
	return count;
}

void FAttack::End(const std::vector<double>& memory)
{
	printf("%d travels, the slowest in %.1f s; slowest answer after %.0f ms of work; memory", NumTravels, SlowestTravel,
		SlowestAnswer * 1000);
	for (const double megabytes : memory)
	{
		printf(" %.0f", megabytes);
	}
	printf(" MB\n");
	// Generous limits, because the test build is slow.
	EXPECT_LT(SlowestAnswer, 3.);
	EXPECT_LT(memory.back() - memory.front(), 50.);
	EXPECT_EQ(CountNews("has left") + CountNews("was kicked"), NumTravels) << Server.GetLog();
	Server.Say("quit");
	EXPECT_EQ(Server.Wait(), 0) << Server.GetLog();
}

TEST(Host, StaysResponsiveWhileAnAlteredClientAttacks)
{
	FAttack attack;
	attack.Go(2.);
	std::vector<double> memory = {attack.Server.GetMemory()};
	for (int32 half = 0; half < 2; ++half)
	{
		attack.Go(GetSeconds());
		memory.push_back(attack.Server.GetMemory());
	}
	attack.End(memory);
}

TEST(Host, ChangesMapsForAllWhileAnAlteredClientAttacks)
{
	FAttack attack;
	const auto travelRound = [&attack]
	{
		for (const char* const map : {"Grove", "Camp"})
		{
			attack.Travel(map);
			attack.Go(1.);
		}
	};
	// From now on, both maps are in memory.
	travelRound();
	std::vector<double> memory = {attack.Server.GetMemory()};
	const double end = FPlatformTime::Seconds() + GetSeconds();
	do
	{
		travelRound();
		memory.push_back(attack.Server.GetMemory());
	} while (FPlatformTime::Seconds() < end);
	attack.End(memory);
}
