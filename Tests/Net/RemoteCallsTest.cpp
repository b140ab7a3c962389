#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "HAL/IConsoleManager.h"
#include "NetBench.h"
#include "PlayActors.h"
#include "Rooted.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Where the bodies of remote functions run, in which order, and with which arguments

namespace
{
	using FEvents = TArray<FString>;

	class RemoteCalls : public testing::Test
	{
	protected:
		/** Waits after setting the owner, because a client has to be told of it. */
		APlayActor* Spawn(const FNetMachine* owner = nullptr)
		{
			APlayActor* const actor = Bench.Server->SpawnActor<APlayActor>();
			if (owner)
			{
				actor->SetOwner(
					owner == &Bench.Server ? Bench.Server.GetController() : Bench.GetConnection(*owner)->PlayerController.Get());
			}
			Bench.Settle(2);
			return actor;
		}

		FNetBench Bench{{.IsDedicated = false}};
		FNetMachine& First = Bench.AddClient();
		FNetMachine& Second = Bench.AddClient();
	};
}

TEST_F(RemoteCalls, RunOnServerOwnerOrAllClientsAsDeclared)
{
	struct FCase
	{
		const TCHAR* Owner;
		const TCHAR* Caller;
		const TCHAR* Function;
		/** Names of the server and clients that run the body of the function. */
		const TCHAR* Expected;
	};
	const FCase cases[] = {
		{TEXT("Nobody"), TEXT("Server"), TEXT("Server"), TEXT("Server")},
		{TEXT("Nobody"), TEXT("Server"), TEXT("Client"), TEXT("")},
		{TEXT("Nobody"), TEXT("Server"), TEXT("All"), TEXT("Server First Second")},
		{TEXT("Server"), TEXT("Server"), TEXT("Client"), TEXT("Server")},
		{TEXT("First"), TEXT("Server"), TEXT("Server"), TEXT("Server")},
		{TEXT("First"), TEXT("Server"), TEXT("Client"), TEXT("First")},
		{TEXT("First"), TEXT("Server"), TEXT("All"), TEXT("Server First Second")},
		{TEXT("First"), TEXT("First"), TEXT("Server"), TEXT("Server")},
		{TEXT("First"), TEXT("First"), TEXT("Client"), TEXT("First")},
		{TEXT("First"), TEXT("First"), TEXT("All"), TEXT("First")},
		{TEXT("First"), TEXT("Second"), TEXT("Server"), TEXT("")},
		{TEXT("First"), TEXT("Second"), TEXT("Client"), TEXT("Second")},
		{TEXT("First"), TEXT("Second"), TEXT("All"), TEXT("Second")},
	};
	const TPair<const TCHAR*, const FNetMachine*> machines[] = {
		{TEXT("Server"), &Bench.Server}, {TEXT("First"), &First}, {TEXT("Second"), &Second}};
	const auto find = [&](FStringView name) -> const FNetMachine*
	{
		for (const auto& [known, machine] : machines)
		{
			if (name == known)
			{
				return machine;
			}
		}
		return nullptr;
	};
	for (const FCase& test : cases)
	{
		SCOPED_TRACE(FString::Printf(TEXT("%s calls %s, which belongs to %s"), test.Caller, test.Function, test.Owner));
		APlayActor* const original = Spawn(find(test.Owner));
		const auto getCopy = [&](const FNetMachine* machine)
		{ return machine == &Bench.Server ? original : Bench.FindCopy(*machine, original); };
		APlayActor* const called = getCopy(find(test.Caller));
		const int32 before = called->Events.Num();
		const bool isHere = FStringView(test.Expected).Contains(test.Caller);
		if (FStringView(test.Function) == TEXT("Server"))
		{
			called->ServerAsk(1);
		}
		else if (FStringView(test.Function) == TEXT("Client"))
		{
			called->ClientTell(TEXT("x"), nullptr);
		}
		else
		{
			called->AddToAll(1);
		}
		// A call that runs locally runs at once.
		EXPECT_EQ(called->Events.Num() > before || called->Sum > 0, isHere);
		Bench.Settle(2);
		TArray<FString> ran;
		for (const auto& [name, machine] : machines)
		{
			const APlayActor* const copy = getCopy(machine);
			if (copy->Sum > 0 || copy->Events.Last().StartsWith(TEXT("Ask")) || copy->Events.Last().StartsWith(TEXT("Tell")))
			{
				ran.Add(name);
			}
		}
		EXPECT_EQ(FString::Join(ran, TEXT(" ")), test.Expected);
	}
	FTestWorld alone;
	APlayActor* const actor = alone.Spawn<APlayActor>();
	actor->ServerAsk(1);
	actor->ClientTell(TEXT("x"), nullptr);
	actor->AddToAll(2);
	EXPECT_EQ(actor->Events.Num(), 3);
	EXPECT_EQ(actor->Sum, 2);
}

TEST(CosmeticCalls, AreIgnoredOnDedicatedServers)
{
	for (const bool isDedicated : {true, false})
	{
		FNetBench bench({.IsDedicated = isDedicated});
		const FNetMachine& client = bench.AddClient();
		APlayActor* const actor = bench.Server->SpawnActor<APlayActor>();
		bench.Settle(2);
		APlayActor* const copy = bench.FindCopy(client, actor);
		for (APlayActor* const each : {actor, copy})
		{
			each->ProcessEvent(each->FindFunctionChecked(TEXT("Shine")), nullptr);
		}
		EXPECT_EQ(actor->Events.Contains(TEXT("Shine")), !isDedicated);
		EXPECT_TRUE(copy->Events.Contains(TEXT("Shine")));
	}
}

TEST_F(RemoteCalls, AreIgnoredIfTheClientIsNotTheOwner)
{
	APlayActor* const actor = Spawn(&First);
	APlayActor* const copy = Bench.FindCopy(Second, actor);
	copy->SetOwner(Second.GetController());
	copy->ServerAsk(1);
	Bench.Settle(4);
	EXPECT_EQ(actor->Events, FEvents({TEXT("BeginPlay 0")}));
	EXPECT_FALSE(Bench.GetConnection(Second)->IsClosed());
}

TEST_F(RemoteCalls, ArriveCompletelyAndInOrderDespitePacketLoss)
{
	APlayActor* const old = Spawn(&First);
	Bench.Network.SetConditions({.Delay = 0.03f, .Jitter = 0.1f, .Loss = 0.3f});
	TArray<uint8> bytes;
	for (int32 index = 0; index < 300000; ++index)
	{
		bytes.Add(uint8(index * 7));
	}
	const TRooted<APlayActor> oldCopy(Bench.FindCopy(First, old));
	oldCopy->ServerAsk(0);
	oldCopy->ServerSend(bytes);
	FEvents expected = {TEXT("BeginPlay 0"), TEXT("Ask 0")};
	for (int32 number = 1; number < 30; ++number)
	{
		oldCopy->ServerAsk(number);
		expected.Add(FString::Printf(TEXT("Ask %d"), number));
		Bench.Step();
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return old->Events.Num() == expected.Num(); }));
	EXPECT_EQ(old->Events, expected);
	EXPECT_EQ(old->Bytes, bytes);

	// No client has the new actor yet. Its owner gets the actor first, and then all calls in their order.
	APlayActor* const fresh = Bench.Server->SpawnActor<APlayActor>();
	fresh->SetOwner(Bench.GetConnection(First)->PlayerController);
	old->ClientTell(TEXT("one"), old);
	fresh->ClientTell(TEXT("two"), fresh);
	old->ClientTell(TEXT("three"), fresh);
	old->Destroy();
	ASSERT_TRUE(Bench.StepUntil([&] { return !IsValid(oldCopy); }));
	EXPECT_EQ(oldCopy->Events, FEvents({TEXT("BeginPlay 0"), TEXT("Tell one 0"), TEXT("Tell three 0"), TEXT("EndPlay")}));
	EXPECT_EQ(Bench.FindCopy(First, fresh)->Events.Last(), TEXT("Tell two 0"));
}

TEST_F(RemoteCalls, MulticastsCountExactlyOnceForLateJoiners)
{
	APlayActor* const actor = Spawn();
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.05f, .Loss = 0.1f});
	TArray<FNetMachine*> late;
	for (int32 frame = 0; frame < 200; ++frame)
	{
		actor->AddToAll(1);
		if (frame % 50 == 0)
		{
			late.Add(&Bench.StartClient());
		}
		Bench.Step();
	}
	Bench.Step(100);
	for (const FNetMachine* machine : late)
	{
		EXPECT_EQ(Bench.FindCopy(*machine, actor)->Sum, 200);
	}
}

TEST_F(RemoteCalls, UnreliableCallsAreNeverDuplicatedOrReordered)
{
	APlayActor* const actor = Spawn();
	const APlayActor* const copy = Bench.FindCopy(First, actor);
	Bench.Network.SetConditions({.Delay = 0.03f, .Jitter = 0.05f, .Loss = 0.2f});
	for (int32 number = 0; number < 200; ++number)
	{
		actor->Flash(number);
		Bench.Step();
	}
	Bench.Step(20);
	EXPECT_GT(copy->Flashes.Num(), 50);
	EXPECT_LT(copy->Flashes.Num(), 200);
	for (int32 index = 1; index < copy->Flashes.Num(); ++index)
	{
		EXPECT_LT(copy->Flashes[index - 1], copy->Flashes[index]);
	}
}

TEST_F(RemoteCalls, WithInvalidArgumentsCloseTheConnection)
{
	APlayActor* const actor = Spawn(&First);
	Bench.FindCopy(First, actor)->ServerAsk(-1);
	const UNetConnection* const connection = Bench.GetConnection(First);
	Bench.Settle(2);
	EXPECT_TRUE(connection->IsClosed());
	EXPECT_FALSE(Bench.GetConnection(Second)->IsClosed());
	EXPECT_EQ(actor->Events.Last(), TEXT("BeginPlay 0"));
}

/** Otherwise, a client could stop the server for all others with calls that each take only a moment. */
TEST_F(RemoteCalls, ThatTakeLongAreSpreadOverSeveralFrames)
{
	IConsoleVariable& evenFrames = *IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"));
	evenFrames.Set(true);
	APlayActor* const actor = Spawn(&First);
	actor->AnswerTime = 0.005f;
	FEvents expected = {TEXT("BeginPlay 0")};
	for (int32 number = 0; number < 40; ++number)
	{
		Bench.FindCopy(First, actor)->ServerAsk(number);
		expected.Add(FString::Printf(TEXT("Ask %d"), number));
	}
	// The calls also run if the player leaves at once.
	Bench.RemoveClient(First);
	int32 mostInFrame = 0;
	EXPECT_TRUE(Bench.StepUntil(
		[&, before = actor->Events.Num()]() mutable
		{
			mostInFrame = FMath::Max(mostInFrame, actor->Events.Num() - before);
			before = actor->Events.Num();
			return before == expected.Num();
		}));
	evenFrames.Set(false);
	EXPECT_EQ(actor->Events, expected);
	EXPECT_LT(mostInFrame, 10);
}

/** The server accepts long calls from a player, but limits the memory for them. */
TEST_F(RemoteCalls, ThatAreTooLargeCloseTheConnection)
{
	APlayActor* const fair = Spawn(&First);
	APlayActor* const greedy = Spawn(&Second);
	TArray<uint8> bytes;
	bytes.SetNumZeroed(1 << 20);
	Bench.FindCopy(First, fair)->ServerSend(bytes);
	bytes.SetNumZeroed(3 << 20);
	Bench.FindCopy(Second, greedy)->ServerSend(bytes);
	const TWeakObjectPtr<UNetConnection> connection = Bench.GetConnection(Second);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return fair->Bytes.Num() == 1 << 20 && (!connection.IsValid() || connection->IsClosed()); }, 60));
	EXPECT_TRUE(greedy->Bytes.IsEmpty());
	EXPECT_FALSE(Bench.GetConnection(First)->IsClosed());
}
