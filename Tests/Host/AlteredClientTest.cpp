#include "AlteredClient.h"
#include "Framework/QPGameInstance.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "HostProcess.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Misc/App.h"
#include "Misc/NetworkVersion.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "TestPlayer.h"

#include <cstdlib>
#include <gtest/gtest.h>

/** ALTERED_SECONDS in the environment: how long it goes on in each half. */
static double GetSeconds()
{
	const char* const seconds = std::getenv("ALTERED_SECONDS");
	return seconds ? std::atof(seconds) : 5.;
}

TEST(Host, KeepsItsHeadWhateverAnAlteredClientSends)
{
	constexpr int32 CallsPerFrame = 20;
	constexpr float Frame = 1.f / 30;
	// What a sanitizer keeps of freed memory does not count.
	setenv("ASAN_OPTIONS", "quarantine_size_mb=1:thread_local_quarantine_size_kb=16", false);
	const std::string address = "127.0.0.1:" + std::to_string(FindFreePort());
	FHostProcess server({"-server", "-NoAutoSave", "-port=" + address.substr(address.find(':') + 1)});
	ASSERT_TRUE(server.WaitFor("Others can join")) << server.GetLog();
	FHostProcess ann({"-Login=Ann", address});
	ASSERT_TRUE(server.WaitFor("\"Ann\" (127.0.0.1:")) << server.GetLog();

	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetworkVersion::SetProjectVersion(FApp::GetBuildVersion());
	FNetMachine machine(UQPGameInstance::StaticClass(), false);
	machine.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Mallory")));
	FAlteredClient mallory(machine, 1);
	const FString url(address.c_str());
	int32 numAnswers = 0;
	double slowest = 0.;
	const auto attack = [&](double seconds)
	{
		const double end = FPlatformTime::Seconds() + seconds;
		for (int32 frame = 0; FPlatformTime::Seconds() < end; ++frame)
		{
			const double start = FPlatformTime::Seconds();
			if (!machine.GetWorld() || machine.GetWorld()->GetNetMode() != NM_Client)
			{
				// The server may have thrown her out. She comes again.
				frame % 30 == 0 ? machine.Browse(url + TEXT("?Name=Mallory")) : void();
			}
			else if (machine.GetController())
			{
				mallory.Send(CallsPerFrame);
			}
			machine.Step(Frame);
			if (frame % 15 == 0)
			{
				const std::string question = "Question" + std::to_string(++numAnswers);
				const double asked = FPlatformTime::Seconds();
				server.Say(question);
				ASSERT_TRUE(server.WaitFor("No such command: " + question)) << server.GetLog();
				slowest = FMath::Max(slowest, FPlatformTime::Seconds() - asked);
			}
			FPlatformProcess::Sleep(float(FMath::Max(0., start + Frame - FPlatformTime::Seconds())));
		}
	};
	attack(2.);
	const double before = server.GetMemory();
	attack(GetSeconds());
	const double between = server.GetMemory();
	attack(GetSeconds());
	printf("slowest answer %.0f ms, memory %.0f, %.0f, %.0f MB\n", slowest * 1000, before, between, server.GetMemory());
	EXPECT_NE(server.GetLog().find("Refused "), std::string::npos) << "nobody attacked" << server.GetLog();
	// This build is slow, and others may use the machine.
	EXPECT_LT(slowest, 1.);
	EXPECT_LT(server.GetMemory() - before, 50.);
	EXPECT_EQ(server.GetLog().find("Ann has left"), std::string::npos) << server.GetLog();
	server.Say("quit");
	EXPECT_EQ(server.Wait(), 0) << server.GetLog();
}
