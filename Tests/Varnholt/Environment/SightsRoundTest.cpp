#include "CampBuilder.h"
#include "ContentBench.h"
#include "Engine/NetConnection.h"
#include "Environment/QPBuildableRadarTower.h"
#include "Environment/QPCrashSiteDebris.h"
#include "Environment/QPDropPod.h"
#include "Environment/QPScannableSubsystem.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "Particles/ParticleSystemComponent.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "SampleCapsuleRequests.h"
#include "SampleContent.h"
#include "SampleRound.h"
#include "Storage/QPCrate.h"

namespace
{
	/** Capsules 2 km away from the player start, one of them in a level that is not loaded, and resources. */
	struct FFarLand : FContentFolder
	{
		FFarLand() : FContentFolder(TEXT("/Far/"))
		{
			Write(TEXT("Far.json"), R"({
				"Far": { "type": "Map", "levels": { "/Far/Cave": { "location": [0, 5000, 0] } }, "actors": {
					"Ground": { "class": "BlockingVolume", "location": [0, 0, -500], "components": {
						"BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 600000, "Y": 600000, "Z": 1000 }] } } } } },
					"Start": { "class": "PlayerStart", "location": [0, 0, 100] },
					"Capsule": {
						"class": "Capsule_ForPower",
						"location": [200000, 0, 0],
						"mLinkedCrashSiteDebris": "Site",
						"mDropPodGuid": { "A": 1, "B": 2, "C": 3, "D": 4 }
					},
					"Site": { "class": "CrashSite", "location": [200000, 0, 0], "mLinkedDropPod": "Capsule" },
					"Wreck": { "class": "Wreckage", "location": [200000, -1000, 0] },
					"Shrub": { "class": "Pickup_Moss", "location": [200500, 1000, 30], "mItemPickupGuid": { "A": 5 } },
					"FarShrub": { "class": "Pickup_Moss", "location": [50000, 0, 30] },
					"Iron": { "class": "Node_Iron", "location": [203000, 0, 0] }
				} },
				"Desc_Moss": { "parent": "Desc_RedBerry", "mClassToScanFor": "Pickup_Moss" },
				"Pickup_Moss": { "parent": "Pickup_Placed", "mPickupItems": { "Item": { "ItemClass": "Desc_Moss" }, "NumItems": 3 } },
				"Cave": { "type": "Map", "actors": { "Capsule": { "class": "Capsule", "location": [200000, 0, 0] } } }
			})");
		}
	};
	const FVector FarAway(200000, 0, 100);
	constexpr float OneFrame = 1.f / 32;

	UQPInventoryComponent* GetPockets(const APlayerController* player)
	{
		return CastChecked<AQPCharacterPlayer>(player->GetPawn())->GetInventory();
	}
}

TEST(Capsules, OpenOnlyForTheFullPrice)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	const FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(bench.StepUntil([&] { return bench.GetConnection(ann)->PlayerController->GetPawn(); }));
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(bench.GetConnection(ann)->PlayerController->GetPawn());
	AQPDropPod* const capsule = bench.Server->SpawnActor<AQPDropPod>(
		LoadSample<AQPDropPod>(TEXT("World/Capsule_ForPlates")), body->GetActorLocation(), FRotator::ZeroRotator);
	const FItemAmount price = capsule->GetUnlockCost().ItemCost;
	UQPInventoryComponent* const pockets = body->GetInventory();
	pockets->Empty();
	pockets->AddStack(FInventoryStack(price.Amount - 1, price.ItemClass));
	EXPECT_FALSE(capsule->OpenDropPod(body));
	pockets->AddStack(FInventoryStack(2, price.ItemClass));
	EXPECT_TRUE(capsule->OpenDropPod(body));
	EXPECT_EQ(pockets->GetNumItems(price.ItemClass), 1);
}

TEST(Capsules, CanBeLootedOnlyOnceEvenFarFromTheHost)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FFarLand land;
	const TSubclassOf<UQPItemDescriptor> disk = LoadSample<UQPItemDescriptor>(TEXT("Progression/Desc_DataDisk"));
	for (const bool isDedicated : {true, false})
	{
		SCOPED_TRACE(isDedicated);
		FNetBench bench({.Map = TEXT("/Far/Far"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = isDedicated});
		AQPDropPod* const capsule = FindObject<AQPDropPod>(bench.Server->PersistentLevel, TEXT("Capsule"));
		TArray<FNetMachine*> players;
		for (const TCHAR* const name : {TEXT("?Name=Ann"), TEXT("?Name=Ben")})
		{
			FNetMachine& player = *players.Add_GetRef(&bench.AddClient(name));
			ASSERT_TRUE(bench.StepUntil([&] { return bench.GetConnection(player)->PlayerController->GetPawn(); }));
			bench.GetConnection(player)->PlayerController->GetPawn()->SetActorLocation(
				FarAway + FVector(250, 100 * players.Num(), 0), false, nullptr, ETeleportType::TeleportPhysics);
		}
		const auto getRequests = [](const FNetMachine* player, auto* type) {
			return USampleRequests::Get<std::remove_pointer_t<decltype(type)>>(
				player->GetController()->GetPawn<AQPCharacterPlayer>());
		};
		for (const FNetMachine* const player : players)
		{
			ASSERT_TRUE(bench.StepUntil([&] { return getRequests(player, (USampleCapsuleRequests*)nullptr) != nullptr; }));
		}
		const auto allSee = [&](TFunctionRef<bool(const AQPDropPod*)> condition)
		{
			return bench.StepUntil(
				[&]
				{
					return !players.ContainsByPredicate(
						[&](const FNetMachine* player)
						{
							const AQPDropPod* const copy = Cast<AQPDropPod>(bench.FindCopy(*player, capsule));
							return !copy || !condition(copy);
						});
				});
		};

		// The cargo of a capsule is spawned when the first player comes near.
		EXPECT_TRUE(bench.StepUntil([&] { return bool(TActorIterator<AQPItemPickup_Spawnable>(bench.Server)); }));
		EXPECT_TRUE(allSee([](const AQPDropPod*) { return true; }));
		for (const FNetMachine* const player : players)
		{
			getRequests(player, (USampleRequests*)nullptr)->Server_Open(Cast<AActor>(bench.FindCopy(*player, capsule)));
		}
		EXPECT_TRUE(bench.StepUntil([&] { return capsule->GetNumInteractingPlayers() == 2; }));
		const auto askBoth = [&]
		{
			for (const FNetMachine* const player : players)
			{
				getRequests(player, (USampleCapsuleRequests*)nullptr)->Server_OpenCapsule();
			}
		};
		askBoth();
		bench.Settle(16);
		EXPECT_FALSE(capsule->HasBeenOpened()) << "there is no power yet";

		const FCampBuilder camp(bench.Server, FTransform(FarAway - FVector(0, 0, 100)));
		auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), {0, 1500, 0});
		FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 50);
		camp.AddWires(burner, {capsule});
		EXPECT_TRUE(allSee([](const AQPDropPod* copy) { return copy->GetHasPower(); }));
		askBoth();
		EXPECT_TRUE(allSee([](const AQPDropPod* copy) { return copy->HasBeenOpened() && !copy->GetLootInventory()->IsEmpty(); }));
		EXPECT_EQ(capsule->GetLootInventory()->GetNumItems(disk), 1);
		for (const FNetMachine* const player : players)
		{
			getRequests(player, (USampleRequests*)nullptr)
				->Server_TakeAll(
					Cast<AQPDropPod>(bench.FindCopy(*player, capsule))->GetLootInventory(), GetPockets(player->GetController()));
		}
		players.Add(&bench.AddClient(TEXT("?Name=Cid")));
		ASSERT_TRUE(bench.StepUntil([&] { return bench.GetConnection(*players[2])->PlayerController->GetPawn(); }));
		bench.GetConnection(*players[2])
			->PlayerController->GetPawn()
			->SetActorLocation(FarAway - FVector(300, 0, 0), false, nullptr, ETeleportType::TeleportPhysics);
		EXPECT_TRUE(allSee([](const AQPDropPod* copy) { return copy->HasBeenLooted(); }));
		int32 numDisks = 0;
		int32 numCounted = 0;
		for (const FNetMachine* const player : players)
		{
			const APlayerController* const controller = bench.GetConnection(*player)->PlayerController;
			numDisks += GetPockets(controller)->GetNumItems(disk);
			numCounted += AQPStatisticsSubsystem::Get(bench.Server.GetWorld())
							  ->Stat_GetNumItemsPickedUp(disk, controller->GetPlayerState<AQPPlayerState>());
		}
		EXPECT_EQ(numDisks, 1);
		EXPECT_EQ(numCounted, 1);

		// A player who clears the site gets back the price of its power line.
		UQPInventoryComponent* const pockets = GetPockets(bench.GetConnection(*players[0])->PlayerController);
		AQPBuildableWire* const line = *TActorIterator<AQPBuildableWire>(bench.Server);
		line->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildPowerLine")));
		TArray<FInventoryStack> price;
		IQPDismantleInterface::Execute_GetDismantleRefund(line, price, false);
		ASSERT_FALSE(price.IsEmpty());
		pockets->Empty();
		const bool hasRoom = isDedicated;
		if (!hasRoom)
		{
			pockets->AddStack(FInventoryStack(1000000, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))), true);
		}
		getRequests(players[0], (USampleCapsuleRequests*)nullptr)->Server_ClearAway();
		const auto findRefund = [&]() -> const UQPInventoryComponent*
		{
			const TActorIterator<AQPCrate> crate(bench.Server);
			return hasRoom ? pockets : crate ? crate->GetInventory() : nullptr;
		};
		EXPECT_TRUE(bench.StepUntil(
			[&] { return findRefund() && findRefund()->GetNumItems(price[0].Item.ItemClass) == price[0].NumItems; }));
	}
}

TEST(Wreckage, SmokesOnlyWhileAPlayerIsNear)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FFarLand land;
	FNetBench bench({.Map = TEXT("/Far/Far"), .GameInstance = UQPGameInstance::StaticClass()});
	const FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(bench.StepUntil([&] { return bench.GetConnection(ann)->PlayerController->GetPawn(); }));
	bench.Step(8);
	const auto* const smoke =
		FindObject<AActor>(ann->PersistentLevel, TEXT("Wreck"))->FindComponentByClass<UParticleSystemComponent>();
	EXPECT_FALSE(smoke->IsActive());
	bench.GetConnection(ann)->PlayerController->GetPawn()->SetActorLocation(
		FarAway, false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_TRUE(bench.StepUntil([&] { return smoke->IsActive(); }));
}

TEST(RadarMasts, FindWhatIsNearThemWhileTheyHavePower)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FFarLand land;
	FNetBench bench({.Map = TEXT("/Far/Far"), .GameInstance = UQPGameInstance::StaticClass()});
	FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(bench.Server.GetWorld());
	const auto unlock = [unlocks](TSubclassOf<UQPItemDescriptor> item) {
		unlocks->UnlockScannableObject({item, {AQPBuildableRadarTower::StaticClass()}});
	};
	unlock(LoadSample<UQPItemDescriptor>(TEXT("World/Desc_Capsules")));
	unlocks->UnlockScannableResource({LoadSample<UQPResourceDescriptor>(TEXT("Items/Desc_IronOre")), EResourceNodeType::Node});

	const FCampBuilder camp(bench.Server, FTransform(FarAway - FVector(0, 0, 100)));
	auto* const mast = camp.Build<AQPBuildableRadarTower>(TEXT("World"), TEXT("Build_RadarMast"), {0, 3000, 0});
	auto* const burner = camp.Build<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_WoodBurner"), {0, 4500, 0});
	const auto annKnows = [&](const TCHAR* finds)
	{
		FString known;
		const bool isKnown = bench.StepUntil(
			[&]
			{
				TArray<UQPActorRepresentation*> marks;
				if (const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(ann.GetWorld()))
				{
					manager->GetAllActorRepresentations(marks);
				}
				known.Empty();
				for (const UQPActorRepresentation* const mark : marks)
				{
					if (const UQPRadarTowerRepresentation* const radar = Cast<UQPRadarTowerRepresentation>(mark))
					{
						TArray<FScanObjectPair> signals;
						TArray<TSubclassOf<UQPItemDescriptor>> flora;
						radar->GetFoundWeakSignals(signals);
						radar->GetFoundFlora(flora);
						known += TEXT("mast");
						for (const FScanObjectPair& signal : signals)
						{
							known += FString::Printf(TEXT(" %d %s"), signal.NumActorsFound, *signal.ItemDescriptor->GetName());
						}
						known += flora.IsEmpty() ? TEXT("") : TEXT(" plants");
					}
					else if (mark->GetRepresentationText().ToString() == TEXT("Iron Ore"))
					{
						known += TEXT(" iron");
					}
				}
				return known == finds;
			});
		EXPECT_TRUE(isKnown) << known << " and not " << FString(finds);
	};
	annKnows(TEXT("mast"));
	FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 50);
	camp.AddWires(burner, {mast});
	annKnows(TEXT("mast 2 Desc_Capsules_C iron"));
	unlock(LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Far/Desc_Moss.Desc_Moss_C")));
	annKnows(TEXT("mast 2 Desc_Capsules_C plants iron"));

	// A capsule at the same place in another level is a different capsule.
	AQPDropPod* const capsule = FindObject<AQPDropPod>(bench.Server->PersistentLevel, TEXT("Capsule"));
	capsule->GetLootInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Progression/Desc_DataDisk"))));
	capsule->GetLootInventory()->Empty();
	FindObject<AActor>(bench.Server->PersistentLevel, TEXT("Shrub"))->Destroy();
	annKnows(TEXT("mast 1 Desc_Capsules_C iron"));
	mast->SetIsProductionPaused(true);
	annKnows(TEXT("mast"));

	// The next mast counts only what is still there.
	IQPDismantleInterface::Execute_Dismantle(mast);
	camp.AddWires(burner, {camp.Build<AActor>(TEXT("World"), TEXT("Build_RadarMast"), {0, 3000, 0})});
	annKnows(TEXT("mast 1 Desc_Capsules_C iron"));
}

TEST(SightsRound, CanBePlayedByTwoPlayersAtOnce)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass()});
	TArray<FNetMachine*> clients;
	TArray<TUniquePtr<FSampleRound>> rounds;
	for (const TCHAR* const name : {TEXT("?Name=Ann"), TEXT("?Name=Ben")})
	{
		FNetMachine& client = bench.AddClient(name);
		clients.Add(&client);
		// Places the players nearby, so that they do not have to walk all the way from the camp.
		bench.Server->GetGameState()->PlayerArray.Last()->GetPawn()->SetActorLocation(
			FVector(-4000, -4000 + 300 * rounds.Num(), 100));
		rounds.Add(FSampleRound::Make(TEXT("PlaySightsRound"), CastChecked<AQPPlayerController>(client.GetController())));
	}
	while (rounds.ContainsByPredicate([](const TUniquePtr<FSampleRound>& round) { return !round->IsOver(); }))
	{
		bench.Step();
		for (int32 index = 0; index < rounds.Num(); ++index)
		{
			clients[index]->Do([&] { rounds[index]->Tick(OneFrame); });
		}
	}
	for (const TUniquePtr<FSampleRound>& round : rounds)
	{
		EXPECT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
	}
}
