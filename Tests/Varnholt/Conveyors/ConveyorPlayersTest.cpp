#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPConveyorInstanceMeshBucket.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "SampleBelts.h"
#include "Storage/QPBuildableStorage.h"
#include "TestConveyors.h"

namespace
{
	/** Ann and Ben stand at a belt, each at a machine of their own. */
	class ConveyorPlayers : public FJoinedPlayersTest
	{
	protected:
		AQPCharacterPlayer* OnServer(const FNetMachine& client) const
		{
			return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		void StandAt(const FNetMachine& client, const FVector& place) const
		{
			OnServer(client)->SetActorLocation(place, false, nullptr, ETeleportType::TeleportPhysics);
			GetController(client)->SetControlRotation(FRotator(-38, -90, 0));
		}

		const FTestGoods Goods;
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(ConveyorPlayers, LoseNothingWhateverTheyDo)
{
	Bench.Network.SetConditions({.Delay = 0.1f, .Loss = 0.02f});
	UWorld* const world = Bench.Server;
	AQPBuildableStorage* const source = AddContainer(world);
	AQPBuildableStorage* const target = AddContainer(world);
	AQPBuildableStorage* const aside = AddContainer(world);
	ATestSmartSplitter* const sorter = world->SpawnActor<ATestSmartSplitter>();
	AddBelt(world, sorter, target, 500);
	AddBelt(world, sorter, aside, 500);
	AActor* const last = AddBelt(world, nullptr, sorter, 900, FVector(2500, 0, 20));
	AQPBuildableConveyorBelt* const middle = AddBelt(world, nullptr, last, 1500, FVector(1000, 0, 20));
	AddBelt(world, source, middle, 1000, FVector(0, 0, 20));
	constexpr int32 Num = 300;
	for (const auto& kind : {Goods.Ore, Goods.Bar})
	{
		source->GetStorageInventory()->AddStack(FInventoryStack(Num, kind));
	}
	const auto count = [&](const UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> kind)
	{ return inventory->GetNumItems(kind); };
	const auto expectAll = [&](const char* step)
	{
		for (const auto& kind : {Goods.Ore, Goods.Bar})
		{
			int32 total = count(OnServer(Ann)->GetInventory(), kind) + count(OnServer(Ben)->GetInventory(), kind);
			for (const AQPBuildable* const building : TActorRange<AQPBuildable>(world))
			{
				// What it would give back: what lies on belts, in buffers and in containers.
				TArray<FInventoryStack> contents;
				if (IsValid(building) && !building->IsAboutToBeDismantled())
				{
					IQPDismantleInterface::Execute_GetDismantleRefund(building, contents, false);
				}
				for (const FInventoryStack& stack : contents)
				{
					total += stack.Item.GetItemClass() == kind ? stack.NumItems : 0;
				}
			}
			EXPECT_EQ(Num, total) << step << ": " << kind->GetName();
		}
	};

	Bench.Step(32 * 3);
	expectAll("at first");

	StandAt(Ann, FVector(600, 200, 100));
	StandAt(Ben, FVector(900, 200, 100));
	Bench.Step(32);
	for (int32 tap = 0; tap < 12; ++tap)
	{
		Ann.GetScreen().Tap(EKeys::E);
		Ben.GetScreen().Tap(EKeys::E);
		Bench.Step(5);
		expectAll("while both take items");
	}
	for (const FNetMachine* const client : {&Ann, &Ben})
	{
		UQPInventoryComponent* const pockets = OnServer(*client)->GetInventory();
		EXPECT_GT(count(pockets, Goods.Ore) + count(pockets, Goods.Bar), 0);
	}

	sorter->SetSortRules({{Goods.Ore, 0}, {Goods.Bar, 1}});
	Bench.Step(32 * 2);
	expectAll("with a rule");

	AQPBuildableConveyorBelt* const fast = FSampleBelts::Replace(middle, ATestFastBelt::StaticClass());
	expectAll("with a faster belt");
	Bench.Step(32 * 2);
	expectAll("two seconds later");

	// In the middle of it, and out again, which joins the belts.
	AQPBuildable* const splitter = FSampleBelts::BuildInto(fast, 700, ATestSplitter::StaticClass());
	expectAll("with a splitter");
	Bench.Step(32 * 2);
	expectAll("with a splitter at work");
	FSampleBelts::Remove(splitter, OnServer(Ann));
	expectAll("without the splitter");
	Bench.Step(32 * 10);
	expectAll("at the end");
	EXPECT_GT(count(aside->GetStorageInventory(), Goods.Bar), 50) << "the line works as before";
}

TEST_F(ConveyorPlayers, SeeItemsWhereTheyAre)
{
	ATestConveyorBelt* const belt = AddBelt(Bench.Server, nullptr, nullptr, 6000, FVector(0, 400, 20));
	TArray<FConveyorBeltItem> items;
	for (int32 index = 0; index < 40; ++index)
	{
		items.Emplace(FInventoryItem(Goods.Ore), 5950 - float(index) * 130);
	}
	belt->SetItems(items);
	Bench.Step(64);
	const AQPConveyorItemSubsystem* const drawing = AQPConveyorItemSubsystem::Get(Ann);
	const auto countDrawn = [&](double x)
	{
		int32 count = 0;
		const FConveyorItemRenderEntry* const entry = drawing->FindEntry(Goods.Ore);
		for (int32 index = 0; entry && index < entry->Buckets.Num(); ++index)
		{
			for (const FRenderTransform& place : entry->Buckets[index]->GetDrawn())
			{
				count += FMath::Abs(place.Origin.X - x) < 20 && FMath::Abs(place.Origin.Y - 400) < 1;
			}
		}
		return count;
	};
	const TArray<FConveyorBeltItem> shown = Bench.FindCopy(Ann, belt)->GetItems();
	EXPECT_EQ(40, shown.Num());
	for (const FConveyorBeltItem& item : shown)
	{
		EXPECT_EQ(1, countDrawn(FMath::Min(item.Offset, belt->GetLength()))) << item.Offset;
	}

	// Out of sight, nothing is drawn.
	StandAt(Ann, FVector(100'000, 0, 100));
	EXPECT_TRUE(Bench.StepUntil([&] { return countDrawn(6000) == 0; }));
}
