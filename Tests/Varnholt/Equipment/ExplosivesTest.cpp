#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSpawner.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPDestructibleActor.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPChargedWeapon.h"
#include "Equipment/Weapons/QPStickyExplosive.h"
#include "EquippedPlayers.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/DamageType.h"
#include "Grove.h"
#include "Kismet/GameplayStatics.h"
#include "Recipes/QPRecipe.h"

namespace
{
	TArray<AQPStickyExplosive*> FindBombs(UWorld* world)
	{
		TArray<AQPStickyExplosive*> bombs;
		for (AQPStickyExplosive* const bomb : TActorRange<AQPStickyExplosive>(world))
		{
			bombs.Add(bomb);
		}
		return bombs;
	}

	class Explosives : public FEquippedPlayersTest
	{
	protected:
		template <typename T>
		T* Add(const TCHAR* name, const FVector& place)
		{
			const FString path = FString::Printf(TEXT("/Game/World/%s.%s_C"), name, name);
			return Bench.Server->SpawnActor<T>(LoadClass<T>(nullptr, *path), place, FRotator::ZeroRotator);
		}
		AQPChargedWeapon* TakeThrower(int32 numBombs)
		{
			Give(TEXT("Equipment/Ammo_StickyBomb"), numBombs);
			AQPChargedWeapon* const thrower = Wear<AQPChargedWeapon>(TEXT("Equipment/Desc_BombThrower"));
			EXPECT_TRUE(PlayUntil([&] { return thrower->GetCurrentAmmo() == 1; })) << "it loads by itself";
			Play(0.5f);
			return thrower;
		}
		void Throw(float seconds)
		{
			const int32 count = FindBombs(Bench.Server).Num();
			const AQPWeapon* const thrower = Cast<AQPWeapon>(Own->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
			ASSERT_TRUE(PlayUntil([&] { return thrower->GetCurrentAmmo() > 0 && !thrower->GetIsReloading(); }));
			Play(0.5f);
			Press(EDefaultEquipmentAction::PrimaryFire);
			Play(seconds);
			Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
			ASSERT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).Num() == count + 1; }));
			ASSERT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).Last()->HasStopped(); }));
		}
	};
}

TEST_F(Explosives, StickUntilTheirOwnerDetonatesThem)
{
	TakeThrower(3);
	SetBadLine();
	Throw(0.1f);
	Throw(1.6f);
	const TArray<AQPStickyExplosive*> bombs = FindBombs(Bench.Server);
	EXPECT_GT(bombs[1]->GetActorLocation().X, bombs[0]->GetActorLocation().X + 500) << "the longer, the farther";
	EXPECT_NE(bombs[1]->GetThrowRotation(), bombs[0]->GetThrowRotation());
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Tops.json"), R"({
		"Top": {
			"parent": "/Game/Equipment/BP_StickyBomb.BP_StickyBomb_C",
			"mThrowRotation": [0, 90, 0],
			"mProjectileStartingHealth": 30
		}
	})");
	AQPStickyExplosive* const top = Bench.Server->SpawnActor<AQPStickyExplosive>(
		LoadClass<AQPStickyExplosive>(nullptr, TEXT("/Test/Top.Top_C")), FVector(0, 0, 9000), FRotator::ZeroRotator);
	EXPECT_EQ(top->GetThrowRotation(), FRotator(0, 90, 0));
	UGameplayStatics::ApplyDamage(top, 20, nullptr, nullptr, nullptr);
	EXPECT_EQ(top->GetLifeSpan(), 0) << "it has 10 points of health left";
	top->Destroy();
	for (const AQPStickyExplosive* const bomb : bombs)
	{
		EXPECT_FALSE(bomb->IsActorTickEnabled());
		bomb->ForEachComponent<UActorComponent>(false, [](const UActorComponent* part)
			{ EXPECT_FALSE(part->PrimaryComponentTick.bCanEverTick && part->IsComponentTickEnabled()) << part->GetName(); });
	}
	Play(1);
	FNetMachine& cat = Join(TEXT("Cat"));
	Play(1);
	for (const FNetMachine* const machine : {Ann, Ben, &cat})
	{
		for (AQPStickyExplosive* const bomb : bombs)
		{
			EXPECT_TRUE(PlayUntil(
				[&]
				{
					const AQPStickyExplosive* const copy = Bench.FindCopy(*machine, bomb);
					return copy && copy->HasStopped() && FVector::Dist(copy->GetActorLocation(), bomb->GetActorLocation()) < 1;
				}));
		}
	}

	// Cat also has a thrower, but it does not set off Ann's bombs.
	AQPCharacterPlayer* const catsBody = FindOnServer(TEXT("Cat"))->GetPawn<AQPCharacterPlayer>();
	catsBody->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_BombThrower"))));
	const auto getThrower = [&] { return GetBody(cat)->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS); };
	ASSERT_TRUE(PlayUntil([&] { return getThrower() && getThrower()->IsEquipped(); }));
	getThrower()->TriggerDefaultEquipmentActionEvent(
		EDefaultEquipmentAction::SecondaryFire, EDefaultEquipmentActionEvent::Pressed);
	Play(1.5f);
	EXPECT_EQ(FindBombs(Bench.Server).Num(), 2);

	const FVector place = bombs[1]->GetActorLocation();
	AQPCreature* const hound = Add<AQPCreature>(TEXT("Creature_Hound"), place + FVector(150, 0, 100));
	AQPDestructibleActor* const fence = Add<AQPDestructibleActor>(TEXT("Fence_Old"), place - FVector(150, 0, 0));
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
	{
		// The trees of the grove stand beside the bombs, and its bushes are out of reach.
		FGrove::Plant(world, FVector(place.X - 600, place.Y - 850, 0));
	}
	Play(0.5f);
	Press(EDefaultEquipmentAction::SecondaryFire);
	EXPECT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).Num() == 1; })) << "one after the other";
	Play(0.2f);
	EXPECT_EQ(FindBombs(Bench.Server).Num(), 1);
	Play(0.4f);
	EXPECT_EQ(FindBombs(Bench.Server).Num(), 0);
	EXPECT_TRUE(PlayUntil([&] { return FindBombs(*Ben).IsEmpty(); }));
	const TArray<FVector> trees = FGrove::Find(Bench.Server, TEXT("Foliage_Tree"));
	EXPECT_LT(trees.Num(), FGrove::InRow);
	EXPECT_EQ(FGrove::Find(Bench.Server, TEXT("Foliage_BerryBush")).Num(), FGrove::InRow);
	EXPECT_TRUE(PlayUntil(
		[&] { return FGrove::Find(*Ann, TEXT("Foliage_Tree")) == trees && FGrove::Find(*Ben, TEXT("Foliage_Tree")) == trees; }));
	EXPECT_LT(hound->GetHealthComponent()->GetCurrentHealth(), 60);
	EXPECT_NE(fence->GetDestructibleActorState(), EDestructibleActorState::DSS_Intact);
	EXPECT_TRUE(PlayUntil(
		[&]
		{
			const AQPDestructibleActor* const copy = Bench.FindCopy(cat, fence);
			return copy && copy->GetDestructibleActorState() != EDestructibleActorState::DSS_Intact;
		}));
}

TEST_F(Explosives, FellTreesEvenIfTheyHurtNobody)
{
	const FVector place = OnServer->GetActorLocation() + FVector(3000, 0, 0);
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld()})
	{
		FGrove::Plant(world, FVector(place.X - 600, place.Y - 850, 0));
	}
	Play(0.5f);
	ASSERT_EQ(FGrove::Find(Bench.Server, TEXT("Foliage_Tree")).Num(), FGrove::InRow);
	// The damage types of a bomb come from its ammunition, and this one has none.
	UClass* const type = LoadClass<AQPStickyExplosive>(nullptr, TEXT("/Game/Equipment/BP_StickyBomb.BP_StickyBomb_C"));
	Bench.Server->SpawnActor<AQPStickyExplosive>(type, place, FRotator(-90, 0, 0))->SetToDetonate(0.5f);
	EXPECT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).IsEmpty(); }));
	const TArray<FVector> trees = FGrove::Find(Bench.Server, TEXT("Foliage_Tree"));
	EXPECT_LT(trees.Num(), FGrove::InRow);
	EXPECT_TRUE(PlayUntil([&] { return FGrove::Find(*Ann, TEXT("Foliage_Tree")) == trees; }));
}

TEST_F(Explosives, ExplodeEvenIfDetonatedWhileLanding)
{
	constexpr int32 NumBombs = 20;
	UClass* const type = LoadClass<AQPStickyExplosive>(nullptr, TEXT("/Game/Equipment/BP_StickyBomb.BP_StickyBomb_C"));
	for (int32 index = 0; index < NumBombs; ++index)
	{
		const FVector place(3000, index * 100, 100 + index * 15);
		Bench.Server->SpawnActor<AQPStickyExplosive>(type, place, FRotator(-90, 0, 0));
	}
	const auto getNumLanded = [&] {
		return FindBombs(Bench.Server).FilterByPredicate([](const AQPStickyExplosive* bomb) { return bomb->HasStopped(); }).Num();
	};
	ASSERT_TRUE(PlayUntil([&] { return getNumLanded() >= NumBombs / 2; }));
	ASSERT_LT(getNumLanded(), NumBombs);
	for (AQPStickyExplosive* const bomb : FindBombs(Bench.Server))
	{
		bomb->TriggerSecondaryWithDelay(0);
	}
	EXPECT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).IsEmpty(); }));
}

TEST_F(Explosives, FallWithoutSupportAndExplodeWhenShot)
{
	TakeThrower(3);
	AQPDestructibleActor* const fence =
		Add<AQPDestructibleActor>(TEXT("Fence_Old"), OnServer->GetActorLocation() * FVector(1, 1, 0) + FVector(200, 0, 30));
	Play(0.5f);
	Throw(0.1f);
	AQPStickyExplosive* const bomb = FindBombs(Bench.Server)[0];
	const double height = bomb->GetActorLocation().Z;
	EXPECT_GT(height, 50) << "at the fence";
	UGameplayStatics::ApplyDamage(fence, 20, nullptr, nullptr, LoadSample<UDamageType>(TEXT("Players/Damage_Blow")));
	EXPECT_EQ(fence->GetDestructibleActorState(), EDestructibleActorState::DSS_Intact) << "only explosions break it";
	fence->Destroy();
	Play(1);
	EXPECT_LT(bomb->GetActorLocation().Z, 20);
	const AQPStickyExplosive* const copy = Bench.FindCopy(*Ann, bomb);
	ASSERT_TRUE(copy);
	EXPECT_TRUE(PlayUntil([&] { return FVector::Dist(copy->GetActorLocation(), bomb->GetActorLocation()) < 1; }));

	UGameplayStatics::ApplyDamage(bomb, 5, nullptr, nullptr, nullptr);
	Play(0.2f);
	EXPECT_EQ(FindBombs(Bench.Server).Num(), 0);
	EXPECT_TRUE(PlayUntil([&] { return HasBenHeard(TEXT("Sound_Shot")); }));
	// The explosion pushes Ann.
	Bench.Settle();
	ASSERT_TRUE(PlayUntil([&] { return OnServer->GetVelocity().IsZero(); }));

	// A wall is only a record. Its temporary actor exists for longer than the wall.
	const TSubclassOf<AQPBuildable> wall(LoadSample<AQPBuildable>(TEXT("Building/Build_GlassWall")));
	FRuntimeBuildableInstanceData record;
	record.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_GlassWall"));
	record.Transform.SetLocation(OnServer->GetActorLocation() * FVector(1, 1, 0) + FVector(250, 0, 0));
	auto* const records = AQPLightweightBuildableSubsystem::Get(Bench.Server.GetWorld());
	const int32 index = records->AddFromBuildableInstanceData(wall, record);
	Play(0.5f);
	Throw(0.1f);
	ASSERT_EQ(FindBombs(Bench.Server).Num(), 1);
	AQPStickyExplosive* const charge = FindBombs(Bench.Server)[0];
	Play(1);
	EXPECT_GT(charge->GetActorLocation().Z, 50) << "at the wall";
	records->RemoveByInstanceIndex(wall, index);
	Play(2);
	EXPECT_LT(charge->GetActorLocation().Z, 20);
}

TEST_F(Explosives, StickToMovingVehicles)
{
	AActor* const truck = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Vehicles/Build_Truck")), FVector(3000, 0, 100), FRotator::ZeroRotator);
	Play(1);
	AQPStickyExplosive* const bomb = Bench.Server->SpawnActor<AQPStickyExplosive>(
		LoadSample<AActor>(TEXT("Equipment/BP_StickyBomb")), FVector(3000, 0, 1000), FRotator::ZeroRotator);
	bomb->SetInitialVelocity(FVector(0, 0, -1000));
	ASSERT_TRUE(PlayUntil([&] { return bomb->HasStopped(); }));
	ASSERT_GT(bomb->GetActorLocation().Z, 50) << "the bomb has missed the truck";
	truck->AddActorWorldOffset(FVector(1000, 0, 0), false, nullptr, ETeleportType::TeleportPhysics);
	EXPECT_NEAR(bomb->GetActorLocation().X, 4000, 100);
}

TEST_F(Explosives, CannotBeSpawnedElsewhereByClients)
{
	AQPChargedWeapon* const thrower = TakeThrower(9);
	AQPChargedWeapon* const own = Bench.FindCopy(*Ann, thrower);
	struct
	{
		FTransform Transform = FTransform(FVector(5000, 0, 500));
		int32 Force = 1000000;
	} claim;
	const auto send = [&]
	{
		for (int32 times = 0; times < 5; ++times)
		{
			own->ProcessEvent(own->FindFunctionChecked(TEXT("Server_SpawnChargedProjectile")), &claim);
		}
		Play(0.2f);
	};
	send();
	Bench.Settle(0);
	EXPECT_EQ(FindBombs(Bench.Server).Num(), 0) << "she has not drawn out";
	Press(EDefaultEquipmentAction::PrimaryFire);
	ASSERT_TRUE(PlayUntil([&] { return thrower->GetIsFiring(); }));
	Play(0.1f);
	send();
	EXPECT_TRUE(PlayUntil([&] { return !FindBombs(Bench.Server).IsEmpty(); }));
	const TArray<AQPStickyExplosive*> bombs = FindBombs(Bench.Server);
	ASSERT_EQ(bombs.Num(), 1);
	EXPECT_LT(bombs[0]->GetActorLocation().X, OnServer->GetActorLocation().X + 400) << "no harder than she has drawn out";
	EXPECT_EQ(thrower->GetCurrentAmmo(), 0);
}

TEST_F(Explosives, CanBeDetonatedAfterTheirOwnerRespawns)
{
	AQPChargedWeapon* const thrower = TakeThrower(1);
	Throw(1);
	Give(TEXT("Equipment/Ammo_StickyBomb"), 1);
	Play(1.5f);
	EXPECT_EQ(thrower->GetCurrentAmmo(), 0);
	Press(EDefaultEquipmentAction::PrimaryFire);
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	EXPECT_TRUE(PlayUntil([&] { return thrower->GetCurrentAmmo() == 1; })) << "the first press loads it again";
	OnServer->GetHealthComponent()->Kill();
	ASSERT_TRUE(PlayUntil([&] { return !Own->IsAliveAndWell(); }));
	AQPPlayerController* const controller = GetController(*Ann);
	controller->StartRespawn();
	ASSERT_TRUE(
		Bench.StepUntil([&] { return GetBody(*Ann) && GetBody(*Ann)->IsAliveAndWell() && !controller->IsRespawning(); }, 30));
	Own = GetBody(*Ann);
	OnServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	ASSERT_EQ(FindBombs(Bench.Server).Num(), 1);

	Wear(TEXT("Equipment/Desc_BombThrower"));
	Play(0.5f);
	Ann->GetScreen().Tap(EKeys::RightMouseButton);
	EXPECT_TRUE(PlayUntil([&] { return FindBombs(Bench.Server).IsEmpty(); }));
}

TEST(ExplosivesAtWalls, FallWhenTheirWallIsRemovedAfterLoading)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const TSubclassOf<AQPBuildable> wall(LoadSample<AQPBuildable>(TEXT("Building/Build_GlassWall")));
	{
		FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
		FRuntimeBuildableInstanceData record;
		record.BuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_GlassWall"));
		record.Transform.SetLocation(FVector(1000, 0, 0));
		AQPLightweightBuildableSubsystem::Get(bench.Server)->AddFromBuildableInstanceData(wall, record);
		bench.Step(8);
		AQPStickyExplosive* const bomb = bench.Server->SpawnActor<AQPStickyExplosive>(
			LoadClass<AQPStickyExplosive>(nullptr, TEXT("/Game/Equipment/BP_StickyBomb.BP_StickyBomb_C")), FVector(800, 0, 200),
			FRotator::ZeroRotator);
		bomb->SetInitialVelocity(FVector(3000, 0, 0));
		ASSERT_TRUE(bench.StepUntil([&] { return bomb->HasStopped(); }));
		ASSERT_GT(bomb->GetActorLocation().Z, 100);
		bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("AtTheWall"));
		WaitForBackgroundTasks();
	}
	FNetBench bench(
		{.Map = TEXT("FlatGround"), .Options = TEXT("?loadgame=AtTheWall"), .GameInstance = UQPGameInstance::StaticClass()});
	bench.Step(64);
	const TArray<AQPStickyExplosive*> bombs = FindBombs(bench.Server);
	ASSERT_EQ(bombs.Num(), 1);
	EXPECT_GT(bombs[0]->GetActorLocation().Z, 100) << "still at the wall";
	AQPLightweightBuildableSubsystem::Get(bench.Server)->RemoveByInstanceIndex(wall, 0);
	bench.Step(64);
	EXPECT_LT(bombs[0]->GetActorLocation().Z, 20);
}

TEST(ExplosivesAndWeapons, ContinueTimersAndReloadsAfterLoadingASave)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const TSubclassOf<UQPItemDescriptor> round = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Ammo_Round"));
	const auto join = [](FNetBench& bench)
	{
		const FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
		const auto getBody = [&] { return bench.GetConnection(ann)->PlayerController->GetPawn<AQPCharacterPlayer>(); };
		EXPECT_TRUE(bench.StepUntil([&] { return getBody() && bench.FindCopy(ann, getBody()); }, 30));
		return getBody();
	};
	const auto getHands = [](const AQPCharacterPlayer* body) { return body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS); };
	const auto findHounds = [](FNetBench& bench)
	{
		TArray<AQPCreature*> hounds;
		for (AQPCreature* const hound : TActorRange<AQPCreature>(bench.Server.GetWorld()))
		{
			hounds.Add(hound);
		}
		return hounds;
	};
	FVector place;
	{
		FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
		AQPCharacterPlayer* const body = join(bench);
		bench.Server->SpawnActor<AQPCreatureSpawner>(
			LoadSample<AQPCreatureSpawner>(TEXT("World/Spawner_Hounds")), FVector(-2500, 0, 100), FRotator::ZeroRotator);
		// A bomb lies there with its timer running, and the rifle is being reloaded.
		body->GetInventory()->AddStack(FInventoryStack(12, round));
		AQPStickyExplosive* const bomb = bench.Server->SpawnActor<AQPStickyExplosive>(
			LoadClass<AQPStickyExplosive>(nullptr, TEXT("/Game/Equipment/BP_StickyBomb.BP_StickyBomb_C")),
			FVector(1000, 500, 200), FRotator::ZeroRotator);
		ASSERT_TRUE(bench.StepUntil([&] { return bomb->HasStopped(); }));
		place = bomb->GetActorLocation();
		bomb->SetToDetonate(4);
		getHands(body)->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Rifle"))));
		AQPWeapon* const rifle = Cast<AQPWeapon>(body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
		rifle->Reload();
		bench.Step(32);
		ASSERT_TRUE(rifle->GetIsReloading());
		bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Armed"));
		WaitForBackgroundTasks();
	}
	FNetBench bench(
		{.Map = TEXT("FlatGround"), .Options = TEXT("?loadgame=Armed"), .GameInstance = UQPGameInstance::StaticClass()});
	const TArray<AQPStickyExplosive*> bombs = FindBombs(bench.Server);
	ASSERT_EQ(bombs.Num(), 1);
	EXPECT_LT(FVector::Dist(bombs[0]->GetActorLocation(), place), 1);
	EXPECT_NEAR(bombs[0]->GetLifeSpan(), 3, 0.2);
	AQPCharacterPlayer* const body = join(bench);
	const AQPWeapon* const rifle = Cast<AQPWeapon>(body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	ASSERT_TRUE(rifle);
	EXPECT_TRUE(bench.StepUntil([&] { return rifle->GetCurrentAmmo() == 5; }, 3));
	EXPECT_EQ(body->GetInventory()->GetNumItems(round), 7);
	EXPECT_TRUE(bench.StepUntil([&] { return FindBombs(bench.Server).IsEmpty(); }, 5));

	// The hounds of the first session do not come back after their death.
	ASSERT_EQ(findHounds(bench).Num(), 2);
	for (AQPCreature* const hound : findHounds(bench))
	{
		hound->GetHealthComponent()->Kill();
		hound->Destroy();
	}
	EXPECT_FALSE(bench.StepUntil([&] { return !findHounds(bench).IsEmpty(); }, 3));
}
