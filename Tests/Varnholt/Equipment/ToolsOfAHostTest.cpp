#include "EngineUtils.h"
#include "Equipment/QPChainsaw.h"
#include "Equipment/Weapons/QPStickyExplosive.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "EquippedPlayers.h"
#include "Grove.h"

namespace
{
	/** The host plays alone. One process runs the code for the server and the code for the player's own client. */
	class ToolsOfAHost : public FJoinedPlayersTest
	{
	protected:
		ToolsOfAHost() : FJoinedPlayersTest(TEXT("FlatGround"), EHost::Playing)
		{
			EXPECT_TRUE(Bench.StepUntil([&] { return Host() && Host()->GetCharacterMovement()->IsWalking(); }));
		}

		AQPCharacterPlayer* Host() const { return GetBody(Bench.Server); }
		void Look(const FRotator& view) { Bench.Server.GetController()->SetControlRotation(view); }
		/** Replaces what the host has in the hands or wears. */
		void Wear(const TCHAR* item)
		{
			const TSubclassOf<UQPItemDescriptor> type = LoadSample<UQPItemDescriptor>(item);
			const EEquipmentSlot place = AQPEquipment::GetEquipmentSlot(UQPEquipmentDescriptor::GetEquipmentClass(type.Get()));
			Host()->GetEquipmentSlot(place)->Empty();
			Host()->GetEquipmentSlot(place)->AddStack(FInventoryStack(1, type));
		}
		void Give(const TCHAR* item)
		{
			Host()->GetInventory()->AddStack(FInventoryStack(5, LoadSample<UQPItemDescriptor>(item)));
		}
		/** Holds the key until the condition holds. */
		bool Hold(const FKey& key, TFunctionRef<bool()> condition)
		{
			Bench.Server.GetScreen().Press(key);
			const bool isDone = Bench.StepUntil(condition);
			Bench.Server.GetScreen().Release(key);
			return isDone;
		}
	};
}

TEST_F(ToolsOfAHost, RespondToTheHostsMouseButtons)
{
	const FVector feet = Host()->GetActorLocation() * FVector(1, 1, 0);
	for (const TCHAR* const supply :
		{TEXT("Equipment/Ammo_Round"), TEXT("Equipment/Ammo_StickyBomb"), TEXT("Items/Desc_IronScrew")})
	{
		Give(supply);
	}
	const UQPInventoryComponent* const hands = Host()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	int32 mostRounds = 0;
	const auto hasFired = [&]
	{
		const int32 rounds = Cast<AQPWeapon>(Host()->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS))->GetCurrentAmmo();
		mostRounds = FMath::Max(mostRounds, rounds);
		return rounds < mostRounds;
	};
	bool hasThrown = false;
	const auto hasExploded = [&]
	{
		const bool isThere(TActorIterator<AQPStickyExplosive>(Bench.Server));
		hasThrown |= isThere;
		return hasThrown && !isThere;
	};
	const auto isPulled = [&] { return !Host()->GetQPMovementComponent()->GetHookLocation().IsZero(); };
	const auto isUsedUp = [&] { return hands->IsEmpty(); };
	const struct
	{
		const TCHAR* Item;
		TFunctionRef<bool()> HasWorked;
	} cases[] = {
		{TEXT("Equipment/Desc_Rifle"), hasFired},
		{TEXT("Equipment/Desc_BombThrower"), hasExploded},
		{TEXT("Equipment/Desc_Grapple"), isPulled},
		{TEXT("Items/Desc_RedBerry"), isUsedUp},
		{TEXT("Items/Desc_ClayFigure"), isUsedUp},
		{TEXT("Equipment/Desc_MusicBox"), isUsedUp},
		{TEXT("Equipment/Desc_CartCase"), isUsedUp},
	};
	GetState(Bench.Server)->SetGodMode(true); // because the bomb explodes near the host
	double aside = 0;
	for (const auto& item : cases)
	{
		// Away from what the last tool has left behind
		aside += 500;
		Host()->SetActorLocation(feet + FVector(0, aside, 98));
		Look(FRotator(-40, 0, 0));
		Wear(item.Item);
		Bench.Step(16);
		EXPECT_FALSE(item.HasWorked()) << FString(item.Item) << " without a key";
		// The first press loads an empty weapon. The right mouse button makes thrown bombs explode.
		for (int32 press = 0; press < 8 && !item.HasWorked(); ++press)
		{
			const FKey key = press % 2 == 0 ? EKeys::LeftMouseButton : EKeys::RightMouseButton;
			Bench.Server.GetScreen().Press(key);
			Bench.StepUntil(item.HasWorked, 0.2f);
			Bench.Server.GetScreen().Release(key);
			Bench.StepUntil(item.HasWorked, 2);
		}
		EXPECT_TRUE(item.HasWorked()) << FString(item.Item);
	}
}

TEST_F(ToolsOfAHost, LetTheHostMineStrikeAndFellTrees)
{
	const FVector feet = Host()->GetActorLocation() * FVector(1, 1, 0);
	const auto countOre = [&]
	{ return Host()->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))); };
	const AActor* const node =
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World/Node_Iron")), feet, FRotator::ZeroRotator);
	Look(FRotator(-80, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Host()->GetBestUsableActor() == node; }));
	EXPECT_TRUE(Hold(EKeys::E, [&] { return countOre() > 0; }));
	Wear(TEXT("Equipment/Desc_DrillCase"));
	Bench.Step(32);
	EXPECT_TRUE(Hold(EKeys::LeftMouseButton, [&] { return Host()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->IsEmpty(); }));

	Host()->SetActorLocation(feet + FVector(0, 2000, 98));
	const AQPCharacterPlayer* const other =
		Bench.Server->SpawnActor<AQPCharacterPlayer>(Host()->GetClass(), feet + FVector(150, 2000, 98), FRotator::ZeroRotator);
	Look(FRotator(-20, 0, 0));
	Wear(TEXT("Equipment/Desc_StunRod"));
	Bench.Step(32);
	EXPECT_TRUE(Hold(EKeys::LeftMouseButton, [&] { return other->GetHealthPercentage() < 1; }));

	FGrove::Plant(Bench.Server, feet + FVector(5000, 0, 0));
	const auto findTrees = [&] { return FGrove::Find(Bench.Server, TEXT("Foliage_Tree")); };
	ASSERT_TRUE(Bench.StepUntil([&] { return findTrees().Num() == FGrove::InRow; }));
	const FVector tree = findTrees()[0];
	Host()->SetActorLocation(tree + FVector(0, 250, 100));
	Give(TEXT("Items/Desc_Briquette"));
	Wear(TEXT("Equipment/Desc_Chainsaw"));
	Bench.Step(32);
	Look((tree + FVector(0, 0, 150) - Host()->GetPawnViewLocation()).Rotation());
	const auto* const saw = Cast<AQPChainsaw>(Host()->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	ASSERT_TRUE(Bench.StepUntil([&] { return saw->GetChainsawState() == EQPChainsawState::Idle; }));
	EXPECT_TRUE(Hold(EKeys::LeftMouseButton, [&] { return findTrees().Num() < FGrove::InRow; }));
}

TEST_F(ToolsOfAHost, LetTheHostHoverGlideAndParachute)
{
	const UQPCharacterMovementComponent& movement = *Host()->GetQPMovementComponent();
	const TArray<AQPBuildableWire*> wires = BuildWires(*Bench.Server.GetWorld(), {{-500, 0, 0}, {5500, 0, 0}}, {{0, 1}});
	AActor* const wheel =
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Power/Build_WindWheel")), FTransform(FVector(0, 8000, 0)));
	wires[0]->GetConnection(0)->AddHiddenConnection(wheel->FindComponentByClass<UQPCircuitConnectionComponent>());

	Wear(TEXT("Equipment/Desc_FloatPack"));
	Bench.Step(32);
	EXPECT_TRUE(Hold(EKeys::SpaceBar, [&] { return movement.IsHovering(); }));
	Wear(TEXT("Equipment/Desc_Parachute"));
	Host()->SetActorLocation(FVector(0, 0, 8000));
	EXPECT_TRUE(Hold(EKeys::SpaceBar, [&] { return movement.IsParachuting(); }));
	Wear(TEXT("Equipment/Desc_WireGlider"));
	Host()->SetActorLocation(FVector(0, 0, 98));
	Look(FRotator(45, 0, 0));
	Bench.Step(32);
	EXPECT_TRUE(Hold(EKeys::LeftMouseButton, [&] { return movement.IsOnZipline(); }));

	Host()->SetActorLocation(FVector(0, 3000, 98));
	Look(FRotator::ZeroRotator);
	Host()->GetQPMovementComponent()->SetWantsToSprintAndHoldSprint(true, true, false);
	Wear(TEXT("Equipment/Desc_SpringBoots"));
	Bench.Server.GetScreen().Press(EKeys::W);
	EXPECT_TRUE(Bench.StepUntil([&] { return movement.Velocity.X > 1300; }, 2));
	Host()->GetEquipmentSlot(EEquipmentSlot::ES_LEGS)->Empty();
	EXPECT_TRUE(Bench.StepUntil([&] { return movement.Velocity.X < 1000; }, 2));
	Bench.Server.GetScreen().Release(EKeys::W);
	Host()->LaunchCharacter(FVector(0, 0, 1000), false, true);
	EXPECT_TRUE(Bench.StepUntil([&] { return movement.Velocity.Z > 800; }, 1));
}
