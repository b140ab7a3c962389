#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "SampleRound.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"

namespace
{
	FString Describe(const UQPInventoryComponent* inventory)
	{
		TArray<FInventoryStack> stacks;
		if (inventory)
		{
			inventory->GetInventoryStacks(stacks, true);
		}
		FString text;
		for (const FInventoryStack& stack : stacks)
		{
			text += stack.HasItems() ? FString::Printf(TEXT("%d %s|"), stack.NumItems, *stack.Item.GetItemClass()->GetName())
									 : FString(TEXT("|"));
		}
		return text;
	}

	TSubclassOf<UQPItemDescriptor> Plate()
	{
		return LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	}

	/** Ann and Ben are clients in the sample game's camp. */
	class Camp : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		Camp() : FJoinedPlayersTest(TEXT("Camp"), GetParam())
		{
			for (AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(Bench.Server))
			{
				Container = storage->GetName() == TEXT("Container") ? storage : Container;
			}
		}

		AQPCharacterPlayer* OnServer(const FNetMachine& client) const
		{
			return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		USampleRequests* Ask(const FNetMachine& client) const { return USampleRequests::Get(GetBody(client)); }
		bool HasOpen(const FNetMachine& client, AActor* thing) const
		{
			const AActor* const opened = Ask(client) ? Ask(client)->GetOpened() : nullptr;
			return opened && opened == Bench.FindCopy(client, thing);
		}
		void Open(const FNetMachine& client, AActor* thing)
		{
			OnServer(client)->SetActorLocation(thing->GetActorLocation() + FVector(300, &client == &Ann ? -100 : 100, 100));
			Bench.Settle(8);
			Ask(client)->Server_Open(Bench.FindCopy(client, thing));
			EXPECT_TRUE(Bench.StepUntil([&] { return HasOpen(client, thing); }));
		}

		/** Returns what differs between the server and a client that should show the same. Empty if nothing does. */
		FString FindDifference() const
		{
			const UWorld* const server = Bench.Server;
			for (const FNetMachine* const client : {&Ann, &Ben})
			{
				const auto compare = [&](UQPInventoryComponent* inventory)
				{
					const FString there = Describe(inventory);
					const FString here = Describe(Bench.FindCopy(*client, inventory));
					return there == here ? FString()
										 : FString::Printf(TEXT("%s: %s at the server, %s at %s"), *inventory->GetFullName(),
											   *there, *here, client == &Ann ? TEXT("Ann") : TEXT("Ben"));
				};
				FString difference =
					compare(OnServer(*client)->GetInventory()) + compare(OnServer(*client)->GetUploadInventory());
				for (AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(server))
				{
					difference += HasOpen(*client, storage) ? compare(storage->GetStorageInventory()) : FString();
				}
				for (AQPItemPickup* const pickup : TActorRange<AQPItemPickup>(server))
				{
					const AQPItemPickup* const copy = Bench.FindCopy(*client, pickup);
					difference += copy && copy->GetNumItems() == pickup->GetNumItems() ? FString() : pickup->GetFullName();
				}
				int32 crates = 0;
				for (AQPCrate* const crate : TActorRange<AQPCrate>(server))
				{
					++crates;
					difference += HasOpen(*client, crate) ? compare(crate->GetInventory()) : FString();
				}
				for (const AQPCrate* const crate : TActorRange<AQPCrate>(client->GetWorld()))
				{
					crates -= IsValid(crate);
				}
				difference += crates == 0 ? FString() : FString(TEXT("crates"));
				difference += AQPCentralStorageSubsystem::Get(server)->GetNumItemsFromCentralStorage(Plate()) ==
									  AQPCentralStorageSubsystem::Get(client->GetWorld())->GetNumItemsFromCentralStorage(Plate())
								  ? FString()
								  : FString(TEXT("central storage"));
				if (!difference.IsEmpty())
				{
					return difference;
				}
			}
			return FString();
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
		AQPBuildableStorage* Container = nullptr;
	};
}

INSTANTIATE_TEST_SUITE_P(Hosts, Camp, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_P(Camp, ClientsSeeTheSameAfterEachStepOfARound)
{
	Open(Ben, Container);
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayRound"), GetController(Ann));
	for (int32 done = 0; !round->IsOver();)
	{
		Bench.Step();
		Ann.Do([&] { round->Tick(1.f / 32); });
		if (round->GetNumStepsDone() != done)
		{
			done = round->GetNumStepsDone();
			EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); }, 2.f))
				<< "after step " << done << ": " << FindDifference();
		}
	}
	EXPECT_EQ(round->GetFailure(), TEXT(""));
	EXPECT_TRUE(Describe(Bench.FindCopy(Ben, Container->GetStorageInventory())).StartsWith(TEXT("15 Desc_IronPlate_C|")));
}

TEST_P(Camp, PlayersWhoDieSideBySideFetchTheirOwnItems)
{
	const FNetMachine* const players[] = {&Ann, &Ben};
	TUniquePtr<FSampleRound> rounds[2];
	for (const int32 index : {0, 1})
	{
		AQPCharacterPlayer* const body = OnServer(*players[index]);
		body->GetInventory()->Empty();
		body->GetInventory()->AddStack(FInventoryStack(10 + index, Plate()));
		body->SetActorLocation(Container->GetActorLocation() + FVector(300, index * 150, 100));
		rounds[index] = FSampleRound::Make(TEXT("PlayDeathRound"), GetController(*players[index]));
	}
	Bench.Settle(16);
	while (!rounds[0]->IsOver() || !rounds[1]->IsOver())
	{
		Bench.Step();
		for (const int32 index : {0, 1})
		{
			players[index]->Do([&] { rounds[index]->Tick(1.f / 32); });
		}
	}
	for (const int32 index : {0, 1})
	{
		EXPECT_EQ(rounds[index]->GetFailure(), TEXT(""));
		EXPECT_EQ(OnServer(*players[index])->GetInventory()->GetNumItems(Plate()), 10 + index);
	}
}

TEST_P(Camp, TwoPlayersTakingFromOneContainerLoseNoItems)
{
	UQPInventoryComponent* const items = Container->GetStorageInventory();
	for (AQPCharacterPlayer* const player : {OnServer(Ann), OnServer(Ben)})
	{
		player->GetInventory()->Empty();
	}
	items->AddStack(FInventoryStack(90, Plate()));
	Open(Ann, Container);
	Open(Ben, Container);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); })) << FindDifference();

	const auto count = [&](const FNetMachine& client) { return OnServer(client)->GetInventory()->GetNumItems(nullptr); };
	const auto pull = [&](const FNetMachine& client)
	{
		UQPInventoryComponent* const seen = Bench.FindCopy(client, items);
		Ask(client)->Server_SplitStack(seen, seen->GetFirstIndexWithItem(), 10);
		Ask(client)->Server_TakeHalf(seen, GetBody(client)->GetInventory(), Plate());
	};
	for (int32 round = 0; round < 3; ++round)
	{
		pull(Ann);
		pull(Ben);
		Bench.Settle(16);
		EXPECT_EQ(count(Ann) + count(Ben) + items->GetNumItems(nullptr), 90) << "round " << round;
		EXPECT_EQ(FindDifference(), TEXT("")) << "round " << round;
	}
	EXPECT_GT(count(Ann) + count(Ben), 0);
}

TEST_P(Camp, RejectsInventoryRequestsOutOfReach)
{
	UQPInventoryComponent* const items = Container->GetStorageInventory();
	items->AddStack(FInventoryStack(50, Plate()));
	AQPCharacterPlayer* const ann = OnServer(Ann);
	AQPCharacterPlayer* const ben = OnServer(Ben);
	UQPWorkBench* bench = nullptr;
	for (AActor* const actor : TActorRange<AActor>(Bench.Server))
	{
		bench = bench ? bench : actor->FindComponentByClass<UQPWorkBench>();
	}
	const TSubclassOf<UQPItemDescriptor> ingot = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"));
	ann->GetInventory()->AddStack(FInventoryStack(10, ingot));
	const TSubclassOf<UQPRecipe> press = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate"));
	const TSubclassOf<UQPRecipe> smelt = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
	Bench.Settle(16);

	const auto copy = [&](auto* original) { return Bench.FindCopy(Ann, original); };
	const auto describeAll = [&]
	{ return Describe(items) + TEXT(" / ") + Describe(ann->GetInventory()) + TEXT(" / ") + Describe(ben->GetInventory()); };
	const FString before = describeAll();
	const auto tryEverything = [&]
	{
		USampleRequests* const ask = Ask(Ann);
		ask->Server_TakeHalf(copy(items), copy(ann->GetInventory()), Plate());
		ask->Server_TakeAll(copy(items), copy(ann->GetInventory()));
		ask->Server_Sort(copy(items));
		ask->Server_SplitStack(copy(items), 0, 10);
		ask->Server_TakeHalf(copy(ben->GetInventory()), copy(ann->GetInventory()), ingot);
		ask->Server_TakeAll(copy(ben->GetInventory()), copy(ann->GetInventory()));
		ask->Server_TakeHalf(nullptr, copy(ann->GetInventory()), ingot);
		ask->Server_SplitStack(copy(ann->GetInventory()), 0, -5);
		ask->Server_SplitStack(copy(ann->GetInventory()), 1000000, 5);
		ask->Server_SplitStack(copy(ann->GetInventory()), -1, 5);
		ask->Server_PayCraft(copy(bench), press);
		Bench.Settle(16);
	};
	tryEverything();
	EXPECT_EQ(describeAll(), before) << "from afar";
	Ask(Ann)->Server_Open(copy(Container));
	tryEverything();
	EXPECT_EQ(describeAll(), before) << "opened from afar";
	EXPECT_FALSE(Ask(Ann)->GetOpened());

	Open(Ann, Container);
	ann->SetActorLocation(FVector(5000, 0, 100));
	tryEverything();
	EXPECT_EQ(describeAll(), before) << "gone away with it open";

	// A bench makes only its own recipes, and serves one player at a time.
	Open(Ben, bench->GetOwner());
	ann->SetActorLocation(ben->GetActorLocation() + FVector(0, 200, 0));
	Bench.Settle(8);
	Ask(Ann)->Server_Open(copy(bench->GetOwner()));
	tryEverything();
	EXPECT_EQ(bench->GetWorkBenchUser(), ben);
	EXPECT_EQ(describeAll(), before) << "at another's bench";
	Ask(Ben)->Server_Close();
	Bench.Settle(8);
	Open(Ann, bench->GetOwner());
	Ask(Ann)->Server_PayCraft(copy(bench), smelt);
	Ask(Ann)->Server_PayCraft(copy(bench), press);
	Bench.Settle(16);
	EXPECT_EQ(ann->GetInventory()->GetNumItems(ingot), 9);
	ann->Destroy();
	EXPECT_FALSE(bench->GetWorkBenchUser()) << "of a body that has vanished";
}
