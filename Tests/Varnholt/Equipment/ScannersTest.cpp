#include "Equipment/QPObjectScanner.h"
#include "Equipment/QPResourceScanner.h"
#include "EquippedPlayers.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPResourceNodeRepresentation.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "ScreenKeys.h"

namespace
{
	class NodeScanner : public FEquippedPlayersTest
	{
	protected:
		void Place(const TCHAR* type, std::initializer_list<double> distances)
		{
			for (const double distance : distances)
			{
				NumNodes += Bench.Server->SpawnActor<AActor>(
								LoadSample<AActor>(type), FVector(distance, 0, 0), FRotator::ZeroRotator) != nullptr;
			}
		}
		/** Describes each cluster by its number of nodes and its place: "3 at 35900, 1 at 2000" */
		static FString Tell(const TArray<FNodeClusterData>& clusters)
		{
			FString told;
			for (const FNodeClusterData& cluster : clusters)
			{
				told += FString::Printf(TEXT("%d at %d, "), cluster.Nodes.Num(), FMath::RoundToInt(cluster.MidPoint.X));
			}
			return told;
		}
		int32 NumNodes = 0;
	};

	class ThingScanner : public FEquippedPlayersTest
	{
	protected:
		ThingScanner() : FEquippedPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(NodeScanner, FindsNodesEvenIfNoResourceIsSelected)
{
	Place(TEXT("World/Node_Iron"), {2000});
	Bench.Settle();
	ASSERT_TRUE(PlayUntil([&] { return !Own->GetResourceScanner()->GetScannableResources().IsEmpty(); }));
	Ann->GetScreen().Press(EKeys::I);
	Play(0.1f);
	Ann->GetScreen().Release(EKeys::I);
	EXPECT_TRUE(PlayUntil(
		[&]
		{
			TArray<UQPActorRepresentation*> marks;
			AQPActorRepresentationManager::Get(*Ann)->GetAllActorRepresentations(marks);
			return marks.ContainsByPredicate(
				[](const UQPActorRepresentation* mark) { return mark->IsA<UQPResourceNodeRepresentation>(); });
		}));
}

TEST_F(NodeScanner, ShowsItsOwnPlayerTheNearestGroupsOfNodes)
{
	// Some nodes are just near enough to form a row. One is slightly too far away.
	Place(TEXT("World/Node_Iron"), {35000, 35900, 36800, 37801, 45000, 60000, 2000, 3000});
	Place(TEXT("World/Node_Stone"), {1000, 35001});
	AQPResourceScanner* const scanner = Own->GetResourceScanner();
	ASSERT_TRUE(scanner && scanner->IsEquipped());
	const TSubclassOf<UQPResourceDescriptor> iron = LoadSample<UQPResourceDescriptor>(TEXT("Items/Desc_IronOre"));
	ASSERT_TRUE(PlayUntil([&] { return scanner->GetScannableResources().Contains(iron); }));
	Play(1);
	Bench.Settle(0);
	scanner->SetResourceDescriptorToScanFor(nullptr);
	EXPECT_EQ(scanner->GetClosetClusters().Num(), 0) << "nothing is chosen";
	scanner->SetResourceDescriptorToScanFor(iron);
	TArray<FNodeClusterData> clusters = scanner->GetClosetClusters();
	EXPECT_EQ(Tell(clusters), TEXT("2 at 2500, 3 at 35900, 1 at 37801, "));
	scanner->SplitNearbyClusters(clusters);
	ASSERT_EQ(clusters.Num(), 4);

	const auto count = [](const UWorld* world)
	{
		TArray<UQPActorRepresentation*> marks;
		AQPActorRepresentationManager::Get(world)->GetAllActorRepresentations(marks);
		marks.RemoveAll([](const UQPActorRepresentation* mark) { return !mark->IsA<UQPResourceNodeRepresentation>(); });
		for (const UQPActorRepresentation* const mark : marks)
		{
			EXPECT_EQ(mark->GetRepresentationText().ToString(), TEXT("Iron Ore"));
		}
		return marks.Num();
	};
	const int32 before = count(*Ann);
	for (const FNodeClusterData& cluster : clusters)
	{
		scanner->CreateResourceNodeRepresentations(cluster);
	}
	Play(1);
	EXPECT_EQ(count(*Ann), before + 4 + 6) << "groups, and the nodes in them";
	EXPECT_EQ(count(*Ben), 0);
	for (int32 second = 0; second < 26; ++second)
	{
		Bench.Step(32);
	}
	EXPECT_EQ(count(*Ann), before);
}

TEST_F(ThingScanner, BeepsFasterNearUnlockedObjects)
{
	AQPObjectScanner* const scanner = Wear<AQPObjectScanner>(TEXT("Equipment/Desc_ThingScanner"));
	ASSERT_TRUE(scanner);
	AQPObjectScanner* const own = Bench.FindCopy(*Ann, scanner);
	const TSubclassOf<UQPItemDescriptor> disk = LoadSample<UQPItemDescriptor>(TEXT("Progression/Desc_DataDisk"));
	const TSubclassOf<UQPItemDescriptor> relic = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_OldRelic"));
	SetBadLine();
	ASSERT_TRUE(PlayUntil([&] { return own->HasValidCurrentDetails(); })) << "it begins with what there is";
	own->SetScannableDescriptor(disk);
	ASSERT_TRUE(PlayUntil([&] { return own->GetCurrentScannableDescriptor() == disk; }));
	ASSERT_TRUE(PlayUntil([&] { return own->IsClosestObjectInScanRange(); }));
	EXPECT_EQ(own->GetClosestObjectLocation().X, -1800);
	EXPECT_GT(scanner->GetNextBeepDelay(), 0.2f);
	EXPECT_TRUE(PlayUntil([&] { return scanner->GetNextBeepDelay() < 1.305f; }));

	// The scanner finds only objects that are unlocked.
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(Bench.Server.GetWorld());
	if (!unlocks->GetScannableObjects(scanner).Contains(relic))
	{
		own->SetScannableDescriptor(relic);
		Play(1);
		EXPECT_EQ(scanner->GetCurrentScannableDescriptor(), disk);
		AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockScannableObject({relic, {AQPObjectScanner::StaticClass()}});
		Play(1);
	}
	while (scanner->GetCurrentScannableDescriptor() != relic)
	{
		ASSERT_TRUE(own->CycleForward());
		Play(0.6f);
	}
	ASSERT_TRUE(PlayUntil([&] { return own->GetClosestObjectLocation().Y == 300; }));
	OnServer->SetActorLocation(FVector(-1600, 300, 100), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_TRUE(PlayUntil([&] { return scanner->GetNextBeepDelay() < 0.5f; }));
	FAkAudioDevice::Get()->ClearRecords();
	EXPECT_TRUE(PlayUntil([&] { return HasBenHeard(TEXT("Sound_Beep")); }, 1));

	// The selected object is saved in the item.
	UQPInventoryComponent* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const FInventoryStack stack = hands->GetStackFromIndex(0);
	ASSERT_TRUE(stack.Item.HasState());
	EXPECT_EQ(static_cast<const FQPObjectScannerItemState*>(stack.Item.GetItemState().GetStructValueRaw())->CurrentScanDescriptor,
		relic);

	// The menu is open while its key is held.
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	own->GetAvailableScannableDescriptors(kinds);
	const int32 place = kinds.Find(disk);
	Ann->GetScreen().Press(EKeys::RightMouseButton);
	ExpectOnScreen(Bench, *Ann, *FString::Printf(TEXT("%d: Data Disk"), place + 1));
	const FKey numbers[] = {EKeys::One, EKeys::Two, EKeys::Three, EKeys::Four, EKeys::Five, EKeys::Six};
	Ann->GetScreen().Tap(numbers[place]);
	EXPECT_TRUE(PlayUntil([&] { return own->GetCurrentScannableDescriptor() == disk; }));
	Ann->GetScreen().Release(EKeys::RightMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(*Ann).Contains(TEXT(": Data Disk")); }));

	// A scanner that is taken out again continues with the object of its item. A new one would begin with one of the two objects.
	const FInventoryStack later = hands->GetStackFromIndex(0);
	for (const auto& [item, kind] : {TPair<FInventoryStack, TSubclassOf<UQPItemDescriptor>>{later, disk}, {stack, relic}})
	{
		hands->Empty();
		hands->AddStack(item);
		const auto* const again = Cast<AQPObjectScanner>(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
		ASSERT_TRUE(again);
		Play(0.2f);
		EXPECT_EQ(again->GetCurrentScannableDescriptor(), kind);
	}
}

TEST_F(ThingScanner, OffersSomeThingsOnlyAfterTheirSchematic)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Rune.json"), R"({
		"Schematic_Rune": { "parent": "QPSchematic" },
		"Desc_Rune": { "parent": "QPItemDescriptor", "mRequiredSchematicToScan": "Schematic_Rune" }
	})");
	const TSubclassOf<UQPItemDescriptor> rune = LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Desc_Rune.Desc_Rune_C"));
	AQPUnlockSubsystem::Get(Bench.Server.GetWorld())->UnlockScannableObject({rune, {AQPObjectScanner::StaticClass()}});
	const AQPObjectScanner* const scanner = Bench.Server->SpawnActor<AQPObjectScanner>();
	const auto isOffered = [&]
	{
		TArray<TSubclassOf<UQPItemDescriptor>> kinds;
		scanner->GetAvailableScannableDescriptors(kinds);
		return kinds.Contains(rune);
	};
	EXPECT_FALSE(isOffered());
	AQPSchematicManager::Get(Bench.Server.GetWorld())
		->GiveAccessToSchematic(LoadClass<UQPSchematic>(nullptr, TEXT("/Test/Schematic_Rune.Schematic_Rune_C")), OnServer);
	EXPECT_TRUE(isOffered());
}
