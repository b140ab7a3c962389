#include "Async/TaskGraphInterfaces.h"
#include "Core/TestHooks.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPGasMask.h"
#include "Equipment/QPHealthComponent.h"
#include "EquippedPlayers.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameplayEvents.h"
#include "SignalrySubsystem.h"
#include "TestWorld.h"
#include "Vehicles/QPVehicle.h"

namespace
{
	class Damage : public FEquippedPlayersTest
	{
	protected:
		float GetHealth(const AQPCharacterPlayer* body) const { return body->GetHealthComponent()->GetCurrentHealth(); }
	};

	/** A cloud of gas around the player start. */
	class FGasCloud
	{
	public:
		FGasCloud()
		{
			Content.Write(TEXT("Cloud.json"), R"({
				"BP_Cloud": {
					"parent": "Actor",
					"components": {
						"Shape": { "class": "SphereComponent", "SphereRadius": 5000 },
						"Dot": { "class": "QPDotComponent", "attachTo": "Shape", "mDotClass": "Dot_Gas" }
					}
				}
			})");
		}
		void Spawn(UWorld& world) const
		{
			world.SpawnActor<AActor>(LoadClass<AActor>(nullptr, TEXT("/Test/BP_Cloud.BP_Cloud_C")));
		}

	private:
		const FContentFolder Content{TEXT("/Test/")};
	};
}

TEST_F(Damage, OverTimePausesForDeadOrOfflinePlayers)
{
	// 8 points of damage every half second, but only while the player is alive and connected
	const FGasCloud cloud;
	cloud.Spawn(*Bench.Server.GetWorld());
	Play(1.1f);
	EXPECT_FLOAT_EQ(GetHealth(OnServer), 100 - 3 * 8);
	EXPECT_TRUE(PlayUntil([&] { return GetHealth(Own) == GetHealth(OnServer) && Own->GetIsInGasCloud(); }, 2));

	ASSERT_TRUE(PlayUntil([&] { return !OnServer->IsAliveAndWell() && !Own->IsAliveAndWell(); }));
	Play(1);
	EXPECT_EQ(GetHealth(OnServer), 0);
	OnServer->RevivePlayerWithFullHealth();
	ASSERT_TRUE(PlayUntil([&] { return GetHealth(OnServer) < 100; })) << "it is still there";
	const float health = GetHealth(OnServer);
	Play(1);
	EXPECT_FLOAT_EQ(GetHealth(OnServer), health - 16);

	// The server keeps only bodies that have changed since they came.
	OnServer->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))));
	Bench.RemoveClient(*Ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !OnServer->IsPossessed(); }, 200));
	ASSERT_TRUE(IsValid(OnServer));
	const float healthWhenLeft = GetHealth(OnServer);
	Bench.Step(64);
	EXPECT_GE(GetHealth(OnServer), healthWhenLeft) << "nobody could run away";
}

TEST_F(Damage, ComesFromSporeFlowersUntilTheyWither)
{
	AActor* const flower = Bench.Server.GetWorld()->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World/Flower_Spores")),
		OnServer->GetActorLocation() + FVector(200, 0, 0), FRotator::ZeroRotator);
	ASSERT_TRUE(PlayUntil([&] { return GetHealth(OnServer) < 100; }));
	flower->TakeDamage(10, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Blast"))), nullptr, nullptr);
	const float health = GetHealth(OnServer);
	Play(1);
	EXPECT_GE(GetHealth(OnServer), health);
}

TEST_F(Damage, OverTimeContinuesWhenThePlayerEntersAVehicle)
{
	FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Acid.json"), R"({
		"Damage_Acid": { "parent": "QPPointDamageType", "mDamageAmount": 5 },
		"Dot_Acid": {
			"parent": "QPDamageOverTime",
			"mDamageTypes": [{ "class": "Damage_Acid" }],
			"mDamageInterval": 0.5,
			"mIsRelevantToPeakGameplayAchievement": true
		},
		"BP_Cloud": {
			"parent": "Actor",
			"components": {
				"Shape": { "class": "SphereComponent", "SphereRadius": 5000 },
				"Dot": { "class": "QPDotComponent", "attachTo": "Shape", "mDotClass": "Dot_Acid" }
			}
		},
		"BP_Cart": {
			"parent": "QPVehicle",
			"components": { "VehicleMesh": { "SkeletalMesh": "/Game/Vehicles/Mesh_Truck.Mesh_Truck" } },
			"mDamageTypesRedirectedToDriver": ["Damage_Acid"]
		}
	})");
	AQPVehicle* const cart = Bench.Server->SpawnActor<AQPVehicle>(
		LoadClass<AQPVehicle>(nullptr, TEXT("/Test/BP_Cart.BP_Cart_C")), FVector(500, 0, 10), FRotator::ZeroRotator);
	Bench.Server->SpawnActor<AActor>(LoadClass<AActor>(nullptr, TEXT("/Test/BP_Cloud.BP_Cloud_C")));
	Play(0.5f);
	const auto isRecord = [](const USignalrySubsystem::FRecord& event)
	{ return event.Tag == QPGameplayEvents::TopOfTheWorldEntered; };
	const USignalrySubsystem* const events = UGameInstance::GetSubsystem<USignalrySubsystem>(OnServer->GetGameInstance());
	EXPECT_EQ(events->GetRecords().FilterByPredicate(isRecord).Num(), Bench.Server->GetGameState()->PlayerArray.Num());
	ASSERT_TRUE(cart->DriverEnter(OnServer));
	const float health = GetHealth(OnServer);
	Play(1.1f);
	EXPECT_FLOAT_EQ(GetHealth(OnServer), health - 3 * 5);
}

TEST_F(Damage, IsAppliedToTruckDriversAtMostOnce)
{
	AQPVehicle* const truck = Bench.Server->SpawnActor<AQPVehicle>(
		LoadSample<AQPVehicle>(TEXT("Vehicles/Build_Truck")), FVector(500, 0, 100), FRotator::ZeroRotator);
	Play(1);
	ASSERT_TRUE(truck->DriverEnter(OnServer));
	Play(0.5f);
	// Both clients are told of each hit.
	int32 heard = 0;
	Bench.CountCalls(Bench.Server, TEXT("Multicast_TakeDamage"), heard);
	const struct
	{
		const TCHAR* Type;
		int32 NumWounds;
	} cases[] = {{TEXT("Damage_Blow"), 0}, {TEXT("Damage_Blast"), 1}, {TEXT("Damage_Gas"), 1}};
	for (const auto& [name, numWounds] : cases)
	{
		heard = 0;
		const UQPDamageType* const type = GetDefault<UQPDamageType>(LoadSample<UQPDamageType>(TEXT("Players"), name));
		// A blast finds all its victims itself, so one call is enough.
		for (AActor* const victim : type->IsA<UQPRadialDamageType>() ? TArray<AActor*>{truck} : TArray<AActor*>{truck, OnServer})
		{
			const FHitResult hit(victim, nullptr, truck->GetActorLocation() + FVector(0, 200, 100), FVector::UpVector);
			type->ProcessDamage(hit, OnServer->GetQPPlayerController(), nullptr, type->mDamageAmount, {});
		}
		Play(0.1f);
		EXPECT_EQ(heard, 2 * numWounds) << FString(name);
	}
}

TEST_F(Damage, OfGasWearsOutFiltersInsteadOfTheWearer)
{
	Give(TEXT("Equipment/Desc_AirFilter"), 1);
	AQPGasMask* const mask = Wear<AQPGasMask>(TEXT("Equipment/Desc_GasMask"));
	Wear(TEXT("Equipment/Desc_StunRod")); // a tool in the hands makes no difference
	SetBadLine();
	Play(0.5f);
	const FGasCloud cloud;
	cloud.Spawn(*Bench.Server.GetWorld());
	// A filter lasts for thirty hits.
	Play(14);
	EXPECT_EQ(GetHealth(OnServer), 100);
	EXPECT_NEAR(Bench.FindCopy(*Ann, mask)->GetFilterCountdown(), mask->GetFilterCountdown(), 24)
		<< "one wound may be on its way";
	Play(3);
	EXPECT_LT(GetHealth(OnServer), 100);
	EXPECT_EQ(Count(Own, TEXT("Equipment/Desc_AirFilter")), 0);
}

TEST_F(Damage, OfRadiationWearsOutFiltersInsteadOfTheWearer)
{
	Give(TEXT("Equipment/Desc_AirFilter"), 1);
	Wear(TEXT("Equipment/Desc_ProtectiveSuit"));
	Play(0.5f);
	Give(TEXT("Items/Desc_GlowOre"), 100);
	ASSERT_TRUE(PlayUntil([&] { return Count(Own, TEXT("Equipment/Desc_AirFilter")) == 0; }));
	Play(5);
	EXPECT_EQ(GetHealth(OnServer), 100);
	EXPECT_TRUE(PlayUntil([&] { return GetHealth(OnServer) < 100; }, 60)) << "the only filter is used up";
}

TEST_F(Damage, IsHealedByFoodOnePieceAtATime)
{
	OnServer->TakeDamage(15, FDamageEvent(), nullptr, nullptr);
	Wear(TEXT("Items/Desc_RedBerry"));
	const UQPInventoryComponentEquipment* const hands[] = {
		Own->GetEquipmentSlot(EEquipmentSlot::ES_ARMS), OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)};
	OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RedBerry"))));
	SetBadLine();
	Play(0.5f);
	for (const int32 left : {1, 0})
	{
		const float before = GetHealth(OnServer);
		Press(EDefaultEquipmentAction::PrimaryFire);
		Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
		Play(0.6f);
		EXPECT_TRUE(PlayUntil([&] { return GetHealth(OnServer) > before; }));
		EXPECT_NEAR(GetHealth(OnServer), FMath::Min(before + 10, 100.f), 1);
		for (const UQPInventoryComponentEquipment* const copy : hands)
		{
			EXPECT_TRUE(PlayUntil([&] { return copy->GetNumItems(nullptr) == left; }));
		}
	}
}

TEST(Health, IsNeverZeroAfterRevival)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Doll.json"), R"({ "BP_Doll": {
		"parent": "Actor", "components": { "Health": { "class": "QPHealthComponent", "mRespawnHealthFactor": 0 } } } })");
	const FTestWorld world;
	AActor* const doll = world->SpawnActor(LoadClass<AActor>(nullptr, TEXT("/Test/BP_Doll.BP_Doll_C")));
	UQPHealthComponent* const health = doll->FindComponentByClass<UQPHealthComponent>();
	health->Kill();
	health->ResetHealthFromDeath();
	EXPECT_FALSE(health->IsDead());
	doll->TakeDamage(5, FDamageEvent(), nullptr, nullptr);
	EXPECT_TRUE(health->IsDead());
}

TEST(DamageOverTime, ContinuesAfterLoadingASave)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const FGasCloud cloud;
	/** Leaves Ann in the gas for two seconds. Returns her health before and afterwards. */
	const auto play = [&cloud](const TCHAR* options) -> TPair<float, float>
	{
		FNetBench bench({.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()});
		cloud.Spawn(*bench.Server.GetWorld());
		const FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
		const auto getBody = [&] { return bench.GetConnection(ann)->PlayerController->GetPawn<AQPCharacterPlayer>(); };
		const auto isThere = [&]
		{ return getBody() && !getBody()->GetQPPlayerController()->IsProtectedFromDamage() && getBody()->GetIsInGasCloud(); };
		EXPECT_TRUE(bench.StepUntil(isThere, 30));
		const float before = getBody()->GetHealthComponent()->GetCurrentHealth();
		bench.Step(64);
		const float after = getBody()->GetHealthComponent()->GetCurrentHealth();
		bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("InGas"));
		WaitForBackgroundTasks();
		return {before, after};
	};
	const TPair<float, float> first = play(TEXT(""));
	const TPair<float, float> second = play(TEXT("?loadgame=InGas"));
	EXPECT_NEAR(first.Key - first.Value, 4 * 8, 8);
	EXPECT_NEAR(second.Key, first.Value, 8);
	EXPECT_NEAR(second.Key - second.Value, 4 * 8, 8);
}

TEST_F(Damage, ExplosionsThrowPlayersWithoutViewJumps)
{
	SetBadLine();
	const UQPDamageType* const blast = GetDefault<UQPDamageType>(LoadSample<UQPDamageType>(TEXT("Players/Damage_Blast")));
	Play(1, FVector::ForwardVector);
	// On the ground, 2 m behind Ann
	const FVector place = OnServer->GetActorLocation() * FVector(1, 1, 0) - FVector(200, 0, 0);
	const FHitResult hit(nullptr, nullptr, place, FVector::UpVector);
	blast->ProcessDamage(hit, OnServer->GetController(), nullptr, blast->mDamageAmount, {});
	const auto isThrown = [this] { return OnServer->GetVelocity().X > 700 && Own->GetActorLocation().Z > 120; };
	for (float time = 0; time < 2 && !isThrown(); time += Frame)
	{
		Play(Frame, FVector::ForwardVector);
	}
	EXPECT_TRUE(isThrown());
	Play(2);
	EXPECT_LT(Gap(), 1);
	EXPECT_LT(LongestJump, 5);
	EXPECT_LT(GetHealth(OnServer), 100);
	EXPECT_TRUE(PlayUntil([&] { return GetHealth(Own) == GetHealth(OnServer); }));

	const UQPDamageType* const blow = GetDefault<UQPDamageType>(LoadSample<UQPDamageType>(TEXT("Players/Damage_Blow")));
	const FHitResult side(OnServer, nullptr, OnServer->GetActorLocation(), FVector(0, -1, 0));
	blow->ProcessDamage(side, nullptr, nullptr, blow->mDamageAmount, {});
	EXPECT_TRUE(PlayUntil([&] { return OnServer->GetVelocity().Y > 50; }, 1)) << "a blow only pushes";
}
