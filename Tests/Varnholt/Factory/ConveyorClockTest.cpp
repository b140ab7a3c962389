#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Framework/QPGameInstance.h"
#include "NetBench.h"

#include <gtest/gtest.h>

TEST(ConveyorClock, SynchronizesClientsWithTheServer)
{
	FNetBench bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
	bench.Step(64);
	const FNetMachine& ann = bench.AddClient();
	const AQPConveyorChainSubsystem* const server = AQPConveyorChainSubsystem::Get(bench.Server);
	ASSERT_TRUE(bench.StepUntil([&] { return AQPConveyorChainSubsystem::Get(ann) != nullptr; }));
	AQPConveyorChainSubsystem* const client = AQPConveyorChainSubsystem::Get(ann);
	bench.Step(64);
	EXPECT_GT(server->GetServerFactoryTickTime(), 2.f);
	EXPECT_EQ(client->GetClientFactoryTickTime(), 0.f) << "nothing has told it to begin";
	EXPECT_NEAR(client->GetAverageServerTickDeltaTime(), 1.f / 32, 0.02f) << "the time before Ann joined is not a step";

	const auto getAhead = [&] { return client->GetClientFactoryTickTime() - server->GetServerFactoryTickTime(); };
	for (const float ahead : {-1.f, 0.4f, 3.f})
	{
		client->SetClientFactoryTickTime(server->GetServerFactoryTickTime() + ahead);
		bench.Step(8);
		EXPECT_GT(FMath::Abs(getAhead()), 0.1f) << "it takes its time";
		EXPECT_TRUE(bench.StepUntil([&] { return FMath::Abs(getAhead()) <= 0.15f; })) << ahead;
		bench.Step(64);
		EXPECT_LE(FMath::Abs(getAhead()), 0.25f) << ahead;
	}
	EXPECT_NEAR(client->GetAverageServerTickDeltaTime(), 1.f / 32, 0.02f);
}
