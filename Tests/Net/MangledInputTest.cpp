#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Line.h"
#include "Mangle.h"
#include "NetBench.h"
#include "NetLine.h"
#include "PlayActors.h"
#include "SentTypes.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of network messages. See Mangle.h.

TEST(MangledInput, ObjectUpdate)
{
	FLine line;
	USentDeltas* const source = NewObject<USentDeltas>();
	USentDeltas* const copy = line.Open(source);
	source->Text = TEXT("text");
	source->Name = TEXT("Name_3");
	source->Label = FText::FromString(TEXT("label"));
	source->Numbers = {1, 2, 3};
	source->Parts.SetNum(3);
	source->Parts[1].Targets = {source, USentObject::StaticClass()};
	source->Soft = TSoftObjectPtr<UObject>(FSoftObjectPath(TEXT("/Game/Not/Loaded.Loaded")));
	source->Count.Value = 3;
	source->Items.Add(1);
	source->Items.Add(2);
	const FLine::FMessage sample = line.Write();
	int32 numAccepted = 0;
	ReadMangled(sample.Bytes,
		[&](const TArray<uint8>& bytes)
		{
			FLine::FMessage message = sample;
			message.Bytes = bytes;
			message.NumBits = FMath::Min<int64>(sample.NumBits, bytes.Num() * 8);
			numAccepted += line.Read(message);
			copy->Events.Reset();
		});
	// At least the sample itself is accepted, and versions in which only a value has changed.
	EXPECT_GT(numAccepted, 0);
}

TEST(MangledInput, NamesAndReferences)
{
	FLine line;
	FNetBitWriter out(line.ServerMap);
	for (UObject* object : {static_cast<UObject*>(USentObject::StaticClass()), static_cast<UObject*>(USentRules::StaticClass())})
	{
		out << object;
	}
	FNetBitWriter names;
	line.ServerMap->WriteNames(names);
	ReadMangled(*names.GetBuffer(),
		[&](const TArray<uint8>& bytes)
		{
			UPackageMapClient* const map = NewObject<UPackageMapClient>();
			map->Initialize(MakeShared<FNetGUIDCache>(false));
			FNetBitReader in(map, bytes.GetData(), bytes.Num() * 8);
			map->ReadNames(in);
		});

	// Messages from a client to the server
	FNetBitWriter request(line.ClientMap);
	UObject* object = USentObject::StaticClass();
	request << object << object;
	ReadMangled(*request.GetBuffer(),
		[&](const TArray<uint8>& bytes)
		{
			FNetBitReader in(line.ServerMap, bytes.GetData(), bytes.Num() * 8);
			for (int32 index = 0; index < 2; ++index)
			{
				UObject* read = nullptr;
				in << read;
			}
		});
}

namespace
{
	/** Passes the messages of packets to a connection that stays open whatever they contain. */
	class FReplay final : public IPacketLinkUser
	{
	public:
		explicit FReplay(FNetLine& line) : Line(line) {}
		void Play(TConstArrayView<TArray<uint8>> packets, TConstArrayView<uint8> last)
		{
			FPacketLink link(1, 0, *this, true);
			for (int32 second = 0; second < 64; ++second)
			{
				// Sends packets first, because some of the replayed packets confirm packets that this end has sent.
				link.Flush(second, [](TConstArrayView<uint8>) {});
			}
			for (const TArray<uint8>& packet : packets)
			{
				link.Receive(packet, 0);
			}
			link.Receive(last, 0);
		}

		void OnMessage(const uint8* data, int64 numBits) override { NumSound += Line.Read(data, numBits); }
		void OnArrived(const FNetReceipt&) override {}
		void OnLost(const FNetReceipt&) override {}

		int32 NumSound = 0;

	private:
		FNetLine& Line;
	};
}

TEST(MangledInput, PackedMessagesOfAServer)
{
	struct FReader final : IPacketLinkUser
	{
		void OnMessage(const uint8* data, int64 numBits) override { NumSound += numBits == 800; }
		void OnArrived(const FNetReceipt&) override {}
		void OnLost(const FNetReceipt&) override {}
		int32 NumSound = 0;
	} reader;
	FPacketLink server(1, 0, reader, true);
	TArray<uint8> packet;
	for (uint8 number = 0; number < 10; ++number)
	{
		FBitWriter message;
		for (uint8 byte = 0; byte < 100; ++byte)
		{
			uint8 value = byte * number;
			message << value;
		}
		server.SendOrdered(message);
	}
	server.Flush(0, [&](TConstArrayView<uint8> sent) { packet = TArray<uint8>(sent); });
	ReadMangled(packet,
		[&](const TArray<uint8>& bytes)
		{
			FPacketLink client(1, 0, reader, false);
			client.Receive(bytes, 0);
		});
	EXPECT_GT(reader.NumSound, 1000);
}

TEST(MangledInput, PacketsOfAClientInAGame)
{
	FNetBench bench;
	// The recorded packets have to be complete and in order.
	bench.Network.SetConditions({});
	FNetMachine& other = bench.AddClient();
	TArray<TArray<uint8>> packets;
	FNetMachine& client = bench.StartClient();
	UNetDriver& driver = *client.GetGameInstance().GetWorldContext()->PendingNetGame->NetDriver;
	driver.Interference = MakeUnique<FNetInterference>();
	driver.Interference->SendPacket = [&](TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send)
	{
		packets.Emplace(packet);
		send(packet);
	};
	bench.Step(10);
	APlayActor* const actor = bench.Server->SpawnActor<APlayActor>();
	actor->SetOwner(bench.GetConnection(client)->PlayerController);
	bench.Step(2);
	APlayActor* const copy = bench.FindCopy(client, actor);
	copy->ServerAsk(1);
	copy->ServerSend({1, 2, 3, 4});
	copy->ServerShow(TEXT("text"), copy, {FVector(1, 2, 3)});
	client.Step(0.1f);

	FReplay replay(bench.GetConnection(client)->GetLine());
	const TArray<uint8> last = packets.Pop();
	ReadMangled(last,
		[&](const TArray<uint8>& bytes)
		{
			replay.Play(packets, bytes);
			actor->Events.Reset();
		});
	EXPECT_GT(replay.NumSound, 1000);

	// In a real game, such a packet closes this connection but no other.
	UNetConnection* const connection = bench.GetConnection(client);
	driver.Interference->SendPacket = [](TConstArrayView<uint8> packet, TFunctionRef<void(TConstArrayView<uint8>)> send)
	{
		TArray<uint8> hostile(packet.Left(8));
		hostile.Add(0xFF);
		send(hostile);
	};
	copy->ServerAsk(2);
	bench.Step(2);
	EXPECT_TRUE(connection->IsClosed());
	actor->Value = 5;
	bench.Step(2);
	EXPECT_EQ(bench.FindCopy(other, actor)->Value, 5);
}
