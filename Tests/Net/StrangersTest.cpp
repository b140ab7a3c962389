#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "NetBench.h"
#include "NetLine.h"
#include "PlayActors.h"

#include <gtest/gtest.h>

// People who know how a client speaks and mean harm. Whatever they do, those who play go on, and others can come.

namespace
{
	/** Has a line to the server, and writes its packets by hand. */
	class FStranger
	{
	public:
		explicit FStranger(FNetBench& bench) : Bench(bench), Transport(bench.Network.Open(0))
		{
			FHandshake::FMessage message{FHandshake::EStep::Ask, FHandshake::MakeAttempt()};
			Transport->Send(Server, FHandshake::Write(message));
			Bench.Step(2);
			FNetAddress from;
			TArray<uint8> answer;
			EXPECT_TRUE(Transport->Receive(from, answer) && FHandshake::Read(answer, message));
			Session = message.Cookie.GetSession();
			message.Step = FHandshake::EStep::Show;
			Introduction = FHandshake::Write(message);
		}

		/** With a sound header; the answer to none. */
		void Send(uint32 number, uint32 back, TFunctionRef<void(FBitWriter&)> writeContent)
		{
			FBitWriter packet;
			uint32 nothing = 0;
			packet << Session << number;
			packet.SerializeIntPacked(back);
			packet.SerializeIntPacked(nothing);
			packet.SerializeIntPacked(nothing);
			writeContent(packet);
			TArray<uint8> datagram = Introduction;
			FNetLine::AppendWithSum(datagram, *packet.GetBuffer());
			Transport->Send(Server, datagram);
		}
		static void AddPart(FBitWriter& packet, uint64 position, uint32 numBytes, uint8 value)
		{
			uint32 header = numBytes << 1 | 1;
			packet.SerializeIntPacked(header);
			packet.SerializeIntPacked64(position);
			for (; numBytes > 0; --numBytes)
			{
				packet << value;
			}
		}
		/** The longest answer since the last time. */
		int32 TakeAnswers()
		{
			int32 longest = 0;
			FNetAddress from;
			for (TArray<uint8> answer; Transport->Receive(from, answer);)
			{
				longest = FMath::Max(longest, answer.Num());
			}
			return longest;
		}

	private:
		const FNetAddress Server = {0, uint16(FURL::DefaultPort)};
		FNetBench& Bench;
		const TUniquePtr<INetTransport> Transport;
		uint32 Session = 0;
		TArray<uint8> Introduction;
	};

	class Strangers : public testing::Test
	{
	protected:
		const TArray<TObjectPtr<UNetConnection>>& GetConnections() { return Bench.Server->GetNetDriver()->ClientConnections; }

		FNetBench Bench{{.GameMode = APlayGameMode::StaticClass(), .GameInstance = UPlayGame::StaticClass()}};
	};
}

TEST_F(Strangers, CostLittleWhateverTheySend)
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
			true}};
	for (const FCase& item : cases)
	{
		SCOPED_TRACE(FString(item.Name));
		FStranger stranger(Bench);
		item.Act(stranger);
		const int64 sent = Bench.Network.GetBytesSent();
		Bench.Step(4);
		EXPECT_EQ(GetConnections().Num(), item.IsThrownOut ? 1 : 2);
		EXPECT_LT(stranger.TakeAnswers(), 200);
		EXPECT_LT(Bench.Network.GetBytesSent() - sent, 4000);
		Bench.StepUntil([&] { return GetConnections().Num() == 1; }, 20);
		EXPECT_EQ(GetConnections().Num(), 1) << "it never said who it is";
	}
	EXPECT_FALSE(Bench.GetConnection(player)->IsClosed());
}

TEST_F(Strangers, KeepNobodyOutHoweverMuchTheyTalk)
{
	const FNetMachine& player = Bench.AddClient();
	TArray<TUniquePtr<FStranger>> strangers;
	for (int32 index = 0; index < 200; ++index)
	{
		strangers.Add(MakeUnique<FStranger>(Bench));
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
