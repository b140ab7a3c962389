#include "AkAudioDevice.h"
#include "Components/SphereComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageStateRepProxy.h"
#include "Environment/QPGasPillar.h"
#include "Environment/QPGasPillarCloud.h"
#include "Environment/QPSporeFlower.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPHealthComponent.h"
#include "Grove.h"
#include "HAL/IConsoleManager.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup.h"
#include "JoinedPlayers.h"
#include "Recipes/QPRecipe.h"
#include "RecordedSounds.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/Property.h"

namespace
{
	const TCHAR* const Bush = TEXT("Foliage_BerryBush");

	/** Ann and Ben stand in a grove. */
	class Plants : public FJoinedPlayersTest
	{
	protected:
		void SetUp() override
		{
			for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld(), Ben.GetWorld()})
			{
				FGrove::Plant(world, Place);
			}
			ASSERT_TRUE(
				Bench.StepUntil([&] { return GetBushes(Ann).Num() == FGrove::InRow && GetBushes(Ben).Num() == FGrove::InRow; }));
		}
		static TArray<FVector> GetBushes(const UWorld* world) { return FGrove::Find(world, Bush); }
		AQPCharacterPlayer* GetServerBody(const FNetMachine& client) const
		{
			return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		/**
		 * Places a player beside a bush and turns the view to it. Returns true as soon as the bush can be picked, or `isEnough` returns
		 * true.
		 */
		bool StandBefore(
			FNetMachine& client, const FVector& bush, const FVector& side, TFunctionRef<bool()> isEnough = [] { return false; })
		{
			AQPCharacterPlayer* const body = GetServerBody(client);
			body->SetActorLocation(bush + side + FVector(0, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
			return Bench.StepUntil(
				[&]
				{
					AQPCharacterPlayer* const own = GetBody(client);
					const FVector eyes = own->GetPawnViewLocation();
					GetController(client)->SetControlRotation((bush + FVector(0, 0, 50) - eyes).Rotation());
					const AQPFoliagePickup* const pickup = own->GetFoliagePickup();
					const bool hasArrived = FVector::Dist2D(own->GetActorLocation(), body->GetActorLocation()) < 10.;
					return isEnough() ||
						   (pickup && own->GetBestUsableActor() == pickup && pickup->GetActorLocation().Equals(bush, 0.1) &&
							   hasArrived && body->GetBestUsableActor() == body->GetFoliagePickup());
				});
		}
		int32 CountBerries(const FNetMachine& client) const
		{
			return GetServerBody(client)->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RedBerry")));
		}
		bool AllHave(const TArray<FVector>& bushes)
		{
			return Bench.StepUntil(
				[&] { return GetBushes(Bench.Server) == bushes && GetBushes(Ann) == bushes && GetBushes(Ben) == bushes; });
		}

		const FVector Place{10000, 10000, 0};
		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(Plants, CanBePickedByOnlyOneOfTwoPlayers)
{
	TArray<FVector> bushes = GetBushes(Bench.Server);
	const FVector bush = bushes[1];
	ASSERT_TRUE(StandBefore(Ann, bush, FVector(0, 150, 0)));
	ASSERT_TRUE(StandBefore(Ben, bush, FVector(0, -150, 0)));
	UStaticMeshComponent* const outline =
		GetBody(Ann)->GetOutline()->FindOrAddOutlineProxy(GetBody(Ann)->GetFoliagePickup(), TEXT("FoliagePickup"));
	ASSERT_TRUE(outline);
	EXPECT_TRUE(outline->GetComponentLocation().Equals(bush, 1)) << outline->GetComponentLocation();
	const FString advice = IQPUseableInterface::Execute_GetLookAtDecription(
		GetBody(Ann)->GetFoliagePickup(), GetBody(Ann), GetBody(Ann)->GetCachedUseState())
							   .ToString();
	EXPECT_TRUE(advice.Contains(TEXT("Red Berr"))) << advice;
	Bench.Network.SetConditions({.Delay = 0.05f});
	for (const FNetMachine* const client : {&Ann, &Ben})
	{
		client->GetScreen().Press(EKeys::E);
	}
	Bench.Step(3);
	for (const FNetMachine* const client : {&Ann, &Ben})
	{
		client->GetScreen().Release(EKeys::E);
	}
	bushes.RemoveAt(1);
	EXPECT_TRUE(AllHave(bushes));
	Bench.Step(32 * 7);
	EXPECT_TRUE(AllHave(bushes)) << "for good";
	const int32 berries[] = {CountBerries(Ann), CountBerries(Ben)};
	EXPECT_TRUE((berries[0] > 0) != (berries[1] > 0)) << berries[0] << " and " << berries[1];

	// While the key is held, Ann picks one bush after the other.
	ASSERT_TRUE(StandBefore(Ann, bushes[0], FVector(0, 150, 0)));
	FAkAudioDevice::Get()->ClearRecords();
	Ann.GetScreen().Press(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBushes(Bench.Server).Num() == FGrove::InRow - 2; }));
	EXPECT_GT(CountBerries(Ann), berries[0]);
	for (const FNetMachine* const client : {&Ann, &Ben})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return IsHeardIn(*client, TEXT("Sound_Rustle")); }));
	}
	ASSERT_TRUE(StandBefore(Ann, bushes[1], FVector(0, 150, 0)));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBushes(Bench.Server).Num() == FGrove::InRow - 3; }));
}

TEST_F(Plants, ReappearIfTheServerRejectsTheirRemoval)
{
	const TArray<FVector> bushes = GetBushes(Bench.Server);
	AQPFoliageRemovalSubsystem* const known = AQPFoliageRemovalSubsystem::Get(Bench.Server.GetWorld());
	int32 instance = INDEX_NONE;
	const auto* const component = FGrove::FindAt(Bench.Server, bushes[2], instance);
	const FFoliageInstanceStableId id = known->GetStableInstanceId(component, instance);
	AQPCharacterPlayer* const ann = GetBody(Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return ann->GetFoliagePickup(); }));

	// This bush is much too far away.
	ann->GetFoliagePickup()->Server_PickUpFoliage(ann, id, ann->GetActorLocation());
	EXPECT_TRUE(FGrove::Cut(Ann, bushes[2]));
	EXPECT_EQ(GetBushes(Ann).Num(), FGrove::InRow - 1);
	Bench.Step(32 * 7);
	EXPECT_TRUE(AllHave(bushes));
	EXPECT_EQ(CountBerries(Ann), 0);
	EXPECT_EQ(AQPFoliageRemovalSubsystem::Get(Ann.GetWorld())->Stat_NumRemovedInstances(), 0);
}

TEST_F(Plants, RemovedPlantsAreGoneForLateJoiners)
{
	TArray<FVector> bushes = GetBushes(Bench.Server);
	EXPECT_TRUE(FGrove::Cut(Bench.Server, bushes[0]));
	EXPECT_TRUE(FGrove::Cut(Bench.Server, bushes[3]));
	bushes.RemoveAt(3);
	bushes.RemoveAt(0);
	EXPECT_TRUE(AllHave(bushes));

	// Cid's client loads the grove after it has received the changes. Later the grove is unloaded and loaded again.
	Bench.Network.SetConditions({.Delay = 0.05f, .Loss = 0.05f});
	FNetMachine& cid = Join(TEXT("Cid"));
	const auto* const controller = CastChecked<AQPPlayerController>(Bench.GetConnection(cid)->PlayerController);
	const AQPFoliageStateRepProxy* proxy = nullptr;
	for (const AQPFoliageStateRepProxy* const other : TActorRange<AQPFoliageStateRepProxy>(Bench.Server))
	{
		proxy = other->GetOwner() == controller ? other : proxy;
	}
	ASSERT_TRUE(proxy);
	EXPECT_TRUE(Bench.StepUntil([&] { return proxy->IsUpToDate(); }));
	ULevelStreaming* const level = FGrove::Plant(cid, Place);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBushes(cid) == bushes; }));
	FGrove::Show(*level, false);
	Bench.Step(3);
	EXPECT_TRUE(GetBushes(cid).IsEmpty());
	EXPECT_TRUE(FGrove::Cut(Bench.Server, bushes[0]));
	bushes.RemoveAt(0);
	EXPECT_TRUE(Bench.StepUntil([&] { return proxy->IsUpToDate(); }));
	FGrove::Show(*level, true);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBushes(cid) == bushes; }));
}

TEST_F(Plants, AreInSyncAfterRandomChanges)
{
	const FVector meadow(10000, 14000, 0);
	TArray<ULevelStreaming*> levels;
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld(), Ben.GetWorld()})
	{
		levels.Add(FGrove::Plant(world, meadow));
	}
	Bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.02f, .Loss = 0.05f});
	FRandomStream random(7);
	const TArray<FVector> all = GetBushes(Bench.Server);
	for (int32 step = 0; step < 60; ++step)
	{
		const FVector bush = all[random.RandHelper(all.Num())];
		const int32 client = random.RandHelper(2);
		switch (random.RandHelper(5))
		{
		case 0:
			FGrove::Cut(Bench.Server, bush);
			break;
		case 1:
			FGrove::Cut(client ? Ann : Ben, bush);
			break;
		case 2:
			levels[1 + client]->SetShouldBeVisible(random.RandHelper(2) == 0);
			break;
		case 3:
			FGrove::Show(*levels[1 + client], random.RandHelper(2) == 0);
			break;
		default:
			Bench.Step(random.RandHelper(64));
		}
		Bench.Step(2);
	}
	for (ULevelStreaming* const level : levels)
	{
		FGrove::Show(*level, true);
	}
	Bench.Step(32 * 7);
	EXPECT_LT(GetBushes(Bench.Server).Num(), 2 * FGrove::InRow);
	EXPECT_TRUE(AllHave(GetBushes(Bench.Server)));
}

TEST_F(Plants, AreRemovedWhereBuildingsAreBuilt)
{
	TArray<FVector> bushes = GetBushes(Bench.Server);
	AQPHologram* const preview = AQPHologram::SpawnHologramFromRecipe(
		LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer")), GetServerBody(Ann), bushes[2], GetServerBody(Ann));
	preview->SetActorLocation(bushes[2]);
	TArray<AActor*> children;
	EXPECT_TRUE(preview->Construct(children, FNetConstructionID()));
	preview->Destroy();
	bushes.RemoveAt(2);
	EXPECT_TRUE(AllHave(bushes));
}

TEST_F(Plants, HaveCollisionEvenIfAPlayerArrivedFirst)
{
	const FVector meadow(30000, 10000, 0);
	const FVector tree = meadow + FVector(300, 1000, 100);
	GetServerBody(Ann)->SetActorLocation(meadow + FVector(0, 500, 100), false, nullptr, ETeleportType::TeleportPhysics);
	Bench.Step(64);
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		FGrove::Plant(world, meadow);
	}
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		EXPECT_TRUE(Bench.StepUntil(
			[&]
			{
				FHitResult hit;
				return world->LineTraceSingleByChannel(hit, tree - FVector(200, 0, 0), tree + FVector(200, 0, 0), ECC_Pawn);
			}))
			<< (world == Ann ? "at Ann's" : "on the server");
	}
}

TEST_F(Plants, ALongPressOnAGamepadPicksOneAfterTheOther)
{
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	ignoresGamepad->Set(false);
	const TArray<FVector> bushes = GetBushes(Bench.Server);
	const auto areLeft = [&](int32 count)
	{ return Bench.StepUntil([&, count] { return GetBushes(Bench.Server).Num() == count; }, 2); };
	Ann.GetScreen().Tap(EKeys::Gamepad_FaceButton_Bottom);
	ASSERT_TRUE(StandBefore(Ann, bushes[0], FVector(0, 150, 0)));
	Bench.Step(32);

	// A short press picks one bush. A long press turns automatic picking on.
	Ann.GetScreen().Press(EKeys::Gamepad_FaceButton_Left);
	Bench.Step(3);
	Ann.GetScreen().Release(EKeys::Gamepad_FaceButton_Left);
	EXPECT_TRUE(areLeft(FGrove::InRow - 1));
	ASSERT_TRUE(StandBefore(Ann, bushes[1], FVector(0, 150, 0)));
	Bench.Step(32);
	EXPECT_EQ(GetBushes(Bench.Server).Num(), FGrove::InRow - 1);
	Ann.GetScreen().Press(EKeys::Gamepad_FaceButton_Left);
	Bench.Step(24);
	Ann.GetScreen().Release(EKeys::Gamepad_FaceButton_Left);
	EXPECT_TRUE(areLeft(FGrove::InRow - 2));
	const auto isGone = [&] { return GetBushes(Bench.Server).Num() == FGrove::InRow - 3; };
	EXPECT_TRUE(StandBefore(Ann, bushes[2], FVector(0, 150, 0), isGone));

	// A long press where there is nothing to pick turns automatic picking off again.
	GetController(Ann)->SetControlRotation(FRotator(80, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->GetBestUsableActor(); }));
	Ann.GetScreen().Press(EKeys::Gamepad_FaceButton_Left);
	Bench.Step(24);
	Ann.GetScreen().Release(EKeys::Gamepad_FaceButton_Left);
	ASSERT_TRUE(StandBefore(Ann, bushes[3], FVector(0, 150, 0)));
	EXPECT_FALSE(areLeft(FGrove::InRow - 4));
	ignoresGamepad->Set(true);
}

TEST_F(Plants, ExplosionsRemoveNearbyPlants)
{
	const FContentFolder content(TEXT("/Mine/"));
	content.Write(TEXT("Mine.json"),
		R"({ "Damage_Mine": { "parent": "QPRadialDamageType", "mDamageAmount": 40, "mDamageRadius": 200, "mShouldRemoveFoliage": true } })");
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(Bench.Server.GetWorld());
	UHierarchicalInstancedStaticMeshComponent* component = nullptr;
	int32 instance = INDEX_NONE;
	EProximityEffectTypes type = EProximityEffectTypes::PET_Rock;
	FHitResult hit;
	hit.ImpactNormal = FVector::UpVector;
	EXPECT_FALSE(foliage->GetFoliageAroundLocationOfGivenTypes(
		Place, 3000, nullptr, {EProximityEffectTypes::PET_Rock}, component, instance, hit.ImpactPoint, type));
	EXPECT_EQ(type, EProximityEffectTypes::PET_None);
	ASSERT_TRUE(foliage->GetFoliageAroundLocationOfGivenTypes(Place, 3000, nullptr,
		{EProximityEffectTypes::PET_Rock, EProximityEffectTypes::PET_Bush}, component, instance, hit.ImpactPoint, type));
	EXPECT_EQ(type, EProximityEffectTypes::PET_Bush);

	TArray<FVector> bushes = GetBushes(Bench.Server);
	EXPECT_EQ(bushes.Remove(hit.ImpactPoint), 1);
	LoadClass<UQPDamageType>(nullptr, TEXT("/Mine/Damage_Mine.Damage_Mine_C"))
		->GetDefaultObject<UQPDamageType>()
		->ProcessDamage(hit, Bench.GetConnection(Ann)->PlayerController, GetServerBody(Ann), 40, {});
	EXPECT_EQ(GetBushes(Bench.Server), bushes);
	EXPECT_TRUE(AllHave(bushes));
	EXPECT_EQ(CountBerries(Ann), 0);
}

namespace
{
	TArray<const UWorld*> SeenDying;
	const FScriptBodyRegistration SeeDying(
		TEXT("Plants.SeeDying"), MakeScriptBody([](AQPSporeFlower* flower) { SeenDying.Add(flower->GetWorld()); }));
}

TEST(PlacedThings, WorkForClientsFarFromTheHost)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FContentFolder content(TEXT("/Far/"));
	content.Write(TEXT("Far.json"),
		R"({ "Flower_Seen": { "parent": "Flower_Spores", "events": { "OnDied": "Plants.SeeDying" } }, "Far": { "type": "Map", "actors": {
		"Ground": { "class": "BlockingVolume", "location": [0, 0, -500], "components": {
			"BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 600000, "Y": 600000, "Z": 1000 }] } } } } },
		"Start": { "class": "PlayerStart", "location": [0, 0, 100] },
		"Flower": { "class": "Flower_Seen", "location": [200000, 500, 0] },
		"Shrub": { "class": "Pickup_Shrub", "location": [200100, 0, 30] },
		"Rock": { "class": "Gas_Rock", "location": [202000, 0, 0], "mNearbyGasCloud": "Gas" },
		"Gas": { "class": "Gas_Cloud", "location": [202000, 0, 0], "mProximityPillarWorldLocations": [[202000, 0, 300]] }
	}, "foliage": { "Foliage_BerryBush": [[150, 0, 0], [1000, 0, 0]] } } })");
	for (const bool isDedicated : {true, false})
	{
		SCOPED_TRACE(isDedicated);
		FNetBench bench({.Map = TEXT("/Far/Far"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = isDedicated});
		FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
		ASSERT_TRUE(bench.StepUntil([&] { return bench.GetConnection(ann)->PlayerController->GetPawn(); }));
		AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(bench.GetConnection(ann)->PlayerController->GetPawn());
		body->SetActorLocation(FVector(200000, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
		const auto countBerries = [](const AQPCharacterPlayer* player)
		{ return player->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RedBerry"))); };
		if (!isDedicated)
		{
			// The host's own key affects only the host's player.
			APlayerController* const host = bench.Server.GetController();
			ASSERT_TRUE(bench.StepUntil(
				[&]
				{
					const AQPCharacterPlayer* const pawn = host->GetPawn<AQPCharacterPlayer>();
					host->SetControlRotation((FVector(150, 0, 50) - pawn->GetPawnViewLocation()).Rotation());
					return pawn->GetBestUsableActor() != nullptr;
				}));
			bench.Server.GetScreen().Press(EKeys::E);
			EXPECT_TRUE(bench.StepUntil([&] { return FGrove::Find(bench.Server, Bush).Num() == 1; }));
			bench.Server.GetScreen().Release(EKeys::E);
			EXPECT_GT(countBerries(host->GetPawn<AQPCharacterPlayer>()), 0);
			EXPECT_EQ(countBerries(body), 0);
			EXPECT_EQ(FGrove::Find(ann, Bush).Num(), 2) << "nothing that Ann has to know yet";
		}
		AQPItemPickup* const shrub = FindObject<AQPItemPickup>(bench.Server->PersistentLevel, TEXT("Shrub"));
		const auto annSees = [&](int32 berries)
		{
			return bench.StepUntil(
				[&]
				{
					const AQPItemPickup* const copy = bench.FindCopy(ann, shrub);
					return copy && copy->GetNumItems() == berries;
				});
		};
		ASSERT_TRUE(annSees(3));
		shrub->PickUpByCharacter(body);
		EXPECT_TRUE(annSees(0));
		AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(bench.Server.GetWorld());
		++*FindFProperty<FProperty>(time->GetClass(), TEXT("mNumberOfPassedDays"))->ContainerPtrToValuePtr<int32>(time);
		EXPECT_TRUE(annSees(3));

		// The gas hurts until the rock is destroyed. Ann's client shows both.
		AQPGasPillar* const rock = FindObject<AQPGasPillar>(bench.Server->PersistentLevel, TEXT("Rock"));
		const AQPGasPillarCloud* const cloud =
			FindObject<AQPGasPillarCloud>(Cast<AQPGasPillar>(bench.FindCopy(ann, rock))->GetLevel(), TEXT("Gas"));
		const auto countViews = [&](UWorld* world)
		{
			return world->PostProcessVolumes
				.FilterByPredicate([](const IInterface_PostProcessVolume* volume) { return volume->GetProperties().bIsEnabled; })
				.Num();
		};
		const UQPHealthComponent* const health = body->GetHealthComponent();
		const int32 numViews = countViews(ann);
		EXPECT_TRUE(cloud->GetNiagaraComponent());
		for (const bool isInGas : {true, false, true})
		{
			body->SetActorLocation(FVector(isInGas ? 202300 : 200000, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
			EXPECT_TRUE(bench.StepUntil([&] { return countViews(ann) == numViews + isInGas; }));
		}
		const float before = health->GetCurrentHealth();
		bench.Step(32 * 2);
		EXPECT_NEAR(before - health->GetCurrentHealth(), 8 * 4, 12);
		EXPECT_TRUE(rock->IsSignificant());
		if (!isDedicated)
		{
			// The host returns to a body that stands in the gas.
			APlayerController* const host = bench.Server.GetController();
			APawn* const waiting = host->GetPawn();
			const int32 numHostViews = countViews(bench.Server);
			host->UnPossess();
			waiting->SetActorLocation(FVector(202000, 300, 100), false, nullptr, ETeleportType::TeleportPhysics);
			bench.Step(2);
			EXPECT_EQ(countViews(bench.Server), numHostViews);
			host->Possess(waiting);
			EXPECT_EQ(countViews(bench.Server), numHostViews + 1);
			USphereComponent* const part = NewObject<USphereComponent>(waiting);
			part->SetupAttachment(waiting->GetRootComponent());
			part->SetCollisionProfileName(TEXT("OverlapAllDynamic"));
			part->RegisterComponent();
			part->DestroyComponent();
			EXPECT_EQ(countViews(bench.Server), numHostViews + 1) << "one part of the body was gone, not the host";
		}
		FDamageEvent blast(LoadSample<UDamageType>(TEXT("Players/Damage_Blast")));
		rock->TakeDamage(100, blast, nullptr, body);
		EXPECT_TRUE(bench.StepUntil([&] { return countViews(ann) == numViews && !cloud->GetNiagaraComponent(); }));
		SeenDying.Empty();
		FindObject<AActor>(bench.Server->PersistentLevel, TEXT("Flower"))->TakeDamage(10, blast, nullptr, body);
		EXPECT_TRUE(bench.StepUntil([&] { return SeenDying.Num() == 2; }));
		EXPECT_TRUE(SeenDying.Contains(ann.GetWorld()));
		const float left = health->GetCurrentHealth();
		bench.Step(32);
		EXPECT_GE(health->GetCurrentHealth(), left);
		body->SetActorLocation(FVector(50000, 0, 100), false, nullptr, ETeleportType::TeleportPhysics);
		EXPECT_TRUE(bench.StepUntil([&] { return FGrove::Find(ann, Bush) == FGrove::Find(bench.Server, Bush); }));
	}
}

TEST(PlacedThings, SporeFlowersAreDestroyedByExplosions)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	const TWeakObjectPtr<AQPSporeFlower> flower = Cast<AQPSporeFlower>(
		world->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World/Flower_Spores")), FVector(500, 0, 0), FRotator::ZeroRotator));
	const AQPCharacterPlayer* const ann = Cast<AQPCharacterPlayer>(
		world->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Players/BP_Player")), FVector(0, 0, 100), FRotator::ZeroRotator));
	EXPECT_TRUE(flower->ActorShouldTriggerFlower(ann));
	EXPECT_FALSE(flower->ActorShouldTriggerFlower(flower.Get()));
	EXPECT_EQ(flower->TakeDamage(10, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Gas"))), nullptr, nullptr), 0);
	EXPECT_EQ(flower->TakeDamage(10, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Blast"))), nullptr, nullptr), 10);
	world.Step(1, 8);
	EXPECT_TRUE(flower.IsValid());
	world.Step(1, 4);
	EXPECT_FALSE(flower.IsValid());
}
