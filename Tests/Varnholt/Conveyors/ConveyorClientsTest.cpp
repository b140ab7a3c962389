#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "Mangle.h"
#include "Misc/CoreGlobals.h"
#include "NetBench.h"
#include "Storage/QPBuildableStorage.h"
#include "TestConveyors.h"
#include "UObject/CoreNet.h"

#include <gtest/gtest.h>

namespace
{
	class ConveyorClients : public testing::Test
	{
	protected:
		float GetLag(const FNetMachine& client, AQPBuildableConveyorBase* belt) const { return GetItemLag(Bench, client, belt); }

		const FTestGoods Goods;
		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
	};
}

TEST_F(ConveyorClients, SeeTheServersItemsDespiteLagAndPacketLoss)
{
	// The server has run for 231 days.
	AQPConveyorChainSubsystem::Get(Bench.Server)->AddServerTickTime(20'000'000);
	Bench.AddClient();
	AQPBuildableStorage* const source = AddContainer(Bench.Server);
	AQPBuildableStorage* const target = AddContainer(Bench.Server);
	TArray<AQPBuildableConveyorBase*> belts;
	belts.Add(AddBelt(Bench.Server, nullptr, target, 2400, FVector(4200, 0, 600)));
	// Items skip the gaps at both ends of a lift.
	const FTransform between(FVector(4100, 0, 0));
	auto* const lift = Bench.Server->SpawnActorDeferred<ATestLift>(ATestLift::StaticClass(), between);
	lift->SetTopTransform(FTransform(FVector(0, 0, 600)));
	lift->GetConnection1()->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
	lift->GetConnection1()->SetConnection(belts[0]->GetConnection0());
	lift->FinishSpawning(between);
	AQPBuildableConveyorBelt* const first = AddBelt<ATestFastBelt>(Bench.Server, source, lift, 4000);
	belts.Append({lift, first});
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.05f, .Loss = 0.03f});
	const auto expectSame = [&](float lag, int32 second)
	{
		for (int32 client = 0; client < Bench.Clients.Num(); ++client)
		{
			for (AQPBuildableConveyorBase* const belt : belts)
			{
				// Five items pass each second, so a few may have passed before the client is told of them. Data that was lost several
				// times arrives a little later.
				const auto getLag = [&] { return GetItemLag(Bench, *Bench.Clients[client], belt, lag < 1 ? 3 : 6); };
				Bench.StepUntil([&] { return getLag() <= lag; }, 1);
				EXPECT_LE(getLag(), lag) << "client " << client << ", belt of " << belt->GetLength() << ", second " << second;
			}
		}
	};
	for (int32 second = 0; second < 60; ++second)
	{
		if (second == 30)
		{
			Bench.AddClient();
		}
		if (second == 40)
		{
			// A belt that is full of items is split.
			belts.RemoveAt(2);
			for (AQPBuildableConveyorBelt* const part : AQPBuildableConveyorBelt::Split(first, 1500, true))
			{
				belts.Add(part);
			}
		}
		// Every five seconds an item is removed, and every seven seconds no new ones arrive.
		if (second % 5 == 0 && belts[0]->GetItems().Num() > 8)
		{
			belts[0]->Factory_RemoveItemAt(8);
		}
		if (second % 7 != 0)
		{
			source->GetStorageInventory()->AddStack(FInventoryStack(second % 3 + 3, second % 2 ? Goods.Ore : Goods.Bar));
		}
		Bench.Step(16, 1.f / 16);
		// A client that has just joined may have to wait for data that was lost and is sent again.
		if (second > 5 && second != 30 && second != 31 && second != 40)
		{
			// Allows a lag of one second, because lost data has to be sent again.
			expectSame(1.f, second);
		}
	}

	// After all items have stopped, they have to be in the same places.
	target->Destroy();
	source->GetStorageInventory()->AddStack(FInventoryStack(100, Goods.Gem));
	Bench.Step(16 * 20, 1.f / 16);
	EXPECT_GT(belts[0]->GetItems().Num(), 18);
	FInventoryItem taken;
	float beyond = 0.f;
	UQPFactoryConnectionComponent* const end = Bench.FindCopy(*Bench.Clients[0], belts[0])->GetConnection1();
	EXPECT_FALSE(end->Factory_GrabOutput(taken, beyond)) << "only the server gives";
	expectSame(0.03f, 80);
}

TEST_F(ConveyorClients, EXACT_SeeTheServersItemsInLongFrames)
{
	constexpr float Tick = 1.f / 32;
	AQPConveyorChainSubsystem* const clock = AQPConveyorChainSubsystem::Get(Bench.Server);
	AQPBuildableStorage* const source = AddContainer(Bench.Server);
	AQPBuildableConveyorBelt* const belt = AddBelt(Bench.Server, source, AddContainer(Bench.Server), 6000);
	const TSubclassOf<UQPItemDescriptor> goods[] = {Goods.Ore, Goods.Bar, Goods.Gem};
	const struct
	{
		/** Lengths of the frames, in ticks. */
		int32 Server, Client;
		/** Seconds for which the server has run when the client joins. */
		float Uptime;
	} cases[] = {{1, 16, 0}, {8, 1, 0}, {8, 8, 0}, {1, 1, 20'000'000}};
	for (const auto& [server, clientFrame, uptime] : cases)
	{
		clock->AddServerTickTime(float(uptime - clock->GetServerFactoryTickTime()));
		FNetMachine& client = Bench.AddClient();
		float worst = 0.f;
		for (int32 tick = 0; tick < 25 * 32; ++tick)
		{
			if (tick % 8 == 0)
			{
				// The order of the classes does not repeat within the belt, so no item is mistaken for another one.
				const int32 number = tick / 8;
				source->GetStorageInventory()->AddStack(FInventoryStack(1, goods[number * number / 3 % 3]));
			}
			++GFrameCounter;
			Bench.Network.Advance(Tick);
			if (tick % server == 0)
			{
				Bench.Server.Step(float(server) * Tick);
			}
			if (tick % clientFrame == 0)
			{
				client.Step(float(clientFrame) * Tick);
			}
			GEngine->FinishFrame(Tick);
			if (tick > 15 * 32 && tick % server == 0 && tick % clientFrame == 0)
			{
				worst = FMath::Max(worst, GetLag(client, belt));
			}
		}
		// Items wait at the end of the belt until the server's next frame removes them.
		EXPECT_LE(worst, 0.05f + float(server) * Tick)
			<< "frames of " << server << " and " << clientFrame << " after " << uptime << " s";
		Bench.RemoveClient(client);
	}
}

TEST_F(ConveyorClients, StayInSyncWhenBeltsAreAddedAndRemoved)
{
	Bench.AddClient();
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.05f, .Loss = 0.03f});
	constexpr double Length = 1200;
	TArray<AQPBuildableConveyorBelt*> belts;
	// Adds a belt between two others. Either of them may be null.
	const auto add = [&](int32 index, AActor* from, AActor* to)
	{
		const AActor* const neighbour = from ? from : to;
		const FVector place = neighbour ? neighbour->GetActorLocation() + FVector(from ? Length : -Length, 0, 0) : FVector();
		belts.Insert(AddBelt(Bench.Server, from, to, Length, place), index);
		TArray<FConveyorBeltItem> items;
		for (float offset = 1100; offset > 0; offset -= 150)
		{
			items.Emplace(FInventoryItem(index % 2 ? Goods.Ore : Goods.Bar), offset);
		}
		belts[index]->SetItems(items);
	};
	const auto countItems = [&]
	{
		int32 count = 0;
		for (const AQPBuildableConveyorBelt* const belt : belts)
		{
			count += belt->GetItems().Num();
		}
		return count;
	};
	add(0, nullptr, nullptr);
	int32 numExpected = 8;
	for (int32 second = 0; second < 48; ++second)
	{
		const int32 middle = belts.Num() / 2;
		if (second == 40)
		{
			Bench.AddClient();
			Bench.Settle(0);
		}
		else if (second % 8 == 7 && belts.Num() > 4)
		{
			// The line is split in two, and joined again.
			numExpected += 8 - belts[middle]->GetItems().Num();
			IQPDismantleInterface::Execute_Dismantle(belts[middle]);
			belts.RemoveAt(middle);
			Bench.Step(second % 16);
			add(middle, belts[middle - 1], belts[middle]);
		}
		else if (second % 4 == 3 && belts.Num() > 1)
		{
			const int32 end = second % 8 == 3 ? 0 : belts.Num() - 1;
			numExpected -= belts[end]->GetItems().Num();
			IQPDismantleInterface::Execute_Dismantle(belts[end]);
			belts.RemoveAt(end);
		}
		else
		{
			second % 2 ? add(0, nullptr, belts[0]) : add(belts.Num(), belts.Last(), nullptr);
			numExpected += 8;
		}
		Bench.Step(24, 1.f / 16);
		EXPECT_EQ(numExpected, countItems()) << "second " << second;
		for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
		{
			for (int32 index = 0; index < belts.Num() && second != 40; ++index)
			{
				// Waits for data that was lost and is sent again.
				Bench.StepUntil([&] { return GetLag(*client, belts[index]) <= 0.5f; }, 1);
				EXPECT_LE(GetLag(*client, belts[index]), 0.5f) << "belt " << index << ", second " << second;
			}
		}
	}
	const AQPConveyorChainActor* const chain = belts[0]->GetConveyorChainActor();
	EXPECT_EQ(belts.Num(), chain->GetNumConveyors()) << "one line in the end";
	EXPECT_EQ(numExpected, chain->GetNumItems());
}

TEST_F(ConveyorClients, StayInSyncAfterALostUpdate)
{
	const FNetMachine& client = Bench.AddClient();
	TArray<AQPBuildableConveyorBelt*> belts;
	const auto add = [&](AActor* from, AActor* to, double x)
	{
		belts.Add(AddBelt(Bench.Server, from, to, 1000, FVector(x, 0, 0)));
		belts.Last()->SetItems({{FInventoryItem(Goods.Ore), 900}, {FInventoryItem(Goods.Bar), 100}});
		Bench.Step(4);
	};
	add(nullptr, nullptr, 0);
	add(belts[0], nullptr, 1000);
	add(belts[1], nullptr, 2000);
	Bench.Settle(32);
	Bench.Network.SetConditions({.Delay = 0.1f, .Loss = 1.f});
	IQPDismantleInterface::Execute_Dismantle(belts.Pop());
	Bench.Step(4);
	Bench.Network.SetConditions({.Delay = 0.1f});
	add(nullptr, belts[0], -1000);
	Bench.Settle(32);
	ASSERT_TRUE(Bench.GetConnection(client));
	for (AQPBuildableConveyorBelt* const belt : belts)
	{
		// An item may just move on to the next belt.
		EXPECT_TRUE(Bench.StepUntil([&] { return belt->GetItems().Num() == Bench.FindCopy(client, belt)->GetItems().Num(); }, 1));
	}
}

TEST_F(ConveyorClients, TakeBackItemsPredictedOntoADismantledBelt)
{
	const FNetMachine& client = Bench.AddClient();
	ATestFastBelt* const first = AddBelt<ATestFastBelt>(Bench.Server, nullptr, nullptr, 2000);
	ATestFastBelt* const next = AddBelt<ATestFastBelt>(Bench.Server, first, nullptr, 2000, FVector(2000, 0, 0));
	Bench.Settle(32);
	Bench.Network.SetConditions({.Delay = 0.3f});
	first->SetItems({{FInventoryItem(Goods.Ore), 900}, {FInventoryItem(Goods.Bar), 700}, {FInventoryItem(Goods.Ore), 300}});
	Bench.Step(28);
	IQPDismantleInterface::Execute_Dismantle(next);
	Bench.Step(64);
	ASSERT_EQ(3, first->GetItems().Num());
	EXPECT_LE(GetLag(client, first), 0.05f);
	const TArray<FConveyorBeltItem> seen = Bench.FindCopy(client, first)->GetItems();
	ASSERT_EQ(3, seen.Num());
	EXPECT_NEAR(first->GetItems()[0].Offset, seen[0].Offset, 60);
}

TEST_F(ConveyorClients, SeeItemsOnBeltsThatStartFarAway)
{
	const FNetMachine& client = Bench.AddClient();
	const struct
	{
		double Length;
		int32 NumBelts;
	} lines[] = {{1300, 15}, {110'000, 3}};
	for (const auto& [length, numBelts] : lines)
	{
		// The belts are built toward the player.
		AQPBuildableConveyorBelt* belt = nullptr;
		for (int32 left = numBelts - 1; left >= 0; --left)
		{
			belt = AddBelt(Bench.Server, belt, nullptr, length, FVector(-3000 - left * length, length / 100, 0));
			Bench.Step(2);
		}
		TArray<FConveyorBeltItem> items;
		for (float offset = 1200; offset > 0; offset -= 150)
		{
			items.Emplace(FInventoryItem(Goods.Ore), offset);
		}
		belt->SetItems(items);
		Bench.Settle(16);
		EXPECT_LE(GetLag(client, belt), 0.5f) << numBelts;
	}
}

TEST_F(ConveyorClients, SurviveDamagedMessages)
{
	const FNetMachine& ann = Bench.AddClient();
	AQPBuildableStorage* const source = AddContainer(Bench.Server);
	ATestConveyorBelt* const belt = AddBelt(Bench.Server, source, nullptr, 2000);
	source->GetStorageInventory()->AddStack(FInventoryStack(20, Goods.Ore));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return belt->GetItems().Num() > 3 && Bench.FindCopy(ann, belt->GetConveyorChainActor()); }));

	AQPConveyorChainActor* const chain = belt->GetConveyorChainActor();
	FConveyorItemChanges changes;
	TSharedPtr<INetDeltaBaseState> known;
	// The first message contains all items, the second only the changes.
	TArray<uint8> messages[2];
	for (TArray<uint8>& message : messages)
	{
		FNetBitWriter writer(Bench.GetConnection(ann)->PackageMap);
		TSharedPtr<INetDeltaBaseState> sent;
		FNetDeltaSerializeInfo info;
		info.Object = chain;
		info.Writer = &writer;
		info.OldState = known.Get();
		info.NewState = &sent;
		ASSERT_TRUE(changes.NetDeltaSerialize(info));
		known = sent;
		message = *writer.GetBuffer();
		belt->Factory_RemoveItemAt(1);
		Bench.Step(16);
	}
	AQPConveyorChainActor* const copy = Bench.FindCopy(ann, chain);
	UPackageMap* const map = ann.GetController()->GetNetConnection()->PackageMap;
	for (const TArray<uint8>& message : messages)
	{
		ReadMangled(message,
			[&](const TArray<uint8>& bytes)
			{
				FNetBitReader reader(map, bytes.GetData(), bytes.Num() * 8);
				FNetDeltaSerializeInfo info;
				info.Object = copy;
				info.Reader = &reader;
				changes.NetDeltaSerialize(info);
				copy->Factory_Tick(0.1f);
			});
	}
}
