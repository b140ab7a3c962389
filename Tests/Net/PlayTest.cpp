#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "NetBench.h"
#include "PlayActors.h"

#include <gtest/gtest.h>

TEST(Play, ClientsSeeWhatTheServerHasAndCallIt)
{
	FNetBench bench;
	FNetMachine& client = bench.AddClient();
	APlayActor* const actor = bench.Server->SpawnActor<APlayActor>(FVector(7, 0, 0), FRotator::ZeroRotator);
	actor->Value = 3;
	actor->SetOwner(bench.GetConnection(client)->PlayerController);
	actor->ClientTell(TEXT("hello"), actor);
	ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(client, actor) != nullptr; }, 1));
	APlayActor* const copy = bench.FindCopy(client, actor);
	EXPECT_EQ(copy->GetActorLocation(), FVector(7, 0, 0));
	EXPECT_EQ(copy->Events, TArray<FString>({TEXT("Value 3"), TEXT("BeginPlay 3"), TEXT("Tell hello 7")}));
	copy->ServerAsk(5);
	bench.Step(2);
	EXPECT_EQ(actor->Events.Last(), TEXT("Ask 5"));
}
