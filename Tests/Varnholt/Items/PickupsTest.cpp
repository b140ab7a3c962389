#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "ContentBench.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Environment/QPItemRegrowSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemDrop.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "ItemsGame.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace
{
	TSubclassOf<UQPItemDescriptor> LoadItem(const TCHAR* name)
	{
		return LoadSample<UQPItemDescriptor>(TEXT("Items"), name);
	}

	/** A stack holds 100 screws, 50 stones, or one relic. */
	class Pickups : public testing::Test
	{
	protected:
		Pickups() { Ann->GetInventory()->SetDefaultSize(2); }

		/** Loads the game module, and with it the texts of the game. */
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		AQPItemPickup_Spawnable* Drop(int32 count, const TCHAR* item, const FVector& place = FVector(100, 0, 0)) const
		{
			return AQPItemPickup_Spawnable::AddItemToWorldStackAtLocation(
				Ann->GetInventory(), FInventoryStack(count, LoadItem(item)), place, FRotator::ZeroRotator);
		}
		/** Adds a floor or a wall. */
		void AddBox(const FVector& center, const FVector& extent)
		{
			AActor* const actor = World.Spawn<AActor>();
			UBoxComponent* const box = NewObject<UBoxComponent>(actor);
			box->SetBoxExtent(extent);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			actor->SetRootComponent(box);
			box->RegisterComponent();
			actor->SetActorLocation(center);
		}

		FTestWorld World{{.GameMode = AItemsGameMode::StaticClass()}};
		FTestPlayer Player{World};
		AQPCharacterPlayer* const Ann = CastChecked<AQPCharacterPlayer>(Player->GetPawn());
		const TSubclassOf<UQPItemDescriptor> Screw = LoadItem(TEXT("Desc_IronScrew"));
	};
}

TEST_F(Pickups, KeepItemsThatDoNotFitIntoTheInventory)
{
	const int32 stackSize = UQPItemDescriptor::GetStackSize(Screw);
	AQPItemPickup* const pickup = Drop(stackSize, TEXT("Desc_IronScrew"));
	Ann->GetInventory()->AddStack(FInventoryStack(stackSize + 10, Screw));

	FUseState state;
	IQPUseableInterface::Execute_UpdateUseState(pickup, Ann, FVector::ZeroVector, nullptr, state);
	EXPECT_EQ(state.State, UQPUseState_Valid::StaticClass());
	IQPUseableInterface::Execute_OnUse(pickup, Ann, state);
	EXPECT_EQ(Ann->GetInventory()->GetNumItems(Screw), 2 * stackSize);
	EXPECT_EQ(pickup->GetNumItems(), 10);
	World.Step(0.5f, 2);
	ASSERT_TRUE(IsValid(pickup));

	IQPUseableInterface::Execute_UpdateUseState(pickup, Ann, FVector::ZeroVector, nullptr, state);
	EXPECT_EQ(state.State, UQPUseState_FullInventory::StaticClass());
	EXPECT_EQ(IQPUseableInterface::Execute_GetLookAtDecription(pickup, Ann, state).ToString(),
		TEXT("Your inventory has no room for 10 Iron Screw"));
	Ann->GetInventory()->Empty();
	IQPUseableInterface::Execute_OnUse(pickup, Ann, state);
	EXPECT_TRUE(pickup->IsPickedUp());
	const TWeakObjectPtr<AQPItemPickup> empty = pickup;
	World.Step(0.5f, 2);
	EXPECT_FALSE(empty.IsValid());
	EXPECT_EQ(Ann->GetInventory()->GetNumItems(Screw), 10);
}

TEST_F(Pickups, EquipmentFillsTheHandSlotsFirst)
{
	const FContentFolder content(TEXT("/ItemsTests/"));
	content.Write(TEXT("Charges.json"), R"({
		"Equip_Charge": { "parent": "QPEquipment", "mEquipmentSlot": "ES_ARMS" },
		"Desc_Charge": { "parent": "QPEquipmentDescriptor", "mEquipmentClass": "Equip_Charge" }
	})");
	const TSubclassOf<UQPItemDescriptor> charge =
		LoadClass<UQPItemDescriptor>(nullptr, TEXT("/ItemsTests/Desc_Charge.Desc_Charge_C"));
	UQPInventoryComponent* const hands = Ann->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->Resize(1);
	const int32 stackSize = UQPItemDescriptor::GetStackSize(charge);
	hands->AddStack(FInventoryStack(stackSize - 2, charge));
	AQPItemPickup_Spawnable::CreateItemDrop(World, FInventoryStack(5, charge), FVector(100, 0, 0), FRotator::ZeroRotator)
		->PickUpByCharacter(Ann);
	EXPECT_EQ(hands->GetNumItems(charge), stackSize);
	EXPECT_EQ(Ann->GetInventory()->GetNumItems(charge), 3);
}

TEST_F(Pickups, MergeWithNearbyPickupsOfTheSameItem)
{
	AQPItemPickup* const first = Drop(20, TEXT("Desc_Stone"));
	EXPECT_EQ(Drop(30, TEXT("Desc_Stone")), first);
	EXPECT_EQ(first->GetNumItems(), 50);
	EXPECT_NE(Drop(1, TEXT("Desc_Stone")), first);
	EXPECT_NE(Drop(1, TEXT("Desc_IronOre")), first);
}

TEST_F(Pickups, BerriesGrowBackAfterSomeDays)
{
	AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(World);
	int32* const days =
		FindFProperty<FProperty>(time->GetClass(), TEXT("mNumberOfPassedDays"))->ContainerPtrToValuePtr<int32>(time);
	const auto passDays = [&](int32 count)
	{
		*days += count;
		World.Step(1.f, 3);
	};
	UClass* const type = LoadSample<AQPItemPickup>(TEXT("World/Pickup_Shrub"));
	World->SpawnActor<AQPItemPickup>(type); // Another shrub, because the subsystem lets them grow in turn
	AQPItemPickup* const shrub = World->SpawnActor<AQPItemPickup>(type);
	EXPECT_EQ(shrub->GetNumItems(), 3);

	for (const int32 numBerries : {3, 6})
	{
		shrub->PickUpByCharacter(Ann);
		World.Step(1.f, 3);
		EXPECT_EQ(shrub->GetNumItems(), 0);
		EXPECT_EQ(Ann->GetInventory()->GetNumItems(LoadItem(TEXT("Desc_RedBerry"))), numBerries);
		passDays(1);
		EXPECT_EQ(shrub->GetNumItems(), 3);
	}

	// A new plant has to grow from a seed first.
	shrub->PlantPickup();
	passDays(2);
	EXPECT_EQ(shrub->GetItemState(), EItemState::ES_SEED);
	passDays(1);
	EXPECT_EQ(shrub->GetItemState(), EItemState::ES_NORMAL);
	EXPECT_TRUE(shrub->IsPickedUp());
	passDays(1);
	EXPECT_EQ(shrub->GetNumItems(), 3);
}

TEST_F(Pickups, SomeAreCollectedOnlyByHoldingTheKey)
{
	UClass* const type = LoadSample<AQPItemPickup>(TEXT("World/Pickup_GlowOre"));
	const TRooted ore(World->SpawnActor<AQPItemPickup>(type));
	AQPCharacterPlayer* const ben = World->SpawnActor<AQPCharacterPlayer>(Ann->GetClass());
	const FUseState state;
	for (const bool holdsOn : {false, true})
	{
		IQPUseableInterface::Execute_OnUse(ore, Ann, state);
		World.Step(0.5f, 2);
		EXPECT_NEAR(ore->GetNormalizedCollectionProgress(), 0.5f, 0.01f);
		EXPECT_EQ(Ann->GetPickupToCollect(), ore);
		FUseState forBen;
		IQPUseableInterface::Execute_UpdateUseState(ore, ben, FVector::ZeroVector, nullptr, forBen);
		EXPECT_EQ(forBen.State, UQPUseState_Collecting::StaticClass());
		IQPUseableInterface::Execute_OnUseStop(ore, ben, state);
		EXPECT_NEAR(ore->GetNormalizedCollectionProgress(), 0.5f, 0.01f) << "somebody else let go";
		if (!holdsOn)
		{
			IQPUseableInterface::Execute_OnUseStop(ore, Ann, state);
			EXPECT_EQ(ore->GetNormalizedCollectionProgress(), 0.f);
			EXPECT_FALSE(Ann->GetPickupToCollect());
		}
		World.Step(0.5f, 3);
		EXPECT_EQ(ore->IsPickedUp(), holdsOn);
	}
}

TEST_F(Pickups, AreDroppedOnTheGround)
{
	AddBox(FVector(0, 0, -150), FVector(5000, 5000, 50));

	const TArray<FInventoryStack> stacks = {FInventoryStack(1, Screw), FInventoryStack(), FInventoryStack(2, Screw)};
	TArray<AQPItemPickup_Spawnable*> drops;
	AQPItemPickup_Spawnable::CreateItemDropsInCylinder(World, stacks, FVector(2000, 0, 0), 300.f, {}, drops);
	ASSERT_EQ(drops.Num(), 2);
	for (const AQPItemPickup* const drop : drops)
	{
		EXPECT_NEAR(drop->GetActorLocation().Z, -100, 0.1);
		EXPECT_LE(FVector::Dist2D(drop->GetActorLocation(), FVector(2000, 0, 0)), 300);
	}

	FVector place;
	FRotator rotation;
	const FInventoryStack dropped(5, Screw);
	AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(Ann, 200.f, dropped, place, rotation);
	EXPECT_TRUE(place.Equals(FVector(200, 0, -100), 25)) << place;
	const AQPItemPickup* const there = AQPItemPickup_Spawnable::CreateItemDrop(Ann->GetInventory(), dropped, place, rotation);
	AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(Ann, 200.f, dropped, place, rotation);
	EXPECT_EQ(place, there->GetActorLocation());
	// Players walk over it.
	const double height = Ann->GetSimpleCollisionHalfHeight() - 99;
	Ann->SetActorLocation(FVector(0, place.Y, height));
	Ann->SetActorLocation(FVector(400, place.Y, height), true);
	EXPECT_EQ(Ann->GetActorLocation().X, 400);

	// Nothing falls behind a wall, however near that is.
	Ann->SetActorLocation(FVector(1000, 0, height));
	for (const double wall : {1090, 1060})
	{
		AddBox(FVector(wall + 5, 0, 0), FVector(5, 1000, 300));
		AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(Ann, 100.f, dropped, place, rotation);
		EXPECT_LT(place.X, wall);
		EXPECT_NEAR(place.Z, -100, 0.1);
	}
}

/** A wall stands on the line between two floors. A player with a full inventory dismantles it. */
TEST_F(Pickups, DoNotFallThroughWhereTwoFloorsMeet)
{
	for (const double side : {-400., 400.})
	{
		AddBox(FVector(2000 + side, 0, 0), FVector(400, 400, 50));
	}
	AQPCrate* crate;
	AQPItemPickup_Spawnable::SpawnInventoryCrate(
		World, {FInventoryStack(1, Screw)}, FVector(2000, 0, 90), {}, crate, EQPCrateType::CT_DismantleCrate);
	EXPECT_NEAR(crate->GetActorLocation().Z, 50, 0.1);
}

TEST(ItemDropPositions, FitIntoTheGivenCapsule)
{
	struct FCase
	{
		float Capsule, Sphere;
		int32 Places;
	};
	for (const FCase& item : {FCase{100, 101, 0}, FCase{100, 60, 1}, FCase{100, 50, 4}, FCase{100, 33, 7}, FCase{100, 25, 10}})
	{
		TArray<FVector> places;
		EXPECT_EQ(AQPItemPickup_Spawnable::GenerateSpheresInCapsule(FVector(7, 8, 9), item.Capsule, item.Sphere, places),
			item.Places > 0);
		EXPECT_EQ(places.Num(), item.Places) << item.Sphere;
		for (const FVector& place : places)
		{
			EXPECT_LE(FVector::Dist(place, FVector(7, 8, 9)), item.Capsule);
		}
	}
}

TEST(ItemDrops, RollTheSameForTheSameSeed)
{
	FItemDropWithChance drop;
	drop.Drop.NumItems = FInt32Interval(3, 5);
	TSet<int32> amounts;
	int32 drops = 0;
	for (uint32 seed = 0; seed < 300; ++seed)
	{
		const int32 amount = drop.Drop.GetRandomItemAmount(seed);
		EXPECT_EQ(drop.Drop.GetRandomItemAmount(seed), amount);
		amounts.Add(amount);
		drop.DropChance = 0.5f;
		drops += drop.ShouldDrop(seed);
		drop.DropChance = 1.f;
		EXPECT_TRUE(drop.ShouldDrop(seed));
		drop.DropChance = 0.f;
		EXPECT_FALSE(drop.ShouldDrop(seed));
	}
	EXPECT_EQ(amounts.Num(), 3);
	EXPECT_NEAR(drops, 150, 30);
	drop.Drop.NumItems = FInt32Interval(3, 1);
	EXPECT_EQ(drop.Drop.GetRandomItemAmount(7), 3);
}

namespace
{
	/** Ann and Ben are clients on the same server. */
	class SharedPickups : public testing::Test
	{
	protected:
		AQPCharacterPlayer* GetBody(const FNetMachine& client) const
		{
			return Cast<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		/** The player uses a thing on the client. */
		template <typename T>
		void Use(const FNetMachine& client, T* thing) const
		{
			IQPUseableInterface::Execute_OnUse(
				Bench.FindCopy(client, thing), Cast<AQPCharacterPlayer>(client.GetController()->GetPawn()), FUseState());
		}
		template <typename T>
		bool IsOnAll(T* thing) const
		{
			return Bench.FindCopy(Ann, thing) && Bench.FindCopy(Ben, thing) && Ann.GetController()->GetPawn() &&
				   Ben.GetController()->GetPawn();
		}
		int32 CountScrews(const AQPCharacterPlayer* body) const { return body->GetInventory()->GetNumItems(Screw); }

		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameMode = AItemsGameMode::StaticClass()}};
		FNetMachine& Ann = Bench.AddClient();
		FNetMachine& Ben = Bench.AddClient();
		const TSubclassOf<UQPItemDescriptor> Screw = LoadItem(TEXT("Desc_IronScrew"));
	};
}

TEST_F(SharedPickups, CanBeCollectedByOnlyOneOfTwoPlayers)
{
	AQPCharacterPlayer* const ann = GetBody(Ann);
	AQPCharacterPlayer* const ben = GetBody(Ben);
	ann->GetInventory()->SetDefaultSize(5);
	ben->GetInventory()->SetDefaultSize(5);
	AQPItemPickup_Spawnable* const drop = AQPItemPickup_Spawnable::CreateItemDrop(
		Bench.Server, FInventoryStack(30, Screw), ann->GetActorLocation() + FVector(100, 0, 0), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return IsOnAll(drop); }));
	EXPECT_EQ(Bench.FindCopy(Ben, drop)->GetNumItems(), 30);

	const TWeakObjectPtr<AQPItemPickup> seen = Bench.FindCopy(Ben, drop);
	Use(Ann, drop);
	Use(Ben, drop);
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen.IsValid(); }));
	EXPECT_EQ(CountScrews(ann) + CountScrews(ben), 30);
	EXPECT_EQ(FMath::Max(CountScrews(ann), CountScrews(ben)), 30);
	EXPECT_TRUE(Bench.StepUntil([&] { return CountScrews(Bench.FindCopy(Ann, ann)) == CountScrews(ann); }));

	// The server refuses items that are out of reach, whatever the client sends.
	AQPItemPickup_Spawnable* const far = AQPItemPickup_Spawnable::CreateItemDrop(
		Bench.Server, FInventoryStack(5, Screw), ann->GetActorLocation() + FVector(3000, 0, 0), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return IsOnAll(far); }));
	Use(Ann, far);
	Bench.Settle(30);
	EXPECT_EQ(far->GetNumItems(), 5);
}

/** Ann and Ben press the use key at the same time. The server lets Ann collect the ore. */
TEST_F(SharedPickups, SecondPlayerCanStopCollecting)
{
	AQPItemPickup* const ore = Bench.Server->SpawnActor<AQPItemPickup>(LoadSample<AQPItemPickup>(TEXT("World/Pickup_GlowOre")));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsOnAll(ore); }));
	IQPUseableInterface::Execute_OnUse(ore, GetBody(Ann), FUseState());
	Use(Ben, ore);
	Bench.Settle();
	AQPCharacterPlayer* const ben = Bench.FindCopy(Ben, GetBody(Ben));
	EXPECT_GT(ben->GetPickupProgress(), 0.f);
	IQPUseableInterface::Execute_OnUseStop(Bench.FindCopy(Ben, ore), ben, FUseState());
	EXPECT_FALSE(ben->GetPickupToCollect());
	EXPECT_GT(ore->GetNormalizedCollectionProgress(), 0.f) << "Ann still holds the key";
}

TEST_F(SharedPickups, ImportantItemsAreShownOnTheMap)
{
	const FVector place = GetBody(Ann)->GetActorLocation() + FVector(100, 0, 0);
	const auto drop = [&](const TCHAR* item)
	{
		return AQPItemPickup_Spawnable::CreateItemDrop(
			Bench.Server, FInventoryStack(1, LoadItem(item)), place, FRotator::ZeroRotator);
	};
	drop(TEXT("Desc_IronScrew"));
	AQPItemPickup* const relic = drop(TEXT("Desc_OldRelic"));
	const auto tellMarks = [](const FNetMachine& machine)
	{
		TArray<UQPActorRepresentation*> marks;
		AQPActorRepresentationManager::Get(machine.GetWorld())->GetAllActorRepresentations(marks);
		marks.RemoveAll(
			[](const UQPActorRepresentation* mark) { return mark->GetRepresentationType() == ERepresentationType::RT_Player; });
		return FString::JoinBy(
			marks, TEXT(", "), [](const UQPActorRepresentation* mark) { return mark->GetRepresentationText().ToString(); });
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return tellMarks(Ann) == TEXT("Old Relic") && tellMarks(Ben) == TEXT("Old Relic"); }))
		<< tellMarks(Ann) << " / " << tellMarks(Ben);
	relic->PickUpByCharacter(GetBody(Ben));
	EXPECT_TRUE(Bench.StepUntil([&] { return tellMarks(Ann).IsEmpty() && tellMarks(Ben).IsEmpty(); }));
}

TEST_F(SharedPickups, PlayPickupEffectsOnceWhenTakenInPart)
{
	AQPCharacterPlayer* const ann = GetBody(Ann);
	ann->GetInventory()->SetDefaultSize(1);
	const int32 stackSize = UQPItemDescriptor::GetStackSize(Screw);
	AQPItemPickup_Spawnable* const drop = AQPItemPickup_Spawnable::CreateItemDrop(Bench.Server,
		FInventoryStack(stackSize + 30, Screw), ann->GetActorLocation() + FVector(100, 0, 0), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return IsOnAll(drop); }));
	// The server handles the use key first, and then the client's own call.
	IQPUseableInterface::Execute_OnUse(drop, ann, FUseState());
	Use(Ann, drop);
	Bench.Settle(8);
	EXPECT_EQ(CountScrews(ann), stackSize);
	EXPECT_EQ(drop->GetNumItems(), 30);
	const FProperty* const counter = FindFProperty<FProperty>(ann->GetClass(), TEXT("mPickupCounter"));
	EXPECT_EQ(*counter->ContainerPtrToValuePtr<int8>(ann), 1);
}

TEST_F(SharedPickups, DeathCratesAreOnTheMapUntilEmpty)
{
	AQPCharacterPlayer* const ann = GetBody(Ann);
	ann->GetInventory()->SetDefaultSize(5);
	const int32 stackSize = UQPItemDescriptor::GetStackSize(Screw);
	AQPCrate* crate;
	AQPItemPickup_Spawnable::SpawnInventoryCrate(Bench.Server, {FInventoryStack(stackSize, Screw), FInventoryStack(7, Screw)},
		ann->GetActorLocation(), {}, crate, EQPCrateType::CT_DeathCrate);
	ASSERT_TRUE(crate);
	EXPECT_EQ(crate->GetClass()->GetName(), TEXT("Crate_Items_C")) << "as the settings have it";
	EXPECT_EQ(crate->GetInventory()->GetSizeLinear(), 2);
	EXPECT_EQ(crate->GetInventory()->AddStack(FInventoryStack(1, Screw)), 0);
	const auto countMarks = [](const FNetMachine& machine)
	{
		const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(machine.GetWorld());
		TArray<UQPActorRepresentation*> marks;
		if (manager)
		{
			manager->GetAllActorRepresentations(marks);
		}
		return int32(marks
						 .FilterByPredicate([](const UQPActorRepresentation* mark)
							 { return mark->GetRepresentationType() == ERepresentationType::RT_DeathCrate; })
						 .Num());
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return countMarks(Ann) == 1 && countMarks(Ben) == 1; }));
	const auto countInCrate = [&](const FNetMachine& machine)
	{
		const AQPCrate* const copy = Bench.FindCopy(machine, crate);
		return copy && copy->GetInventory() ? copy->GetInventory()->GetNumItems(Screw) : -1;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return countInCrate(Ann) == stackSize + 7 && countInCrate(Ben) == stackSize + 7; }));

	IQPUseableInterface::Execute_RegisterInteractingPlayer(crate, ann);
	UQPInventoryLibrary::MoveInventoryItem(crate->GetInventory(), 0, ann->GetInventory(), 0);
	EXPECT_TRUE(Bench.StepUntil([&] { return countInCrate(Ben) == 7; }));
	const TWeakObjectPtr<AQPCrate> seen = Bench.FindCopy(Ben, crate);
	UQPInventoryLibrary::GrabAllItemsFromInventory(crate->GetInventory(), ann->GetInventory());
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen.IsValid() && countMarks(Ann) == 0 && countMarks(Ben) == 0; }));
	EXPECT_EQ(CountScrews(ann), stackSize + 7);
}
