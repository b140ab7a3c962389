#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/PostProcessComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Engine/DamageEvents.h"
#include "EngineUtils.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerState.h"
#include "PlayersGame.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
	template <typename T = UDamageType>
	TSubclassOf<T> LoadDamage(const TCHAR* path)
	{
		return LoadClass<T>(nullptr, path);
	}

	class Health : public testing::Test
	{
	protected:
		Health() { World.Step(1.f / 64, 8); }

		float GetHealth() const { return Ann->GetHealthComponent()->GetCurrentHealth(); }
		void Hurt(float amount) const { Ann->TakeDamage(amount, FDamageEvent(), nullptr, nullptr); }

		FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()}};
		FTestPlayer Player{World};
		AQPCharacterPlayer* const Ann = CastChecked<AQPCharacterPlayer>(Player->GetPawn());
	};
}

TEST_F(Health, DamageDependsOnTypeAndBodyPart)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Beasts.json"), R"({
		"Bite": { "parent": "QPDamageType" },
		"Sting": { "parent": "QPDamageType" },
		"Smoke": { "parent": "QPDamageType" },
		"Beast": {
			"parent": "QPCharacterBase",
			"components": { "CharacterMesh0": { "SkeletalMesh": "Mesh_PlayerBody" } },
			"mIgnoredDamageTypes": ["Smoke"],
			"mNormalDamageMultiplier": 0.5,
			"mBoneDamageModifiers": [
				{ "BoneName": "Head", "DamageModifier": 2, "DamageTypesBlackList": ["Sting"] },
				{ "BoneName": "Head", "DamageModifierType": "DMT_Additive", "DamageModifier": 5, "DamageTypesWhiteList": ["Bite"] },
				{ "BoneName": "ik_foot_l", "DamageModifier": 0.1 },
				{ "BoneName": "Pelvis", "DamageModifier": 1, "IncludeChildBones": true, "DamageTypesWhiteList": ["Sting"] }
			]
		}
	})");
	UClass* const beastClass = LoadClass<AQPCharacterBase>(nullptr, TEXT("/Test/Beast.Beast_C"));
	ASSERT_TRUE(beastClass);
	struct FCase
	{
		const TCHAR* Type;
		const TCHAR* Bone;
		float Lost;
		/** Feedback that the attacker gets. */
		const TCHAR* Feedback;
	};
	const FCase cases[] = {
		{TEXT("Bite"), TEXT("Head"), 25, TEXT("weak")},
		{TEXT("Bite"), TEXT("Pelvis"), 5, TEXT("normal")},
		{TEXT("Bite"), TEXT("ik_foot_l"), 1, TEXT("armor")},
		{TEXT("Sting"), TEXT("Head"), 10, TEXT("normal")},
		{TEXT("Sting"), TEXT("root"), 5, TEXT("normal")},
		{TEXT("Smoke"), TEXT("Head"), 0, TEXT("")},
	};
	FString feedback;
	const auto show = [&feedback](const TCHAR* text)
	{ return [&feedback, text](AQPHUD*, AQPCharacterBase*, AActor*) { feedback += text; }; };
	Player->ClientSetHUD(FContentClassBuilder(TEXT("/Game/Test/BP_Hud"), AQPHUD::StaticClass())
							 .Override(TEXT("NotifyHitFeedbackNormal"), show(TEXT("normal")))
							 .Override(TEXT("NotifyHitFeedbackWeakSpot"), show(TEXT("weak")))
							 .Override(TEXT("NotifyNotifyHitFeedbackArmor"), show(TEXT("armor")))
							 .Load());
	for (const FCase& item : cases)
	{
		AQPCharacterBase* const beast = World->SpawnActor<AQPCharacterBase>(beastClass);
		FHitResult hit(beast, beast->GetMesh(), FVector::ZeroVector, FVector::ZeroVector);
		hit.BoneName = item.Bone;
		const FString path = FString::Printf(TEXT("/Test/%s.%s_C"), item.Type, item.Type);
		beast->TakeDamage(10, FPointDamageEvent(10, hit, FVector::ZeroVector, LoadDamage(*path)), Player.Get(), nullptr);
		EXPECT_EQ(feedback, FString(item.Feedback)) << FString(item.Type) << " at " << FString(item.Bone);
		feedback.Reset();
		EXPECT_FLOAT_EQ(100 - beast->GetHealthComponent()->GetCurrentHealth(), item.Lost)
			<< FString(item.Type) << " at " << FString(item.Bone);
		beast->Destroy();
	}
}

TEST_F(Health, FallDamageDependsOnHeightAndSurface)
{
	constexpr double cushionPlace = 1000;
	AActor* const cushion = World->SpawnActor<AActor>();
	UBoxComponent* const box = NewObject<UBoxComponent>(cushion);
	box->InitBoxExtent(FVector(200, 200, 1));
	box->SetCollisionProfileName(TEXT("BlockAll"));
	box->ComponentTags.Add(UQPBlueprintFunctionLibrary::GetComponentFlagSoftLanding());
	cushion->SetRootComponent(box);
	box->RegisterComponent();
	cushion->SetActorLocation(FVector(cushionPlace, 0, 0));

	struct FCase
	{
		double Place, Height;
		float MinLost, MaxLost;
	};
	// The speed grows by 980 cm/s every second.
	for (const FCase& item :
		{FCase{0, 200, 0, 0}, FCase{0, 1000, 45, 55}, FCase{cushionPlace, 4000, 0, 0}, FCase{0, 4000, 100, 100}})
	{
		Ann->GetHealthComponent()->ResetHealth();
		Ann->SetActorLocation(FVector(item.Place, 0, item.Height + 90));
		Ann->GetCharacterMovement()->SetMovementMode(MOVE_Falling);
		ASSERT_TRUE(World.StepUntil([&] { return !Ann->GetCharacterMovement()->IsFalling(); })) << item.Height;
		EXPECT_GE(100 - GetHealth(), item.MinLost) << item.Height;
		EXPECT_LE(100 - GetHealth(), item.MaxLost) << item.Height;
	}
	EXPECT_FALSE(Ann->IsAliveAndWell());
}

TEST_F(Health, WornEquipmentReducesDamage)
{
	const TSubclassOf<AQPEquipment> armorClass =
		FContentClassBuilder(TEXT("/Game/Test/BP_Armor"), AQPEquipment::StaticClass())
			.Override(TEXT("AdjustDamage"),
				[](AQPEquipment*, float damage, const UDamageType*, AController*, AActor*) { return damage / 2; })
			.Load();
	AQPEquipment* const armor = Ann->SpawnEquipment(armorClass, Ann);
	Hurt(10);
	EXPECT_FLOAT_EQ(GetHealth(), 90);
	Ann->EquipEquipment(armor);
	Hurt(10);
	EXPECT_FLOAT_EQ(GetHealth(), 85);
	Ann->UnequipEquipment(armor);
	Hurt(10);
	EXPECT_FLOAT_EQ(GetHealth(), 75);

	// A rule protects her from everything, until it is switched off.
	for (const bool isInvulnerable : {true, false})
	{
		Ann->GetControllingPlayerState()->SetGodMode(isInvulnerable);
		Hurt(10);
		EXPECT_FLOAT_EQ(GetHealth(), isInvulnerable ? 75 : 65);
	}
}

TEST_F(Health, DeadCreaturesDisappearSoonerOutOfView)
{
	UClass* const beastClass = FContentClassBuilder(TEXT("/Game/Test/BP_Beast"), AQPCharacterBase::StaticClass()).Load();
	const auto leaveBody = [&](double ahead)
	{
		AQPCharacterBase* const beast = World->SpawnActor<AQPCharacterBase>(
			beastClass, Ann->GetActorLocation() + ahead * Ann->GetActorForwardVector(), FRotator::ZeroRotator);
		beast->GetHealthComponent()->Kill();
		return TWeakObjectPtr<AQPCharacterBase>(beast);
	};
	const TWeakObjectPtr<AQPCharacterBase> seen = leaveBody(500);
	const TWeakObjectPtr<AQPCharacterBase> unseen = leaveBody(-500);
	World.Step(0.1f, 40);
	EXPECT_TRUE(unseen.IsValid());
	World.Step(0.1f, 20);
	EXPECT_FALSE(unseen.IsValid());
	World.Step(0.1f, 500);
	EXPECT_TRUE(seen.IsValid());
	World.Step(0.1f, 100);
	EXPECT_FALSE(seen.IsValid()) << "not for ever";
}

TEST_F(Health, RegeneratesAfterAWhile)
{
	Hurt(90);
	const UPostProcessComponent* const pain = Ann->FindComponentByClass<UPostProcessComponent>();
	EXPECT_EQ(pain->BlendWeight, 1) << "she sees that something has hurt her";
	World.Step(0.1f, 28);
	EXPECT_LT(pain->BlendWeight, 0.1f);
	EXPECT_FLOAT_EQ(GetHealth(), 10);
	World.Step(0.1f, 12);
	EXPECT_NEAR(GetHealth(), 15, 1);
	Hurt(5);
	const float before = GetHealth();
	World.Step(0.1f, 28);
	EXPECT_FLOAT_EQ(GetHealth(), before);
	World.Step(0.1f, 100);
	EXPECT_NEAR(GetHealth(), 34, 1);
}

TEST_F(Health, EachHitCountsOnlyOnce)
{
	// The engine tells its listeners twice about shots and explosions.
	FHitResult hit(Ann, Ann->GetMesh3P(), FVector::ZeroVector, FVector::ZeroVector);
	Ann->TakeDamage(10, FPointDamageEvent(10, hit, FVector(1, 0, 0), nullptr), nullptr, nullptr);
	EXPECT_FLOAT_EQ(GetHealth(), 90);
	Hurt(10);
	EXPECT_FLOAT_EQ(GetHealth(), 80);
	Hurt(std::numeric_limits<float>::quiet_NaN());
	Hurt(-10);
	EXPECT_FLOAT_EQ(GetHealth(), 80);

	Hurt(1000);
	EXPECT_EQ(GetHealth(), 0);
	EXPECT_FALSE(Ann->IsAliveAndWell());
	Ann->RevivePlayerWithFullHealth();
	EXPECT_EQ(GetHealth(), 100) << Ann->GetActorLocation().ToString();
	EXPECT_TRUE(Ann->IsAliveAndWell());
}

TEST_F(Health, RadiationAndDrowningHurtPlayers)
{
	// Half exposure causes 2.75 wounds per second, with a damage of 5 each.
	const TSubclassOf<UDamageType> radiation = LoadDamage(TEXT("/Game/Players/Damage_Radiation.Damage_Radiation_C"));
	for (int32 frame = 0; frame < 20; ++frame)
	{
		IQPRadiationInterface::Execute_ReceiveRadiation(Ann, 0.5f, 0.1f, FVector(0, 1, 0), radiation);
		World.Step(0.1f);
	}
	EXPECT_FLOAT_EQ(GetHealth(), 75);
	EXPECT_TRUE(Ann->IsInRadioActiveZone());
	World.Step(0.1f, 6);
	EXPECT_FALSE(Ann->IsInRadioActiveZone());

	Ann->TickDrownDamage(0.5f);
	EXPECT_FLOAT_EQ(GetHealth(), 69);
	Ann->TickDrownDamage(0.6f);
	Ann->TickDrownDamage(0.6f);
	EXPECT_FLOAT_EQ(GetHealth(), 69);
	Ann->TickDrownDamage(0.1f);
	EXPECT_FLOAT_EQ(GetHealth(), 63);

	IQPRadiationInterface::Execute_ReceiveRadiation(Ann, 0.f, 0.5f, FVector(0, 1, 0), radiation);
	World.Step(0.5f);
	EXPECT_TRUE(Ann->IsInRadioActiveZone()) << "the next report comes in the next frame";
}

TEST_F(Health, LetsRagdolledPlayersGetUpAgain)
{
	Ann->SetActorLocation(FVector(0, 0, 10000));
	Ann->RagdollCharacter(true);
	ASSERT_TRUE(Ann->IsRagdolled());
	World.Step(1.f / 32, 128);
	EXPECT_TRUE(Ann->IsRagdolled()) << "nobody gets up in the air";
	// Another player stands where Ann lies.
	World.Step(1.f / 32, 64);
	const FVector place = Ann->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 0, 98);
	const AActor* const other = World->SpawnActor<ACharacter>(place, FRotator::ZeroRotator);
	EXPECT_TRUE(World.StepUntil([&] { return !Ann->IsRagdolled(); }, 20));
	EXPECT_GT(FVector::Dist2D(Ann->GetActorLocation(), other->GetActorLocation()), 130) << "beside, not squeezed out";
	World.Step(1.f / 32, 32);
	EXPECT_TRUE(Ann->GetCharacterMovement()->IsMovingOnGround());
	EXPECT_NEAR(Ann->GetActorLocation().Z, Ann->GetCapsuleComponent()->GetScaledCapsuleHalfHeight(), 5);
	EXPECT_EQ(Ann->GetMesh3P()->GetAttachParent(), Ann->GetCapsuleComponent());

	*FindFProperty<FProperty>(Ann->GetClass(), TEXT("mTimeToGetUpFromRagdoll"))->ContainerPtrToValuePtr<float>(Ann) = 0;
	Ann->RagdollCharacter(true);
	EXPECT_TRUE(World.StepUntil([&] { return !Ann->IsRagdolled(); }, 20));
}

TEST_F(Health, DeathDropsItemsByKeepInventoryMode)
{
	const TSubclassOf<UQPItemDescriptor> stone = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"));
	const TSubclassOf<UQPItemDescriptor> glowOre = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_GlowOre"));
	const TSubclassOf<UQPItemDescriptor> boots = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_SpringBoots"));
	struct FCase
	{
		EPlayerKeepInventoryMode Mode;
		int32 Dropped;
		bool KeepsStones;
		/** True if Ann wears a suit against radiation, and has a filter for it. */
		bool IsProtected = false;
	};
	const FCase cases[] = {
		{EPlayerKeepInventoryMode::Keep_Nothing, 17, false},
		{EPlayerKeepInventoryMode::Keep_Equipment, 16, false},
		// Without a suit, radioactive items stay behind.
		{EPlayerKeepInventoryMode::Keep_Everything, 3, true},
		{EPlayerKeepInventoryMode::Keep_Everything, 0, true, true},
	};
	Ann->GetInventory()->Empty();
	// Another player stands over Ann.
	World->SpawnActor<AQPCharacterPlayer>(Ann->GetClass())->SetActorLocation(Ann->GetActorLocation());
	for (const FCase& item : cases)
	{
		Ann->GetInventory()->Resize(4);
		Ann->GetInventory()->AddStackToIndex(1, FInventoryStack(2, glowOre));
		Ann->GetInventory()->AddStackToIndex(3, FInventoryStack(10, stone));
		Ann->GetUploadInventory()->AddStackToIndex(0, FInventoryStack(1, glowOre));
		Ann->GetUploadInventory()->AddStackToIndex(1, FInventoryStack(3, stone));
		Ann->GetEquipmentSlot(EEquipmentSlot::ES_LEGS)->AddStack(FInventoryStack(1, boots));
		if (item.IsProtected)
		{
			const auto load = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Equipment"), name); };
			Ann->GetEquipmentSlot(EEquipmentSlot::ES_BODY)->AddStack(FInventoryStack(1, load(TEXT("Desc_ProtectiveSuit"))));
			Ann->GetInventory()->AddStackToIndex(0, FInventoryStack(1, load(TEXT("Desc_AirFilter"))));
		}
		const FInventoryToRespawnWith kept = Ann->SpawnDeathCrate(item.Mode, Ann->GetInventory());
		EXPECT_TRUE(Ann->GetInventory()->IsEmpty() && Ann->GetUploadInventory()->IsEmpty());
		const auto keeps = [](const TArray<FInventoryStack>& stacks, int32 slot, int32 count)
		{ return stacks.IsValidIndex(slot) && stacks[slot].NumItems == count; };
		EXPECT_EQ(keeps(kept.mInventoryStacks, 3, 10), item.KeepsStones);
		EXPECT_EQ(keeps(kept.mCentralStoragePendingInventoryStacks, 1, 3), item.KeepsStones);
		int32 dropped = 0;
		for (AQPCrate* const crate : TActorRange<AQPCrate>(World))
		{
			dropped += crate->GetInventory()->GetNumItems(nullptr);
			EXPECT_EQ(crate->GetCrateType(), EQPCrateType::CT_DeathCrate);
			EXPECT_LT(crate->GetActorLocation().Z, 10);
			crate->Destroy();
		}
		EXPECT_EQ(dropped, item.Dropped);
	}
}

TEST_F(Health, PlayerClearanceMatchesTheBody)
{
	TArray<FQPClearanceData> rooms;
	IQPClearanceInterface::Execute_GetClearanceData(Ann, rooms);
	ASSERT_EQ(rooms.Num(), 1);
	EXPECT_EQ(rooms[0].ClearanceBox.TransformBy(rooms[0].RelativeTransform), FBox(FVector(-35, -35, -96), FVector(35, 35, 84)));
}

TEST(Drowning, HurtsOnlyPlayersUnderWater)
{
	FTestWorld world{{.Map = TEXT("Hills"), .GameMode = APlayersGameMode::StaticClass()}};
	FTestPlayer player{world};
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(player->GetPawn());
	world.Step(1.f / 64, 8);
	const FVector dryPlace = ann->GetActorLocation();
	const auto holdDown = [&](int32 seconds)
	{
		while (seconds-- > 0)
		{
			ann->TeleportTo(FVector(20000, 10000, -800), FRotator::ZeroRotator);
			world.Step(1.f / 64, 64);
		}
	};
	holdDown(5);
	EXPECT_TRUE(ann->GetCharacterMovement()->IsSwimming());
	ann->TeleportTo(dryPlace, FRotator::ZeroRotator);
	world.Step(1.f / 64, 8);
	holdDown(9);
	EXPECT_EQ(ann->GetHealthPercentage(), 1.f) << "whoever dives holds their breath";
	holdDown(4);
	EXPECT_LT(ann->GetHealthPercentage(), 0.9f);
	EXPECT_GT(ann->GetHealthPercentage(), 0.7f) << "there is time to come up again";

	// The crate lies in a dry place, so that Ann can fetch her things without drowning again.
	ann->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Stone"))));
	ann->SpawnDeathCrate(EPlayerKeepInventoryMode::Keep_Nothing, ann->GetInventory());
	const TActorIterator<AQPCrate> crate(world);
	ASSERT_TRUE(crate);
	EXPECT_LT(FVector::Dist(crate->GetActorLocation(), dryPlace), 500);
}
