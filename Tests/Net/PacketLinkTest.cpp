#include "Transport/PacketLink.h"

#include <gtest/gtest.h>

// What a packet link has to survive: bad connections, long interruptions and attacks

namespace
{
	/** One end of the link, which counts the messages that it receives. */
	struct FEnd final : IPacketLinkUser
	{
		FEnd(bool isServer) : Link(7, 0, *this, isServer) {}
		void OnMessage(const uint8* data, int64 numBits) override
		{
			double sentAt = 0;
			FBitReader in(data, numBits);
			in << sentAt;
			Waits.Add(*Now - sentAt);
			NumBytes += numBits / 8;
		}
		void OnArrived(const FNetReceipt&) override {}
		void OnLost(const FNetReceipt&) override {}

		FPacketLink Link;
		const double* Now = nullptr;
		TArray<double> Waits;
		int64 NumBytes = 0;
	};

	struct FRoad
	{
		double Loss = 0;
		double BytesPerSecond = 1e9;
		double Delay = 0.05;
		double Jitter = 0.01;
	};

	/** A server and a client with sixty updates per second. The slowest part of the connection between them has a queue. */
	class FLinkPair
	{
	public:
		explicit FLinkPair(const FRoad& road) : Road(road)
		{
			Client.Now = Server.Now = &Now;
			Server.Link.Trust();
		}
		void Step(bool isPlugged = true)
		{
			constexpr double mostQueued = 0.1;
			Now += 1. / 60;
			for (const bool toClient : {true, false})
			{
				FEnd& from = toClient ? Server : Client;
				FEnd& to = toClient ? Client : Server;
				TArray<FUnderWay>& underWay = UnderWay[toClient];
				double& free = FreeAt[toClient];
				from.Link.Flush(Now,
					[&](TConstArrayView<uint8> packet)
					{
						BytesSent += packet.Num();
						free = FMath::Max(free, Now);
						if (isPlugged && free - Now < mostQueued && Roll() >= Road.Loss)
						{
							free += packet.Num() / Road.BytesPerSecond;
							underWay.Add({free + Road.Delay + Road.Jitter * Roll(), TArray<uint8>(packet)});
						}
					});
				underWay.StableSort([](const FUnderWay& a, const FUnderWay& b) { return a.Arrival < b.Arrival; });
				int32 arrived = 0;
				for (; arrived < underWay.Num() && underWay[arrived].Arrival <= Now; ++arrived)
				{
					EXPECT_TRUE(to.Link.Receive(underWay[arrived].Bytes, Now));
				}
				underWay.RemoveAt(0, arrived);
			}
		}
		void Say(FEnd& from, int32 numBytes)
		{
			FBitWriter message;
			double now = Now;
			message << now;
			for (int32 byte = sizeof(now); byte < numBytes; ++byte)
			{
				uint8 value = uint8(Roll() * 256);
				message << value;
			}
			from.Link.SendOrdered(message);
		}

		FEnd Server{true}, Client{false};
		double Now = 0;
		int64 BytesSent = 0;

	private:
		struct FUnderWay
		{
			double Arrival;
			TArray<uint8> Bytes;
		};
		double Roll()
		{
			Dice = Dice * 1664525u + 1013904223u;
			return (Dice >> 8) / double(1 << 24);
		}

		const FRoad Road;
		TArray<FUnderWay> UnderWay[2];
		double FreeAt[2] = {};
		uint32 Dice = 1;
	};
}

TEST(PacketLink, DeliversSmallMessagesInTimeDespitePacketLoss)
{
	for (const int32 framesBetween : {1, 3, 30})
	{
		FLinkPair pair({.Loss = 0.05});
		for (int32 frame = 0; frame < framesBetween * 2000; ++frame)
		{
			if (frame % framesBetween == 0)
			{
				pair.Say(pair.Server, 60);
			}
			pair.Step();
		}
		TArray<double>& waits = pair.Client.Waits;
		waits.Sort();
		EXPECT_LT(waits[waits.Num() * 99 / 100], 0.2) << framesBetween;
	}
}

TEST(PacketLink, DeliversOrderedMessagesOfPacketsThatArriveLate)
{
	FLinkPair pair({});
	TArray<TArray<uint8>> packets;
	for (const int32 numOrdered : {1, 0})
	{
		FBitWriter place;
		double now = pair.Now;
		place << now;
		pair.Server.Link.SendLoose(place);
		for (int32 count = 0; count < numOrdered; ++count)
		{
			pair.Say(pair.Server, 100);
		}
		pair.Server.Link.Flush(pair.Now, [&](TConstArrayView<uint8> packet) { packets.Emplace(packet); });
	}
	ASSERT_EQ(packets.Num(), 2);
	for (const int32 index : {1, 0, 0})
	{
		EXPECT_TRUE(pair.Client.Link.Receive(packets[index], pair.Now));
	}
	EXPECT_EQ(pair.Client.NumBytes, 8 + 100) << "the later loose message, and the ordered one once";
}

TEST(PacketLink, KeepsItsThroughputDespiteRandomPacketLoss)
{
	constexpr int32 numBytes = 10 << 20;
	FLinkPair pair({.Loss = 0.01});
	for (int32 sent = 0; sent < numBytes; sent += 1 << 16)
	{
		pair.Say(pair.Server, 1 << 16);
	}
	while (pair.Client.NumBytes < numBytes && pair.Now < 60)
	{
		pair.Step();
	}
	EXPECT_LT(pair.Now, 12);
}

TEST(PacketLink, KeepsSendingAfterALostPacket)
{
	FLinkPair pair({.Loss = 0.001, .Delay = 0.1});
	constexpr int32 numMessages = 12000;
	for (int32 count = 0; count < numMessages; ++count)
	{
		pair.Say(pair.Server, 1000);
	}
	for (int32 step = 0; step < 1200 && pair.Client.Waits.Num() < numMessages; ++step)
	{
		pair.Step();
	}
	EXPECT_EQ(pair.Client.Waits.Num(), numMessages);
}

TEST(PacketLink, RecoversAfterALongInterruption)
{
	FLinkPair pair({});
	const auto talk = [&](double seconds, bool isPlugged)
	{
		for (const double end = pair.Now + seconds; pair.Now < end;)
		{
			// Like a real game: locations that may be lost, and sometimes a message that must arrive.
			FBitWriter place;
			double now = pair.Now;
			place << now;
			pair.Client.Link.SendLoose(place);
			pair.Server.Link.SendLoose(place);
			pair.Say(pair.Client, 100);
			pair.Say(pair.Server, 100);
			pair.Step(isPlugged);
		}
	};
	talk(1, true);
	talk(40, false);
	talk(1.5, true);
	const int32 numHeard = pair.Client.Waits.Num();
	talk(1, true);
	EXPECT_GT(pair.Client.Waits.Num(), numHeard + 100);
	EXPECT_LT(pair.Client.Waits.Last(), 0.2);
	EXPECT_LT(pair.Server.Waits.Last(), 0.2);
}

TEST(PacketLink, RepeatsLittleForClientsThatConfirmLittle)
{
	FLinkPair pair({});
	pair.Say(pair.Server, 6 << 20);
	while (pair.Now < 0.5)
	{
		pair.Step();
	}
	int64 numBytes = 0;
	uint32 last = 0;
	for (uint32 frame = 1; frame <= 300; ++frame)
	{
		pair.Now += 1. / 60;
		pair.Server.Link.Flush(pair.Now,
			[&](TConstArrayView<uint8> packet)
			{
				numBytes += packet.Num();
				FMemory::Memcpy(&last, packet.GetData() + sizeof(uint32), sizeof(last));
			});
		// Confirms only the last packet, so all others count as lost.
		FBitWriter answer;
		uint32 session = pair.Server.Link.Session, number = 100000 + frame, nothing = 0;
		answer << session << number;
		answer.SerializeIntPacked(nothing);
		answer.SerializeIntPacked(last);
		answer.SerializeIntPacked(nothing);
		EXPECT_TRUE(pair.Server.Link.Receive({answer.GetData(), int32(answer.GetNumBytes())}, pair.Now));
	}
	EXPECT_LT(numBytes, 30 << 20);
}
