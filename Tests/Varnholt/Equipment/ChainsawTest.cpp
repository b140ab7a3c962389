#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Equipment/QPChainsaw.h"
#include "EquippedPlayers.h"
#include "Grove.h"
#include "Interface/QPOutlineComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "TestStump.h"
#include "UObject/Property.h"

namespace
{
	/** Ann stands in front of a row of trees and has a chainsaw. */
	class Chainsaw : public FEquippedPlayersTest
	{
	protected:
		void SetUp() override
		{
			FEquippedPlayersTest::SetUp();
			for (UWorld* const world : {Bench.Server.GetWorld(), Ann->GetWorld(), Ben->GetWorld()})
			{
				FGrove::Plant(world, FVector(10000, 10000, 0));
			}
			Give(TEXT("Items/Desc_Briquette"), 1);
			Saw = Wear<AQPChainsaw>(TEXT("Equipment/Desc_Chainsaw"));
			ASSERT_TRUE(Saw);
			// The trees stand 300 cm apart, and their meshes reach slightly closer.
			FindFProperty<FProperty>(Saw->GetClass(), TEXT("mCollateralPickupRadius"))->ContainerPtrToValuePtr<float>(Saw)[0] =
				310.f;
			OwnSaw = Bench.FindCopy(*Ann, Saw);
			ASSERT_TRUE(PlayUntil([&] { return Saw->GetChainsawState() == EQPChainsawState::Idle; }));
			LookAt(GetTrees(*Ann)[1]);
		}
		static TArray<FVector> GetTrees(const UWorld* world) { return FGrove::Find(world, TEXT("Foliage_Tree")); }
		void LookAt(const FVector& tree)
		{
			OnServer->SetActorLocation(tree + FVector(0, 250, 100), false, nullptr, ETeleportType::TeleportPhysics);
			EXPECT_TRUE(PlayUntil(
				[&]
				{
					Own->GetController()->SetControlRotation((tree + FVector(0, 0, 150) - Own->GetPawnViewLocation()).Rotation());
					return Own->GetFoliagePickup()->GetPickupComponent() &&
						   Own->GetFoliagePickup()->GetActorLocation().Equals(tree, 0.1) && Own->GetCachedUseState().UseComponent;
				}));
		}
		int32 CountWood() const { return Count(OnServer, TEXT("Items/Desc_DryWood")); }

		AQPChainsaw* Saw = nullptr;
		const AQPChainsaw* OwnSaw = nullptr;
	};
}

TEST_F(Chainsaw, FellsWhatItsPlayerLooksAtForLongEnough)
{
	const TArray<FVector> trees = GetTrees(Bench.Server);
	// No packets are lost at first. Otherwise, the claim or the release of the key could arrive so late that the server accepts a cut.
	Bench.Network.SetConditions({.Delay = 0.15f});
	bool isSeenSawing = false;
	const auto see = [&]
	{
		isSeenSawing |= Saw->IsSawing() && Bench.FindCopy(*Ben, Saw)->IsSawing();
		return false;
	};
	const auto isOutlined = [&]
	{ return std::as_const(*Own->GetOutline()).GetOutlineStateForActor(Own->GetFoliagePickup()) != nullptr; };
	EXPECT_TRUE(PlayUntil(isOutlined)) << "the tree that would be cut";
	Press(EDefaultEquipmentAction::PrimaryFire);
	Play(0.2f);
	// An altered client may claim that the tree is already cut.
	int32 instance = INDEX_NONE;
	UHierarchicalInstancedStaticMeshComponent* const plants = FGrove::FindAt(Ann->GetWorld(), trees[1], instance);
	FFoliageInstanceStableId claim = AQPFoliageRemovalSubsystem::Get(Ann->GetWorld())->GetStableInstanceId(plants, instance);
	ASSERT_TRUE(claim.IsValid());
	AQPChainsaw* const copy = Bench.FindCopy(*Ann, Saw);
	copy->ProcessEvent(copy->FindFunctionChecked(TEXT("Server_RemoveFoliageInstance")), &claim);
	ASSERT_TRUE(PlayUntil([&] { return OwnSaw->IsSawing(); }));
	PlayUntil(see, 0.8f);
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	Play(2.f);
	SetBadLine();
	EXPECT_EQ(GetTrees(Bench.Server), trees) << "let go too early";
	EXPECT_EQ(Count(OnServer, TEXT("Items/Desc_Briquette")), 0);

	Press(EDefaultEquipmentAction::PrimaryFire);
	EXPECT_TRUE(PlayUntil([&] { return see() || GetTrees(Bench.Server).Num() == trees.Num() - 1; }));
	EXPECT_TRUE(isSeenSawing);
	EXPECT_FALSE(GetTrees(Bench.Server).Contains(trees[1]));
	EXPECT_GE(CountWood(), 10);
	Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	EXPECT_TRUE(PlayUntil([&] { return GetTrees(*Ann) == GetTrees(Bench.Server) && GetTrees(*Ben) == GetTrees(Bench.Server); }));
	EXPECT_TRUE(PlayUntil([&] { return !isOutlined(); }));

	// The remaining fuel is saved in the item.
	const FQPDynamicStruct state = Saw->SaveToItemState();
	ASSERT_EQ(state.GetStruct(), FQPChainsawItemState::StaticStruct());
	const float left = static_cast<const FQPChainsawItemState*>(state.GetStructValueRaw())->EnergyStored;
	EXPECT_GT(left, 150);
	EXPECT_LT(left, 180);
	UQPInventoryComponent* const hands = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	const FInventoryStack stack = hands->GetStackFromIndex(0);
	hands->Empty();
	hands->AddStack(stack);
	const AQPChainsaw* const again = Cast<AQPChainsaw>(OnServer->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS));
	ASSERT_TRUE(again);
	Play(1);
	EXPECT_NEAR(static_cast<const FQPChainsawItemState*>(again->SaveToItemState().GetStructValueRaw())->EnergyStored, left, 1);
}

TEST_F(Chainsaw, LosesNoWoodWhenTheInventoryIsFull)
{
	// The fuel has to keep its slot. Otherwise wood would fit into the inventory.
	Give(TEXT("Items/Desc_Briquette"), 1);
	const TSubclassOf<UQPItemDescriptor> boots = LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_SpringBoots"));
	while (OnServer->GetInventory()->AddStack(FInventoryStack(1, boots), true) > 0)
	{
	}
	for (const bool isOn : {true, false, true})
	{
		Ann->GetScreen().Tap(EKeys::R);
		EXPECT_TRUE(PlayUntil([&] { return OwnSaw->IsAOEOn() == isOn; }));
	}
	Press(EDefaultEquipmentAction::PrimaryFire);
	const auto countDropped = [&]
	{
		int32 count = 0;
		for (const AQPItemPickup_Spawnable* const drop : TActorRange<AQPItemPickup_Spawnable>(Bench.Server))
		{
			count +=
				drop->GetPickupItemClass() == LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood")) ? drop->GetNumItems() : 0;
		}
		return count;
	};
	EXPECT_TRUE(PlayUntil([&] { return countDropped() >= 10; }));
	EXPECT_EQ(GetTrees(Bench.Server).Num(), FGrove::InRow - 1) << "the others would not fit";

	OnServer->GetInventory()->Remove(boots, 5);
	LookAt(GetTrees(Bench.Server)[2]);
	EXPECT_TRUE(PlayUntil([&] { return GetTrees(Bench.Server).Num() == FGrove::InRow - 4; })) << "three at once";
	EXPECT_GE(CountWood(), 30);
	EXPECT_TRUE(PlayUntil([&] { return HasBenHeard(TEXT("Sound_TreeFalls")); }));
}

TEST_F(Chainsaw, CutsUpActorsThatAllowIt)
{
	const FVector place = OnServer->GetActorLocation() + FVector(0, 1000, 0);
	ATestStump* const stump = Bench.Server->SpawnActor<ATestStump>(place + FVector(200, 0, 0), FRotator::ZeroRotator);
	OnServer->SetActorLocation(place, false, nullptr, ETeleportType::TeleportPhysics);
	ASSERT_TRUE(PlayUntil(
		[&]
		{
			Own->GetController()->SetControlRotation((stump->GetActorLocation() - Own->GetPawnViewLocation()).Rotation());
			const UPrimitiveComponent* const seen = Own->GetCachedUseState().UseComponent;
			return seen && seen->GetOwner() == Bench.FindCopy(*Ann, stump);
		}));
	EXPECT_FALSE(Own->GetBestUsableActor());
	Press(EDefaultEquipmentAction::PrimaryFire);
	EXPECT_TRUE(PlayUntil([&] { return !IsValid(stump); }));
	EXPECT_EQ(CountWood(), 7);

	FindFProperty<FProperty>(Saw->GetClass(), TEXT("mSawDownTreeTime"))->ContainerPtrToValuePtr<float>(Saw)[0] = 0;
	EXPECT_EQ(Saw->SawProgress(), 0) << "also if cutting takes no time";
}
