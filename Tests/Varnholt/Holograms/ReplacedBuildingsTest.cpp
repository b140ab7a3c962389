#include "Blueprints/QPBlueprintProxy.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableWall.h"
#include "EngineUtils.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "LinesBench.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Resources/QPPortableMiner.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

// Buildings that replace others, and buildings that must not overlap

namespace
{
	class ReplacedBuildings : public testing::Test
	{
	protected:
		/** Paints a building red and makes it a part of a placed blueprint. */
		void Mark(AQPBuildable* building)
		{
			FFactoryCustomizationData paint;
			paint.SwatchDesc = Red;
			building->SetCustomizationData_Native(paint, false);
			building->SetBlueprintProxy(Blueprint);
		}
		void ExpectMarked(AQPBuildable* building, const TCHAR* what) const
		{
			ASSERT_TRUE(building) << testing::PrintToString(FString(what));
			EXPECT_EQ(building->GetCustomizationData_Native().SwatchDesc, Red) << testing::PrintToString(FString(what));
			EXPECT_EQ(building->GetBlueprintProxy(), Blueprint) << testing::PrintToString(FString(what));
		}
		/** Returns the new building, or null if it does not replace the old one. */
		AQPBuildable* Replace(AQPBuildable* old, const TCHAR* recipe)
		{
			AQPHologram* const preview = Bench.HoldRecipe(recipe);
			preview->SetSnapToGuideLines(true);
			Bench.AimAt(*preview, old->GetActorLocation() + FVector(0, 0, 50), old);
			if (preview->GetUpgradedActor() != old)
			{
				preview->Destroy();
				return nullptr;
			}
			EXPECT_TRUE(Bench.Click(*preview));
			TArray<AActor*> children;
			return Cast<AQPBuildable>(preview->Construct(children, FNetConstructionID()));
		}
		AQPBuildableWire* Join(const TCHAR* recipe, UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
		{
			const TSubclassOf<UQPRecipe> price = FLinesBench::LoadRecipe(recipe);
			AQPBuildableWire* const wire =
				Bench.World->SpawnActorDeferred<AQPBuildableWire>(AQPBuildable::GetBuildableClassFromRecipe(price), FTransform());
			wire->SetBuiltWithRecipe(price);
			wire->FinishSpawning(FTransform());
			EXPECT_TRUE(wire->Connect(first, second));
			return wire;
		}
		static int32 CountRefund(const TArray<AQPBuildable*>& buildings)
		{
			int32 count = 0;
			for (const AQPBuildable* const building : buildings)
			{
				TArray<FInventoryStack> refund;
				IQPDismantleInterface::Execute_GetDismantleRefund(building, refund, false);
				for (const FInventoryStack& stack : refund)
				{
					count += stack.NumItems;
				}
			}
			return count;
		}

		FLinesBench Bench;
		const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> Red =
			LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
		AQPBlueprintProxy* const Blueprint = Bench.World.Spawn<AQPBlueprintProxy>();
	};
}

TEST_F(ReplacedBuildings, KeepColorsBlueprintAndSettings)
{
	AQPBuildable* const pole = Bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(0, 0, 0));
	Mark(pole);
	ExpectMarked(Replace(pole, TEXT("/Game/Recipes/Recipe_BuildHighPole")), TEXT("a pole"));

	// The far pole is connected to the first side of the switch.
	AQPBuildable* const old = Bench.Build(TEXT("/Game/Recipes/Recipe_BuildPowerSwitch"), FVector(3000, 0, 0));
	Mark(old);
	AQPBuildableCircuitSwitch* const plain = Cast<AQPBuildableCircuitSwitch>(old);
	plain->SetSwitchOn(true);
	IQPBuildingTagInterface::Execute_SetBuildingTag(plain, TEXT("Hall"));
	TArray<UQPPowerConnectionComponent*> sides;
	old->GetComponents(sides);
	UQPPowerConnectionComponent* ends[2];
	for (const int32 side : {0, 1})
	{
		const FVector place = sides[0]->GetComponentLocation() * FVector(1, 1, 0) + FVector(side ? 400 : 2000, 0, 0);
		ends[side] =
			Cast<AQPBuildablePowerPole>(Bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), place))->GetPowerConnection(0);
		Join(TEXT("/Game/Recipes/Recipe_BuildPowerLine"), sides[side], ends[side]);
	}
	AQPBuildablePriorityPowerSwitch* const important =
		Cast<AQPBuildablePriorityPowerSwitch>(Replace(old, TEXT("/Game/Recipes/Recipe_BuildPrioritySwitch")));
	ExpectMarked(important, TEXT("a switch"));
	EXPECT_TRUE(important->IsSwitchOn());
	EXPECT_EQ(IQPBuildingTagInterface::Execute_GetBuildingTag(important), TEXT("Hall"));
	important->GetComponents(sides);
	for (const int32 side : {0, 1})
	{
		TArray<UQPCircuitConnectionComponent*> partners;
		sides[side]->GetConnections(partners);
		EXPECT_TRUE(partners.Num() == 1 && partners[0] == ends[side]) << side;
	}
	EXPECT_FALSE(Replace(important, TEXT("/Game/Recipes/Recipe_BuildLightPanel"))) << "that is no switch";
}

TEST_F(ReplacedBuildings, PreviewWarnsIfATallerPoleReachesTheRoof)
{
	AQPBuildable* const pole = Bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(0, 0, 0));
	Bench.Place(TEXT("/Game/Building/Recipe_HallFloor"), FTransform(FVector(0, 0, 560)));
	AQPHologram* const preview = Bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildHighPole"));
	Bench.AimAt(*preview, FVector(0, 0, 50), pole);
	EXPECT_EQ(preview->GetUpgradedActor(), pole);
	EXPECT_THAT(FLinesBench::GetReasons(*preview), testing::HasSubstr("EncroachingSoftClearance"));
}

TEST_F(ReplacedBuildings, SplitBeltsAndWiresKeepColorAndBlueprint)
{
	AQPHologram* hologram = Bench.HoldRecipe(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt"));
	for (const FVector& place : {FVector(0, 0, 0), FVector(0, 0, 0), FVector(-2600, 0, 0), FVector(-2600, 0, 0)})
	{
		Bench.AimAt(*hologram, place);
		Bench.Click(*hologram);
	}
	TArray<AActor*> poles;
	AQPBuildableConveyorBelt* const belt = Bench.Construct<AQPBuildableConveyorBelt>(*hologram, poles);
	ASSERT_TRUE(belt);
	Mark(belt);
	const int32 price = CountRefund({belt});
	TArray<AQPBuildableConveyorBelt*> parts = {belt};
	while (parts.Last()->GetLength() > 400)
	{
		AQPBuildableConveyorBelt* const rest = parts.Pop();
		parts.Append(AQPBuildableConveyorBelt::Split(rest, 320, true));
	}
	EXPECT_GT(parts.Num(), 5);
	for (AQPBuildableConveyorBelt* const part : parts)
	{
		ExpectMarked(part, TEXT("a part of a belt"));
	}
	EXPECT_EQ(CountRefund(TArray<AQPBuildable*>(parts)), price);
	EXPECT_EQ(CountRefund({AQPBuildableConveyorBelt::Merge(parts)}), price);

	// A pole that is added to a wire
	UQPPowerConnectionComponent* ends[2];
	for (const int32 end : {0, 1})
	{
		ends[end] =
			Cast<AQPBuildablePowerPole>(Bench.Build(TEXT("/Game/Recipes/Recipe_BuildLowPole"), FVector(2000 * end, 5000, 0)))
				->GetPowerConnection(0);
	}
	AQPBuildableWire* const wire = Join(TEXT("/Game/Recipes/Recipe_BuildBlackPowerLine"), ends[0], ends[1]);
	UClass* const black = wire->GetClass();
	AQPRecipeManager::Get(Bench.World)->AddAvailableRecipe(wire->GetBuiltWithRecipe());
	Mark(wire);
	hologram = Bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildLowPole"));
	Bench.AimAt(*hologram, (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2, wire);
	Bench.Click(*hologram);
	Bench.AimAt(*hologram, FVector(1000, 5500, 0));
	EXPECT_TRUE(Bench.Click(*hologram));
	TArray<AActor*> halves;
	EXPECT_TRUE(Bench.Construct<AQPBuildablePowerPole>(*hologram, halves));
	ASSERT_EQ(halves.Num(), 2);
	for (AActor* const half : halves)
	{
		EXPECT_EQ(half->GetClass(), black);
		ExpectMarked(Cast<AQPBuildable>(half), TEXT("half a wire"));
	}
}

TEST_F(ReplacedBuildings, WallsNeedEqualSizeAndDoorsKeepSettings)
{
	const auto build = [this](const TCHAR* recipe, double y) { return Bench.Place(recipe, FTransform(FVector(0, y, 0))); };
	const TCHAR* const railing = TEXT("/Game/Building/Recipe_Railing");
	AQPBuildableWall* const wall = Cast<AQPBuildableWall>(build(TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C"), 0));
	ASSERT_TRUE(wall);
	for (const TCHAR* const other : {railing, TEXT("/Game/Building/Recipe_NarrowWall"), TEXT("/Game/Building/Recipe_LeaningWall"),
			 TEXT("/Game/Building/Recipe_HallWall")})
	{
		EXPECT_FALSE(Replace(wall, other)) << testing::PrintToString(FString(other));
	}
	AQPHologram* const glass = Bench.HoldRecipe(TEXT("/Game/Building/Recipe_GlassWall"));
	glass->SetSnapToGuideLines(true);
	for (const int32 turn : {0, 180})
	{
		glass->SetScrollRotateValue(turn);
		Bench.AimAt(*glass, wall->GetActorLocation() + FVector(0, 0, 50), wall);
		EXPECT_EQ(glass->GetUpgradedActor(), wall);
		EXPECT_NEAR(glass->GetActorForwardVector() | wall->GetActorForwardVector(), turn ? -1 : 1, 0.01);
	}
	Bench.AimAt(*glass, FVector(5000, 0, 0));
	EXPECT_FALSE(glass->GetUpgradedActor()) << "the player has looked away";
	glass->Destroy();
	// The sample game has only one kind of railing, so the wall gets the size of another kind.
	wall->mHeight = 100;
	AQPHologram* const preview = Bench.HoldRecipe(railing);
	preview->SetSnapToGuideLines(true);
	preview->SetScrollRotateValue(40);
	Bench.AimAt(*preview, wall->GetActorLocation() + FVector(0, 0, 50), wall);
	EXPECT_EQ(preview->GetUpgradedActor(), wall);
	EXPECT_TRUE(preview->GetActorForwardVector().Equals(wall->GetActorForwardVector(), 0.01));
	preview->Destroy();
	AQPBuildableDoor* const door =
		Cast<AQPBuildableDoor>(build(TEXT("/Game/Building/Recipe_SlidingDoor.Recipe_SlidingDoor_C"), 3000));
	ASSERT_TRUE(door);
	IQPUseableInterface::Execute_OnUse(door, Bench.World.Spawn<AQPCharacterPlayer>(FVector(0, 0, 5000)), FUseState());
	const EDoorConfiguration setting = door->GetCurrentDoorConfiguration();
	EXPECT_NE(setting, EDoorConfiguration::DC_Auto);
	const AQPBuildableDoor* const other = Cast<AQPBuildableDoor>(Replace(door, TEXT("/Game/Building/Recipe_LockedDoor")));
	ASSERT_TRUE(other);
	EXPECT_EQ(other->GetCurrentDoorConfiguration(), setting);
}

TEST_F(ReplacedBuildings, DroppedItemsAndCratesPreventBuilding)
{
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	const FInventoryStack screws(5, screw);
	const auto putCrate = [&](const FVector& place)
	{
		AQPCrate* crate = nullptr;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(Bench.World, {screws}, place, {}, crate, EQPCrateType::CT_DeathCrate,
			LoadSample<AQPCrate>(TEXT("World/Crate_Items")));
		return crate;
	};
	const auto drop = [&](const FVector& place)
	{ return AQPItemPickup_Spawnable::CreateItemDrop(Bench.World, screws, place, FRotator::ZeroRotator); };
	const auto putMusic = [&](const FVector& place)
	{
		AQPBoomBoxPlayer* const box = Bench.World->SpawnActor<AQPBoomBoxPlayer>(
			LoadSample<AQPBoomBoxPlayer>(TEXT("Equipment/BP_MusicBoxPlayer")), place, FRotator::ZeroRotator);
		box->SetMode(EBoomBoxMode::Static);
		return box;
	};
	AActor* const things[] = {putCrate(FVector(0, 0, 0)), drop(FVector(0, 3000, 0)), putMusic(FVector(0, 9000, 0)),
		Bench.World->SpawnActor<AActor>(
			LoadSample<AQPPortableMiner>(TEXT("Equipment/BP_HandDrill")), FVector(0, 6000, 0), FRotator::ZeroRotator)};
	AQPHologram* const smelter = Bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"));
	for (AActor* const thing : things)
	{
		const FVector place = thing->GetActorLocation();
		Bench.AimAt(*smelter, place);
		EXPECT_FALSE(FHologramBench::CanStand(*smelter)) << thing->GetClass()->GetName();
		thing->Destroy();
		Bench.World.Step();
		Bench.AimAt(*smelter, place);
		EXPECT_TRUE(FHologramBench::CanStand(*smelter)) << FLinesBench::GetReasons(*smelter);
	}

	// These buildings need little or no free space (clearance), but would still enclose the item.
	for (const TCHAR* const recipe :
		{TEXT("/Game/Blueprints/Recipe_BuildDraftingRoom"), TEXT("/Game/Conveyors/Recipe_BuildSplitter"),
			TEXT("/Game/Conveyors/Recipe_BuildLift"), TEXT("/Game/Railways/Recipe_BuildStation"),
			TEXT("/Game/Railways/Recipe_BuildGoodsPlatform"), TEXT("/Game/Recipes/Recipe_BuildTruckStation")})
	{
		AQPHologram* const preview = Bench.HoldRecipe(recipe);
		const FVector place(8000, 0, 0);
		Bench.AimAt(*preview, place);
		EXPECT_TRUE(FHologramBench::CanStand(*preview)) << FString(recipe) << FLinesBench::GetReasons(*preview);
		FBox solid(ForceInit);
		preview->ForEachComponent<UStaticMeshComponent>(false,
			[&solid](UStaticMeshComponent* mesh)
			{
				if (mesh->GetBodySetup() && mesh->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG))
				{
					solid += mesh->Bounds.GetBox();
				}
			});
		for (const bool isCrate : {true, false})
		{
			const FVector middle = solid.GetCenter() * FVector(1, 1, 0);
			AActor* const thing =
				isCrate ? static_cast<AActor*>(putCrate(middle))
						: Bench.World->SpawnActor<AActor>(
							  LoadSample<AQPPortableMiner>(TEXT("Equipment/BP_HandDrill")), middle, FRotator::ZeroRotator);
			Bench.World.Step();
			Bench.AimAt(*preview, place);
			EXPECT_FALSE(FHologramBench::CanStand(*preview)) << FString(recipe) << " over " << thing->GetClass()->GetName();
			thing->Destroy();
			Bench.World.Step();
		}
		preview->Destroy();
	}

	// Items on a floor fall when the floor is dismantled. Other items stay.
	const TCHAR* const floor = TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C");
	constexpr double TowerHeight = 3000;
	AQPBuildable* const above = Bench.Place(floor, FTransform(FVector(-5000, 0, TowerHeight)));
	Bench.Place(floor, FTransform(FVector(-5000, 3000, 800)));
	putCrate(FVector(-5000, 0, TowerHeight + 100));
	putCrate(FVector(-5000, 3000, 900));
	drop(FVector(-5100, 100, TowerHeight + 50));
	drop(FVector(-5100, 100, TowerHeight + 100)); // on the crate from before
	const AQPBoomBoxPlayer* const music = putMusic(FVector(-4900, -100, TowerHeight + 50));
	Bench.World.Step();
	IQPDismantleInterface::Execute_Dismantle(above);
	Bench.World.Step(1.f / 64, 4);
	TArray<FVector> crates;
	for (const AQPCrate* const crate : TActorRange<AQPCrate>(Bench.World))
	{
		crates.Add(crate->GetActorLocation());
		EXPECT_EQ(crate->GetInventory()->GetNumItems(screw), 5);
		EXPECT_EQ(crate->GetCrateType(), EQPCrateType::CT_DeathCrate);
	}
	ASSERT_EQ(crates.Num(), 2);
	crates.Sort([](const FVector& a, const FVector& b) { return a.Z < b.Z; });
	EXPECT_NEAR(crates[0].Z, 0, 1);
	EXPECT_NEAR(crates[1].Z, 850, 1);
	EXPECT_NEAR(music->GetActorLocation().Z, 0, 1);
	int32 numDrops = 0;
	for (const AQPItemPickup_Spawnable* const screwsThere : TActorRange<AQPItemPickup_Spawnable>(Bench.World))
	{
		EXPECT_LT(screwsThere->GetActorLocation().Z, 51);
		EXPECT_EQ(screwsThere->GetNumItems(), 5);
		++numDrops;
	}
	EXPECT_EQ(numDrops, 2);

	// When the lower of two crates is emptied, the upper one comes within reach, even with an item on it.
	const FVector place(8000, -8000, 0);
	AQPCrate* const lower = putCrate(place);
	drop(putCrate(place)->GetActorLocation() + FVector(0, 0, 30));
	lower->Destroy();
	Bench.World.Step(1.f / 64, 4);
	for (const AQPCrate* const crate : TActorRange<AQPCrate>(Bench.World))
	{
		EXPECT_TRUE(FVector::Dist2D(crate->GetActorLocation(), place) > 1 || crate->GetActorLocation().Z < 1)
			<< "it falls for ever";
	}
}

TEST_F(ReplacedBuildings, GuidelinesConnectOnlyPolesOfTheSamePurpose)
{
	const struct
	{
		const TCHAR* Stands;
		const TCHAR* Held;
		bool LinesUp;
	} cases[] = {
		{TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), TEXT("/Game/Pipes/Recipe_BuildPipeStand"), true},
		{TEXT("/Game/Conveyors/Recipe_BuildBeltPole"), TEXT("/Game/Signs/Recipe_BuildSignPost"), false},
		{TEXT("/Game/Signs/Recipe_BuildSignPost"), TEXT("/Game/Signs/Recipe_BuildSignPost"), true},
		{TEXT("/Game/Signs/Recipe_BuildSignPost"), TEXT("/Game/Pipes/Recipe_BuildPipeStand"), false},
	};
	for (const auto& [stands, held, linesUp] : cases)
	{
		const AQPBuildable* const pole =
			AQPBuildable::GetBuildableClassFromRecipe(FLinesBench::LoadRecipe(stands)).GetDefaultObject();
		AQPHologram* const preview = Bench.HoldRecipe(held);
		EXPECT_EQ(pole->ShouldShowCenterGuidelinesForHologram(preview), linesUp)
			<< testing::PrintToString(FString(stands)) << testing::PrintToString(FString(held));
		preview->Destroy();
	}
}
