#include "EngineUtils.h"
#include "JoinedDrivers.h"
#include "Storage/QPCrate.h"

/** Players and vehicles that leave the land at its edge fall out of the world. They must not fall forever, and no items may be lost. */
class FallingOutOfTheWorld : public FJoinedDriversTest
{
protected:
	void SetUp() override
	{
		FJoinedDriversTest::SetUp();
		for (const FNetMachine* const machine : {&Bench.Server, Ann, Ben})
		{
			FindObject<AActor>(machine->GetWorld()->PersistentLevel, TEXT("Edge"))->Destroy();
		}
	}
	static int32 Count(const UQPInventoryComponent* inventory)
	{
		return inventory->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone")));
	}
	static void Give(UQPInventoryComponent* inventory, int32 number)
	{
		inventory->AddStack(FInventoryStack(number, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))), true);
	}
	static bool IsOnLand(const AActor* thing)
	{
		const FVector place = thing->GetActorLocation();
		return place.Z > -50 && place.Z < 300 && FMath::Abs(place.X) < Edge && FMath::Abs(place.Y) < Edge;
	}

	static constexpr double Edge = 50000;
};

TEST_F(FallingOutOfTheWorld, KillsDriversAndReturnsTrucksToLand)
{
	Give(Truck->GetStorageInventory(), 7);
	Give(AnnsBody->GetInventory(), 5);
	Truck->SetActorLocation(FVector(Edge - 2500, 0, 60), false, nullptr, ETeleportType::TeleportPhysics);
	AnnsBody->TeleportTo(FVector(Edge - 2500, 400, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Seen(*Ann) && Seen(*Ann)->GetActorLocation().X > Edge - 3000; }));
	ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
	Bench.Step(Second);
	Ann->GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return !AnnsBody->IsAliveAndWell(); }, 40.f)) << Truck->GetActorLocation().ToString();
	Ann->GetScreen().Release(EKeys::W);

	EXPECT_FALSE(Truck->GetDriver());
	EXPECT_TRUE(Bench.StepUntil([&] { return IsOnLand(Truck) && Truck->GetVelocity().IsNearlyZero(10); }))
		<< Truck->GetActorLocation().ToString();
	EXPECT_EQ(Count(Truck->GetStorageInventory()), 7);

	// After a normal respawn, Ann finds her items where she was last on the ground.
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(*Ann)->NeedRespawn(); }));
	GetController(*Ann)->StartRespawn();
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(*Ann) && GetBody(*Ann)->IsAliveAndWell(); }));
	const TActorIterator<AQPCrate> crate(Bench.Server);
	ASSERT_TRUE(crate);
	EXPECT_TRUE(IsOnLand(*crate)) << crate->GetActorLocation().ToString();
	EXPECT_EQ(Count(crate->GetInventory()), 5);
}

TEST_F(FallingOutOfTheWorld, ReturnsTrucksAndItemsOfOfflinePlayers)
{
	// Older saves contain players at such places, because they fell forever at that time.
	const FVector nowhere(Edge + 900000, 0, -500000);
	Give(Truck->GetStorageInventory(), 7);
	Truck->SetActorLocation(nowhere, false, nullptr, ETeleportType::TeleportPhysics);
	Give(BensBody->GetInventory(), 5);
	Ben->Browse(TEXT("Menu"));
	// If the message that Ben leaves is lost, the server waits for him.
	ASSERT_TRUE(Bench.StepUntil([&] { return !BensBody->GetController(); }, 90.f));
	BensBody->SetActorLocation(nowhere, false, nullptr, ETeleportType::TeleportPhysics);
	ACharacter* const hound = Bench.Server->SpawnActor<ACharacter>(
		LoadSample<ACharacter>(TEXT("World/Creature_Hound")), FVector(Edge + 1000, 0, 0), FRotator::ZeroRotator);
	const TWeakObjectPtr<AActor> creature = hound;

	EXPECT_TRUE(Bench.StepUntil([&] { return IsOnLand(Truck); }, 90.f)) << Truck->GetActorLocation().ToString();
	EXPECT_EQ(Count(Truck->GetStorageInventory()), 7);
	EXPECT_TRUE(Bench.StepUntil([&] { return !creature.IsValid(); }, 60.f));
	const TActorIterator<AQPCrate> crate(Bench.Server);
	ASSERT_TRUE(crate);
	EXPECT_TRUE(IsOnLand(*crate)) << crate->GetActorLocation().ToString();
	EXPECT_EQ(Count(crate->GetInventory()), 5);
}
