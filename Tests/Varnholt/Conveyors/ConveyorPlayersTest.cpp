#include "Buildables/QPBuildableSubsystem.h"
#include "BuildingPlayers.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildablePole.h"
#include "Conveyors/QPConveyorInstanceMeshBucket.h"
#include "Conveyors/QPConveyorItemSubsystem.h"
#include "Conveyors/QPConveyorRemoteCallObject.h"
#include "Conveyors/QPConveyorUseStates.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/InstancedStaticMesh.h"
#include "Engine/NetConnection.h"
#include "Interface/QPOutlineComponent.h"
#include "Recipes/QPRecipeManager.h"
#include "SampleContent.h"
#include "SampleMachineRequests.h"
#include "SampleRequests.h"
#include "Settings/QPGameUserSettings.h"
#include "Storage/QPBuildableStorage.h"
#include "TestConveyors.h"

namespace
{
	/** Ann and Ben are clients and stand at a belt. */
	class ConveyorPlayers : public FBuildingPlayersTest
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

		static TSubclassOf<UQPRecipe> FindConveyorRecipe(const TCHAR* name)
		{
			return LoadSample<UQPRecipe>(TEXT("Conveyors"), name);
		}
		/** Gives the player the price of `count` buildings, and selects the recipe. */
		void Hold(const FNetMachine& player, const TCHAR* name, TSubclassOf<UQPRecipe> recipe, int32 count) const
		{
			AQPRecipeManager::Get(Bench.Server.GetWorld())->AddAvailableRecipe(recipe);
			for (const FItemAmount& cost : UQPRecipe::GetIngredients(recipe))
			{
				GetPockets(name)->AddStack(FInventoryStack(cost.Amount * count, cost.ItemClass));
			}
			GetBody(player)->HotKeyRecipe(recipe);
		}
		void Aim(const FNetMachine& player, const FVector& place)
		{
			LookAt(player, place);
			Bench.Step(16);
			EXPECT_TRUE(Bench.StepUntil(
				[&]
				{
					LookAt(player, place);
					return CanBuild(player);
				}));
		}

		static AQPBuildableConveyorLift* AddLift(UWorld* world, const FVector& place)
		{
			UClass* const type = LoadSample<AActor>(TEXT("Conveyors/Build_Lift"));
			auto* const lift = world->SpawnActorDeferred<AQPBuildableConveyorLift>(type, FTransform(place));
			lift->SetTopTransform(FTransform(FVector(0, 0, 600)));
			lift->FinishSpawning(FTransform(place));
			return lift;
		}

		const FTestGoods Goods;
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(ConveyorPlayers, LoseNoItemsWhileUsingAndChangingBelts)
{
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.05f, .Loss = 0.03f});
	UWorld* const world = Bench.Server;
	const auto addContent = [&](const TCHAR* recipe, AActor* from, AActor* to, double length, const FVector& place)
	{
		const TSubclassOf<UQPRecipe> price = FindConveyorRecipe(recipe);
		AQPBuildableConveyorBelt* const belt =
			AddBelt(world, AQPBuildable::GetBuildableClassFromRecipe(price), from, to, length, place);
		belt->SetBuiltWithRecipe(price);
		return belt;
	};
	AQPBuildableStorage* const source = AddContainer(world);
	AQPBuildableStorage* const target = AddContainer(world);
	AQPBuildableStorage* const aside = AddContainer(world);
	target->SetActorLocation(FVector(4600, 0, 0));
	aside->SetActorLocation(FVector(3600, 2000, 0));
	source->SetActorLocation(FVector(-1000, 0, 0));
	AQPBuildableSplitterSmart* const sorter = world->SpawnActor<AQPBuildableSplitterSmart>(
		AQPBuildable::GetBuildableClassFromRecipe(FindConveyorRecipe(TEXT("Recipe_BuildSorter"))), FVector(3600, 0, 0),
		FRotator::ZeroRotator);
	const TCHAR* const slow = TEXT("Recipe_BuildSlowBelt");
	const TCHAR* const fast = TEXT("Recipe_BuildFastBelt");
	addContent(fast, sorter, target, 500, FVector(3700, 0, 100));
	addContent(fast, sorter, aside, 500, FVector(3700, 1000, 100));
	AActor* const last = addContent(fast, nullptr, sorter, 1000, FVector(2500, 0, 100));
	AActor* const middle = addContent(slow, nullptr, last, 1600, FVector(900, 0, 100));
	addContent(fast, source, middle, 900, FVector(0, 0, 100));
	constexpr int32 Num = 200;
	for (const auto& kind : {Goods.Ore, Goods.Bar})
	{
		source->GetStorageInventory()->AddStack(FInventoryStack(Num, kind));
	}
	const auto expectAll = [&](const char* step)
	{
		for (const auto& kind : {Goods.Ore, Goods.Bar})
		{
			int32 total = OnServer(Ann)->GetInventory()->GetNumItems(kind) + OnServer(Ben)->GetInventory()->GetNumItems(kind);
			for (const AQPBuildable* const building : TActorRange<AQPBuildable>(world))
			{
				// Counts the items that the building would give back: those on belts, in buffers and in containers.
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
	const auto wait = [&](float seconds, const char* step)
	{
		for (float time = 0; time < seconds; time += 0.25f)
		{
			Bench.Step(8);
			expectAll(step);
		}
	};
	const auto expectSameOnAll = [&](const char* step)
	{
		for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
		{
			for (AQPBuildableConveyorBase* const belt : TActorRange<AQPBuildableConveyorBase>(world))
			{
				const auto getLag = [&]
				{ return IsValid(belt) && !belt->GetIsDismantled() ? GetItemLag(Bench, *client, belt) : 0.f; };
				// Waits for data that was lost and is sent again.
				Bench.StepUntil([&] { return getLag() <= 0.5f; }, 1);
				EXPECT_LE(getLag(), 0.5f) << step << ", at " << belt->GetActorLocation().X;
			}
		}
	};

	wait(3, "at first");
	StandAt(Ann, FVector(500, 200, 100));
	StandAt(Ben, FVector(800, 200, 100));
	wait(1, "at the belt");
	for (int32 tap = 0; tap < 12; ++tap)
	{
		Ann.GetScreen().Tap(EKeys::E);
		Ben.GetScreen().Tap(EKeys::E);
		wait(0.25f, "while both take items");
	}
	for (const FNetMachine* const client : {&Ann, &Ben})
	{
		UQPInventoryComponent* const pockets = OnServer(*client)->GetInventory();
		EXPECT_GT(pockets->GetNumItems(Goods.Ore) + pockets->GetNumItems(Goods.Bar), 0);
	}

	StandAt(Ann, FVector(3600, -250, 100));
	wait(1, "at the sorter");
	USampleRequests* const requests = USampleRequests::Get(GetBody(Ann));
	USampleMachineRequests* const settings = USampleRequests::Get<USampleMachineRequests>(GetBody(Ann));
	auto* const herSorter = Bench.FindCopy(Ann, sorter);
	settings->Server_AddSortRule(herSorter, {Goods.Ore, 0});
	wait(1, "with a rule for something that she has not opened");
	EXPECT_EQ(sorter->GetNumSortRules(), 1);
	requests->Server_Open(herSorter);
	settings->Server_RemoveSortRule(herSorter, sorter->GetSortRuleAt(0));
	settings->Server_AddSortRule(herSorter, {Goods.Ore, 0});
	settings->Server_AddSortRule(herSorter, {Goods.Bar, 1});
	wait(2, "with rules");
	EXPECT_TRUE(Bench.StepUntil([&] { return sorter->GetNumSortRules() == 2 && herSorter->GetNumSortRules() == 2; }));
	expectSameOnAll("with rules");

	// Ben replaces the middle belt with a faster one.
	StandAt(Ben, FVector(1600, 400, 100));
	Hold(Ben, TEXT("Ben"), FindConveyorRecipe(fast), 8);
	wait(1, "with the gun in hand");
	Aim(Ben, FVector(1700, 0, 100));
	EXPECT_TRUE(GetPreview(Ben)->IsUpgrade());
	Tap(Ben, EKeys::LeftMouseButton);
	wait(2, "with a faster belt");
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(world, FindConveyorRecipe(fast)).Num() == 5; }));
	expectSameOnAll("with a faster belt");

	// Ann adds a splitter to this belt.
	StandAt(Ann, FVector(1700, -400, 100));
	const TSubclassOf<UQPRecipe> splitter = FindConveyorRecipe(TEXT("Recipe_BuildSplitter"));
	Hold(Ann, TEXT("Ann"), splitter, 1);
	wait(1, "with the other gun in hand");
	Aim(Ann, FVector(1700, 0, 100));
	Tap(Ann, EKeys::LeftMouseButton);
	wait(2, "with a splitter");
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(world, splitter).Num() == 1; }));
	Bench.AddClient();
	wait(3, "with a splitter at work");
	expectSameOnAll("with a splitter and somebody new");

	// Ann removes the splitter, which joins the belts again.
	GetBody(Ann)->HotKeyDismantle();
	wait(1, "before the splitter goes");
	LookAt(Ann, FVector(1700, 0, 170));
	wait(1, "before the splitter goes");
	GetBody(Ann)->GetBuildGun()->GetCurrentState()->PrimaryFire();
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(world, splitter).IsEmpty(); }));
	wait(10, "without the splitter");
	expectSameOnAll("without the splitter");
	EXPECT_GT(aside->GetStorageInventory()->GetNumItems(Goods.Bar), 20) << "the line works as before";
}

TEST_F(ConveyorPlayers, SeeItemsAtTheirActualLocations)
{
	ATestConveyorBelt* const belt = AddBelt(Bench.Server, nullptr, nullptr, 6000, FVector(0, 400, 20));
	TArray<FConveyorBeltItem> items;
	for (int32 index = 0; index < 40; ++index)
	{
		items.Emplace(FInventoryItem(Goods.Ore), 5950 - float(index) * 130);
	}
	belt->SetItems(items);
	Bench.Settle(64);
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

	// Only the last item has moved. Those at the end of the belt stood still.
	items = belt->GetItems();
	items.Last().Offset = 100;
	belt->SetItems(items);
	const auto countMoving = [&]
	{
		int32 numMoving = 0;
		for (const UQPConveyorInstanceMeshBucket* const bucket : drawing->FindEntry(Goods.Ore)->Buckets)
		{
			const auto* const proxy = static_cast<const FInstancedStaticMeshSceneProxy*>(bucket->GetSceneProxy());
			for (int32 index = 0; index < bucket->GetDrawn().Num(); ++index)
			{
				numMoving += proxy->InstanceTransforms[index].Origin != proxy->PreviousInstanceTransforms[index].Origin;
			}
		}
		return numMoving;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return countMoving() > 0; }));
	Bench.Step(8);
	EXPECT_EQ(1, countMoving());

	// In a lift, each item hangs from a hook. Items without their own mesh are drawn as sacks.
	const auto load = [](const TCHAR* path) { return LoadClass<UQPItemDescriptor>(nullptr, path); };
	UClass* const concrete = load(TEXT("/Game/Items/Desc_Concrete.Desc_Concrete_C"));
	AddLift(Bench.Server, FVector(300, 800, 20))->SetItems({{FInventoryItem(Goods.Ore), 300}, {FInventoryItem(concrete), 100}});
	Bench.Settle(64);
	const auto countAll = [&](UClass* kind)
	{
		int32 count = 0;
		for (const UQPConveyorInstanceMeshBucket* const bucket : drawing->FindEntry(kind)->Buckets)
		{
			count += bucket->GetDrawn().Num();
		}
		return count;
	};
	EXPECT_EQ(2, countAll(load(TEXT("/Game/Conveyors/Desc_LiftHook.Desc_LiftHook_C"))));
	EXPECT_EQ(41, countAll(Goods.Ore));
	EXPECT_EQ(1, countAll(concrete));
	EXPECT_NE(INDEX_NONE, UQPItemDescriptor::IsItemEncountered(Goods.Ore));

	// Ann gets only an item within reach, whatever she asks for.
	StandAt(Ann, FVector(1500, 600, 100));
	Bench.Settle(16);
	const UQPOutlineComponent* const outlines = GetBody(Ann)->GetOutline();
	const FActorOutlineState* const outline = outlines->GetOutlineStateForActor(Bench.FindCopy(Ann, belt));
	ASSERT_TRUE(outline && !outline->OutlineProxies.IsEmpty());
	const UStaticMeshComponent* const item = outline->OutlineProxies.CreateConstIterator()->Value;
	EXPECT_TRUE(item->GetStaticMesh() && item->IsVisible() && item->bRenderCustomDepth);
	auto* const requests = GetController(Ann)->GetRemoteCallObjectOfClass<UQPConveyorRemoteCallObject>();
	for (const float offset : {4000.f, 1500.f})
	{
		requests->Server_OnUse(Bench.FindCopy(Ann, belt), offset, Goods.Ore);
		Bench.Settle(16);
		EXPECT_EQ(offset < 2000 ? 1 : 0, GetPockets(TEXT("Ann"))->GetNumItems(Goods.Ore)) << offset;
	}

	// Belts out of sight are not drawn.
	StandAt(Ann, FVector(100'000, 0, 100));
	EXPECT_TRUE(Bench.StepUntil([&] { return countDrawn(6000) == 0; }));
}

TEST_F(ConveyorPlayers, CanSwitchBetweenBothItemRenderers)
{
	const auto drawTogether = [](bool isChosen)
	{
		UQPGameUserSettings::GetQPGameUserSettings()->ForceSetOptionValue(
			TEXT("conveyor.UseExperimental"), FVariant(isChosen), nullptr);
	};
	drawTogether(false);
	AQPBuildableConveyorBelt* const belt = AddBelt(Bench.Server, nullptr, nullptr, 1000, FVector(0, 400, 20));
	belt->SetItems({{FInventoryItem(Goods.Ore), 700}, {FInventoryItem(Goods.Bar), 400}, {FInventoryItem(Goods.Ore), 100}});
	AQPBuildableConveyorLift* const lift = AddLift(Bench.Server, FVector(300, 800, 20));
	lift->SetItems({{FInventoryItem(Goods.Ore), 300}, {FInventoryItem(Goods.Bar), 100}});
	// Returns the number of drawn items of each type.
	const auto getShown = [&](AQPBuildableConveyorBase* conveyor)
	{
		TArray<int32> counts;
		const AQPBuildableConveyorBase* const copy = Bench.FindCopy(Ann, conveyor);
		TArray<UInstancedStaticMeshComponent*> meshes;
		if (copy)
		{
			copy->GetComponents(meshes);
		}
		for (const UInstancedStaticMeshComponent* const mesh : meshes)
		{
			counts.Add(mesh->GetInstanceCount());
		}
		counts.Sort();
		return counts;
	};
	const auto waitFor = [&](AQPBuildableConveyorBase* conveyor, const TArray<int32>& counts)
	{ EXPECT_TRUE(Bench.StepUntil([&] { return getShown(conveyor) == counts; })) << testing::PrintToString(getShown(conveyor)); };
	waitFor(belt, {1, 2});
	waitFor(lift, {1, 1, 2});
	EXPECT_EQ(nullptr, AQPConveyorItemSubsystem::Get(Ann)->FindEntry(Goods.Ore)) << "only once";
	belt->Factory_RemoveItemAt(1);
	waitFor(belt, {2});
	belt->Factory_RemoveItemAt(0);
	waitFor(belt, {1});
	drawTogether(true);
	waitFor(belt, {});
	EXPECT_TRUE(Bench.StepUntil([&] { return AQPConveyorItemSubsystem::Get(Ann)->FindEntry(Goods.Ore) != nullptr; }));
}

TEST_F(ConveyorPlayers, TakeTheItemThatTheyLookAt)
{
	AQPBuildableConveyorBelt* const belt = AddBelt(Bench.Server, nullptr, nullptr, 1000, FVector(0, 0, 20));
	belt->SetItems({{FInventoryItem(Goods.Ore), 1000}, {FInventoryItem(Goods.Bar), 880}, {FInventoryItem(Goods.Ore), 760}});
	StandAt(Ann, FVector(880, 200, 100));
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			LookAt(Ann, FVector(880, 0, 40));
			const auto* const item = Cast<UQPUseState_ConveyorBeltValid>(GetBody(Ann)->GetCachedUseState().AdditionalData);
			return item && item->Item.Item.GetItemClass() == Goods.Bar;
		}));
	const UQPInventoryComponent* const pockets = OnServer(Ann)->GetInventory();
	const int32 numOres = pockets->GetNumItems(Goods.Ore);
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(Goods.Bar) == 1; }));
	EXPECT_EQ(numOres, pockets->GetNumItems(Goods.Ore));
}

TEST_F(ConveyorPlayers, SeePolesAndLiftsAsHighAsTheyWereBuilt)
{
	constexpr float Height = 250;
	const FTransform place(FVector(500, 0, 0));
	AQPBuildablePole* const pole =
		Bench.Server->SpawnActorDeferred<AQPBuildablePole>(LoadSample<AActor>(TEXT("Conveyors/Build_BeltPole")), place);
	pole->SetBuiltWithRecipe(FindConveyorRecipe(TEXT("Recipe_BuildBeltPole")));
	pole->SetPoleHeight(Height);
	pole->FinishSpawning(place);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, pole); }));
	const AQPBuildablePole* const seen = Bench.FindCopy(Ann, pole);
	EXPECT_EQ(Height, seen->FindComponentByClass<UQPFactoryConnectionComponent>()->GetComponentLocation().Z);
	EXPECT_TRUE(pole->GetPoleMesh());
	EXPECT_EQ(pole->GetPoleMesh(), seen->GetPoleMesh());

	AQPBuildableConveyorLift* const lift = AddLift(Bench.Server, FVector(500, 800, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, lift); }));
	EXPECT_EQ(lift->GetTopTransform().GetTranslation(), Bench.FindCopy(Ann, lift)->GetTopTransform().GetTranslation());
}
