#include "ClientLine.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "NetBench.h"
#include "NetLine.h"
#include "PlayActors.h"
#include "ReplicationGraph.h"
#include "Stranger.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

// Attackers who know the protocol. Whatever they send, players can go on, and others can join

namespace
{
	class Attackers : public testing::Test
	{
	protected:
		/** Attackers send each packet only once, so none may get lost. */
		Attackers() { Bench.Network.SetConditions({}); }

		TUniquePtr<FStranger> MakeStranger()
		{
			return MakeUnique<FStranger>(
				Bench.Network.Open(0), FNetAddress{0, uint16(FURL::DefaultPort)}, [this] { Bench.Step(2); });
		}
		const TArray<TObjectPtr<UNetConnection>>& GetConnections() { return Bench.Server->GetNetDriver()->ClientConnections; }

		FNetBench Bench{{.GameMode = APlayGameMode::StaticClass(), .GameInstance = UPlayGame::StaticClass()}};
	};
}

TEST_F(Attackers, CannotCauseMuchTrafficWithInvalidPackets)
{
	const FNetMachine& player = Bench.AddClient();
	const auto nothing = [](FBitWriter&) {};
	struct FCase
	{
		const TCHAR* Name;
		TFunction<void(FStranger&)> Act;
		bool IsThrownOut;
	};
	const FCase cases[] = {{TEXT("an answer that reaches back for ever"),
							   [&](FStranger& stranger) { stranger.Send(0xFFFFFF9B, 1, nothing); }, false},
		{TEXT("parts with gaps"),
			[](FStranger& stranger)
			{
				stranger.Send(1, 0,
					[](FBitWriter& packet)
					{
						for (uint64 position = 1; position < 300; position += 2)
						{
							FStranger::AddPart(packet, position, 1, 0);
						}
					});
			},
			true},
		{TEXT("a part far ahead"),
			[](FStranger& stranger)
			{ stranger.Send(1, 0, [](FBitWriter& packet) { FStranger::AddPart(packet, 1 << 19, 1, 0); }); },
			true},
		{TEXT("a message of 60 MB"),
			[](FStranger& stranger) { stranger.Send(1, 0, [](FBitWriter& packet) { FStranger::AddPart(packet, 0, 8, 0x1C); }); },
			true},
		{TEXT("a version as long as a book, of which the log and the answer tell"),
			[](FStranger& stranger)
			{
				FString version;
				for (int32 page = 0; page < 2000; ++page)
				{
					version += FString::FromInt(page * page);
				}
				stranger.Greet(version);
			},
			false},
		{TEXT("thousands of options, each of which is compared with all others"),
			[](FStranger& stranger)
			{
				FString options;
				for (int32 number = 0; number < 3000; ++number)
				{
					options += FString::Printf(TEXT("?%d"), number);
				}
				stranger.Login(options, TEXT("Eve"));
			},
			true},
		{TEXT("a name that nobody knows"),
			[](FStranger& stranger) { stranger.Login(TEXT("?Name=Eve"), TEXT("Eve"), TEXT("AServiceOfWhichNobodyHasHeard")); },
			true}};
	for (const FCase& item : cases)
	{
		SCOPED_TRACE(FString(item.Name));
		const TUniquePtr<FStranger> stranger = MakeStranger();
		item.Act(*stranger);
		const int64 sent = Bench.Network.GetBytesSent();
		Bench.Step(4);
		EXPECT_EQ(GetConnections().Num(), item.IsThrownOut ? 1 : 2);
		EXPECT_LT(stranger->TakeAnswers(), 200);
		EXPECT_LT(Bench.Network.GetBytesSent() - sent, 4000);
		Bench.StepUntil([&] { return GetConnections().Num() == 1; }, 20);
		EXPECT_EQ(GetConnections().Num(), 1) << "it never said who it is";
	}
	EXPECT_FALSE(Bench.GetConnection(player)->IsClosed());
}

TEST_F(Attackers, CannotFloodTheLog)
{
	constexpr int32 numStrangers = 60;
	const FLogCapture log;
	for (int32 index = 0; index < numStrangers; ++index)
	{
		const TUniquePtr<FStranger> stranger = MakeStranger();
		stranger->Login(TEXT("?Name=Eve"), TEXT("Eve"));
		Bench.Step(2);
		// Each stranger is refused only once, but there are many strangers.
		stranger->Greet(FString());
		Bench.Step(2);
	}
	EXPECT_GT(log.Count(TEXT("was refused")), 0);
	EXPECT_LT(log.GetLines().Num(), numStrangers / 2);
}

TEST_F(Attackers, CannotJoinAndLeaveTooOften)
{
	const FNetMachine& player = Bench.AddClient();
	const FLogCapture log;
	for (int32 index = 0; index < 300; ++index)
	{
		const TUniquePtr<FStranger> stranger = MakeStranger();
		stranger->Login(TEXT("?Name=Eve"), TEXT("Eve"));
		Bench.Step(2);
		stranger->Join();
		Bench.Step(2);
		stranger->Leave();
	}
	EXPECT_GT(log.Count(TEXT("has joined")), 10);
	EXPECT_LT(log.Count(TEXT("has joined")), 150);
	EXPECT_FALSE(Bench.GetConnection(player)->IsClosed());
	// Other players with the same address can still join.
	Bench.Step(32 * 61);
	Bench.AddClient();
}

TEST_F(Attackers, CannotRepeatTheLoginOfAPlayerWhoHasLeft)
{
	const FNetAddress server = {0, uint16(FURL::DefaultPort)};
	uint16 port = 0;
	TArray<TArray<uint8>> recorded;
	Bench.Network.Watch = [&](uint16 from, uint16 to, TConstArrayView<uint8> datagram)
	{
		if (to == server.Port)
		{
			port = from;
			recorded.Add(TArray<uint8>(datagram));
		}
	};
	FNetMachine& player = Bench.AddClient(TEXT("?Name=Ann"));
	Bench.Network.Watch = nullptr;
	player->GetNetDriver()->ServerConnection->Close();
	Bench.Step(4);
	Bench.RemoveClient(player);
	ASSERT_TRUE(GetConnections().IsEmpty());

	// Thousands of connections must not make the server forget which cookies were used.
	const TUniquePtr<INetTransport> attacker = Bench.Network.Open(port);
	FNetAddress from;
	TArray<uint8> datagram;
	FHandshake::FMessage message;
	for (int32 frame = 0; frame < 80; ++frame)
	{
		for (int32 count = 0; count < 64; ++count)
		{
			attacker->Send(server, FHandshake::Write({FHandshake::EStep::Ask, FHandshake::MakeAttempt()}));
		}
		Bench.Step();
		while (attacker->Receive(from, datagram) && FHandshake::Read(datagram, message))
		{
			message.Step = FHandshake::EStep::Show;
			datagram = FHandshake::Write(message);
			datagram.Add(0);
			attacker->Send(server, datagram);
		}
	}
	for (const TArray<uint8>& repeated : recorded)
	{
		attacker->Send(server, repeated);
		Bench.Step();
		EXPECT_FALSE(GetConnections().ContainsByPredicate(
			[](const UNetConnection* connection) { return connection->RequestURL.Contains(TEXT("Ann")); }));
	}
}

TEST_F(Attackers, CannotBlockJoiningByFloodingTheServer)
{
	const FNetMachine& player = Bench.AddClient();
	TArray<TUniquePtr<FStranger>> strangers;
	for (int32 index = 0; index < 200; ++index)
	{
		strangers.Add(MakeStranger());
	}
	const FNetMachine& newcomer = Bench.StartClient();
	uint32 number = 0;
	const auto hasJoined = [&]
	{
		++number;
		for (const TUniquePtr<FStranger>& stranger : strangers)
		{
			stranger->Send(number, 0, [](FBitWriter&) {});
		}
		return newcomer.GetController() != nullptr;
	};
	EXPECT_TRUE(Bench.StepUntil(hasJoined, 2));
	EXPECT_LE(GetConnections().Num(), 2 + Bench.Server->GetNetDriver()->MaxJoiningFromAddress);
	EXPECT_FALSE(Bench.GetConnection(player)->IsClosed());
}

TEST_F(Attackers, CannotBlockSlotsByLoadingForever)
{
	// Real clients are as silent as this while their computer is busy.
	constexpr int32 FramesBetweenWords = 32 * 5;
	UNetDriver& driver = *Bench.Server->GetNetDriver();
	driver.MaxConnections = driver.MaxJoiningFromAddress = 8;
	TArray<TUniquePtr<FStranger>> strangers;
	for (int32 index = 0; index < 8; ++index)
	{
		strangers.Add(MakeStranger());
		strangers.Last()->Login(TEXT("?Name=Eve"), FString::Printf(TEXT("Eve%d"), index));
	}
	int32 frame = 0;
	const auto talk = [&]
	{
		for (const TUniquePtr<FStranger>& stranger : strangers)
		{
			frame % FramesBetweenWords == 0 ? stranger->KeepAlive() : void();
		}
		return ++frame > 32 * 22;
	};
	Bench.StepUntil(talk, 30);
	EXPECT_EQ(GetConnections().Num(), 8);
	Bench.AddClient();
}

TEST_F(Attackers, AreDisconnectedIfTheyNeverLoadTheMap)
{
	UNetDriver& driver = *Bench.Server->GetNetDriver();
	driver.MaxConnections = driver.MaxJoiningFromAddress = 24;
	TArray<TUniquePtr<FStranger>> strangers;
	for (int32 index = 0; index < 24; ++index)
	{
		strangers.Add(MakeStranger());
		strangers.Last()->Login(TEXT("?Name=Eve"), FString::Printf(TEXT("Eve%d"), index));
	}
	int32 count = 0;
	const auto talk = [&]
	{
		for (const TUniquePtr<FStranger>& stranger : strangers)
		{
			stranger->KeepAlive();
		}
		return ++count > 32 * 15;
	};
	Bench.StepUntil(talk, 20);
	EXPECT_EQ(GetConnections().Num(), 0);
	Bench.AddClient();
}

TEST_F(Attackers, CannotFillTheMemoryByConfirmingNothing)
{
	const FNetMachine& player = Bench.AddClient();
	const FNetMachine& attacker = Bench.AddClient();
	Bench.SetUnplugged(attacker, true);
	// Random bytes, which cannot be compressed
	TArray<uint8> answer;
	answer.SetNumUninitialized(4 << 20);
	std::minstd_rand dice;
	std::generate(answer.begin(), answer.end(), [&dice] { return uint8(dice() >> 16); });
	for (int32 count = 0; count < 12 && Bench.GetConnection(attacker); ++count)
	{
		FNetLine& line = Bench.GetConnection(attacker)->GetLine();
		FNetBitWriter message = line.Begin(ENetMessage::Call);
		message.Serialize(answer.GetData(), answer.Num());
		line.Send(message);
		Bench.Step();
	}
	EXPECT_FALSE(Bench.GetConnection(attacker));
	EXPECT_TRUE(Bench.GetConnection(player));
}

TEST_F(Attackers, CannotSlowDownTheServerByHidingLevels)
{
	const FNetMachine& attacker = Bench.AddClient();
	FNetLine& line = attacker->GetNetDriver()->ServerConnection->GetLine();
	int32 numShown = 0, numHidden = 0;
	UNetReplicationGraphConnection& graph =
		*static_cast<const FClientLine&>(Bench.GetConnection(attacker)->GetLine()).GraphConnection;
	graph.OnClientVisibleLevelNameAdd.AddLambda([&](FName, UWorld*) { ++numShown; });
	graph.OnClientVisibleLevelNameRemove.AddLambda([&](FName) { ++numHidden; });
	const auto tell = [&](bool isShown, FString level = TEXT("Engine"))
	{
		FNetBitWriter message = line.Begin(ENetMessage::LevelShown);
		message << level;
		message.WriteBit(isShown);
		return line.Send(message);
	};
	for (int32 count = 0; count < 1000; ++count)
	{
		tell(true);
		tell(false);
	}
	tell(true);
	Bench.Step(2);
	EXPECT_EQ(numShown, 1);
	// The server searches all actors each time that a level is hidden.
	EXPECT_EQ(numHidden, 0);
	for (int32 count = 0; count < 1000; ++count)
	{
		tell(false);
		tell(true);
	}
	Bench.Step(2);
	EXPECT_EQ(numShown, 2);
	EXPECT_EQ(numHidden, 1);
	// The server goes through the visible levels in each net pass.
	uint64 end = 0;
	for (int32 number = 0; number < 20000; ++number)
	{
		end = tell(true, FString::Printf(TEXT("Engine_%d"), number));
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return line.HasArrived(end); }));
	Bench.Step();
	EXPECT_GT(numShown, 5000);
	EXPECT_LT(numShown, 15000);
}

TEST_F(Attackers, CannotChangeClassDefaultsOfTheirGuests)
{
	// The guest's own games would otherwise begin with the changed values.
	const FNetMachine& guest = Bench.AddClient();
	FNetLine& line = Bench.GetConnection(guest)->GetLine();
	APlayActor* const defaults = GetMutableDefault<APlayActor>();
	const TGuardValue<int32> sum(defaults->Sum, 0);
	int32 value = 7;
	FNetBitWriter call = line.Begin(ENetMessage::Call);
	ASSERT_TRUE(line.WriteCall(call, defaults, defaults->FindFunction(TEXT("AddToAll")), &value));
	line.Send(call);

	const TArray<FRepRecord>& members = APlayActor::StaticClass()->ClassReps;
	uint32 member = 1 + uint32(members.IndexOfByPredicate(
							[](const FRepRecord& record) { return record.Property->GetName() == TEXT("Sum"); }));
	uint32 end = 0;
	FNetBitWriter values;
	values.SerializeInt(member, uint32(members.Num()) + 1);
	values << value;
	values.SerializeInt(end, uint32(members.Num()) + 1);
	FNetBitWriter update = line.Begin(ENetMessage::Actor);
	UObject* actor = defaults;
	FNetworkGUID self;
	uint64 header = uint64(values.GetNumBits()) << 1;
	update << actor;
	for (const bool bit : {false, false, false, true})
	{
		update.WriteBit(bit);
	}
	update << self;
	update.SerializeIntPacked64(header);
	values.AppendTo(update);
	update.WriteBit(false);
	line.Send(update);
	Bench.Step(4);
	EXPECT_EQ(defaults->Sum, 0);
	EXPECT_TRUE(guest.GetController());
}
