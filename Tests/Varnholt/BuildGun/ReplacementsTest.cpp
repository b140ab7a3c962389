#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildingPlayers.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Resources/QPResourceNode.h"
#include "SampleContent.h"
#include "Storage/QPCrate.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann builds in the hills over a bad connection. */
	class FReplacements : public FBuildingPlayersTest
	{
	protected:
		FReplacements() : FBuildingPlayersTest(TEXT("Hills")) { Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f}); }

		void GoTo(const FVector& place)
		{
			FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place);
			EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place) < 10; }));
			Bench.Step(60);
		}
		AQPBuildable* Place(const TCHAR* recipe, const FVector& location) const
		{
			const TSubclassOf<UQPRecipe> price = LoadClass<UQPRecipe>(nullptr, recipe);
			AQPBuildable* const built = Bench.Server->SpawnActorDeferred<AQPBuildable>(
				AQPBuildable::GetBuildableClassFromRecipe(price), FTransform(location));
			built->SetBuiltWithRecipe(price);
			built->FinishSpawning(FTransform(location));
			return built;
		}
		/** Gives Ann exactly the price and builds at the place that she aims at. Returns the location of the preview. */
		FVector Build(TSubclassOf<UQPRecipe> recipe, const FVector& aim, bool takesAPlace = false)
		{
			GivePrice(TEXT("Ann"), recipe);
			if (!GetPreview(Ann) || GetPreview(Ann)->GetRecipe() != recipe)
			{
				GetBody(Ann)->HotKeyRecipe(recipe);
				EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == recipe; }));
			}
			if (takesAPlace)
			{
				Ann.GetScreen().Press(EKeys::Z);
			}
			LookAt(Ann, aim);
			Bench.Step(60);
			EXPECT_TRUE(Bench.StepUntil([&] { return CanBuild(Ann) && GetPreview(Ann)->IsUpgrade() == takesAPlace; }));
			const FVector place = GetPreview(Ann)->GetActorLocation();
			const TSubclassOf<AQPBuildable> type(GetPreview(Ann)->GetBuildClass());
			Tap(Ann, EKeys::LeftMouseButton);
			for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
			{
				EXPECT_TRUE(Bench.StepUntil([&] { return StandsAt(world, type, place); }));
			}
			return place;
		}
		static bool StandsAt(UWorld* world, TSubclassOf<UQPRecipe> recipe, const FVector& place)
		{
			return StandsAt(world, AQPBuildable::GetBuildableClassFromRecipe(recipe), place);
		}
		static bool StandsAt(UWorld* world, TSubclassOf<AQPBuildable> type, const FVector& place)
		{
			for (TActorIterator<AQPBuildable> it(world, type); it; ++it)
			{
				if (it->GetClass() == type && !it->GetIsDismantled() && !it->GetIsLightweightTemporary() &&
					it->GetActorLocation().Equals(place, 0.1))
				{
					return true;
				}
			}
			const auto isThere = [&](const FRuntimeBuildableInstanceData& record)
			{ return record.IsValid() && record.Transform.GetLocation().Equals(place, 0.1); };
			return AQPLightweightBuildableSubsystem::Get(world)->GetRecords(type).ContainsByPredicate(isThere);
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_F(FReplacements, AFastDrillReplacesASlowOneOnTheSameOre)
{
	const FVector ore(-5000, -10000, 10);
	GoTo(ore + FVector(600, 0, 150));
	const TSubclassOf<UQPRecipe> slow = FindRecipe(TEXT("Recipe_BuildGroundDrill"));
	const TSubclassOf<UQPRecipe> fast = FindRecipe(TEXT("Recipe_BuildFastDrill"));
	const FVector place = Build(slow, ore + FVector(100, 0, 0));
	EXPECT_TRUE(place.Equals(ore, 100)) << "right on the ore";
	AQPBuildableFactory* const drill = Cast<AQPBuildableFactory>(FindBuildings(Bench.Server, slow)[0]);
	const TSubclassOf<UQPItemDescriptor> chip = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_SpeedChip"));
	AQPUnlockSubsystem::Get(Bench.Server)->UnlockBuildOverclock();
	drill->GetPotentialInventory()->AddStackToIndex(0, FInventoryStack(1, chip), true);
	drill->SetPendingPotential(1.25f);
	ASSERT_EQ(1.25f, drill->GetPendingPotential());
	drill->SetIsProductionPaused(true);
	const auto getOutput = [](const AActor* machine) { return machine->FindComponentByClass<UQPFactoryConnectionComponent>(); };
	const FTransform beginning(getOutput(drill)->GetConnectorLocation());
	AQPBuildableConveyorBelt* const belt = Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(
		LoadSample<AQPBuildableConveyorBelt>(TEXT("Conveyors/Build_SlowBelt")), beginning);
	const FVector way = getOutput(drill)->GetConnectorNormal() * 400;
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	belt->FinishSpawning(beginning);
	getOutput(drill)->SetConnection(belt->GetConnection0());
	// Items inside the drill, from a time when it was still possible to build over them.
	AQPItemPickup_Spawnable::CreateItemDrop(Bench.Server,
		FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"))), place, FRotator::ZeroRotator)
		->SetActorLocation(place);
	EXPECT_EQ(Build(fast, ore + FVector(0, 0, 150), true), place);
	EXPECT_TRUE(Bench.StepUntil([&] { return !StandsAt(Ann, slow, place); }));
	EXPECT_TRUE(HasPrice(TEXT("Ann"), slow)) << "she gets it back";
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann)->IsHidden(); }))
		<< "a fast drill does not replace another fast drill";
	const AQPBuildableFactory* const faster = Cast<AQPBuildableFactory>(FindBuildings(Bench.Server, fast)[0]);
	EXPECT_EQ(belt->GetConnection0()->GetConnection(), getOutput(faster));
	IQPDismantleInterface::Execute_Dismantle(belt);
	EXPECT_TRUE(faster->IsProductionPaused()) << "as it was set";
	EXPECT_EQ(1.25f, faster->GetPendingPotential());
	EXPECT_EQ(1, faster->GetPotentialInventory()->GetNumItems(chip));
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(Bench.Server);
	EXPECT_EQ(statistics->Stat_GetNumActorsBuilt_Current(AQPBuildable::GetBuildableClassFromRecipe(slow)), 0);
	EXPECT_EQ(statistics->Stat_GetNumActorsBuilt_Current(AQPBuildable::GetBuildableClassFromRecipe(fast)), 1);
	for (const AQPResourceNode* const node : FindAll<AQPResourceNode>(Bench.Server))
	{
		EXPECT_EQ(node->IsOccupied(), node->GetActorLocation().Equals(ore));
	}

	// Ann has no room for the items in the drill.
	const TSubclassOf<UQPItemDescriptor> item = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"));
	AQPBuildableResourceExtractor* const full = Cast<AQPBuildableResourceExtractor>(FindBuildings(Bench.Server, fast)[0]);
	full->GetOutputInventory()->AddStack(FInventoryStack(7, item));
	GetPockets(TEXT("Ann"))->Resize(2);
	Build(slow, ore + FVector(0, 0, 150), true);
	const TArray<AQPCrate*> crates = FindAll<AQPCrate>(Bench.Server);
	ASSERT_EQ(crates.Num(), 1);
	EXPECT_GE(crates[0]->GetInventory()->GetNumItems(item), 7);
	EXPECT_LT(FVector::Dist2D(crates[0]->GetActorLocation(), GetBody(Ann)->GetActorLocation()), 100)
		<< "at her feet, not in the drill";
}

TEST_F(FReplacements, LightweightWallsCanBeReplaced)
{
	const TCHAR* const wall = TEXT("/Game/Building/Recipe_HallWall.Recipe_HallWall_C");
	const TSubclassOf<UQPRecipe> old = LoadClass<UQPRecipe>(nullptr, wall);
	const TSubclassOf<UQPRecipe> glass = LoadSample<UQPRecipe>(TEXT("Building/Recipe_GlassWall"));
	const FVector place = GetBody(Ann)->GetActorLocation() + FVector(500, 0, -100);
	Place(wall, place);
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Bench.Server);
	FFactoryCustomizationData red;
	red.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	records->SetCustomizationDataOnInstance(AQPBuildable::GetBuildableClassFromRecipe(old), red, 0);
	ASSERT_TRUE(Bench.StepUntil([&] { return StandsAt(Ann, old, place); }));
	EXPECT_TRUE(Build(glass, place + FVector(0, 0, 150), true).Equals(place));
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return !StandsAt(world, old, place); }));
	}
	EXPECT_TRUE(HasPrice(TEXT("Ann"), old));
	EXPECT_EQ(
		records->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(glass))[0].CustomizationData.SwatchDesc, red.SwatchDesc)
		<< "in the colours of the old one";
}

TEST_F(FReplacements, WallsFollowSlopes)
{
	const FVector slope = GetBody(Ann)->GetActorLocation() + FVector(500, 800, 50);
	Place(TEXT("/Game/Building/Recipe_Ramp.Recipe_Ramp_C"), slope);
	Bench.Step(60);
	const TSubclassOf<UQPRecipe> wall = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallWall"));
	const FVector place = Build(wall, slope + FVector(-200, -400, 38));
	EXPECT_TRUE(place.Equals(slope - FVector(0, 400, 100), 0.1));
	const TSubclassOf<AQPBuildable> leaning = LoadSample<AQPBuildable>(TEXT("Building/Build_WallUp"));
	EXPECT_TRUE(StandsAt(Bench.Server, leaning, place));
	EXPECT_TRUE(StandsAt(Ann, leaning, place));

	// Ann looks at the wall with another preview, and selects the wall's recipe.
	GetBody(Ann)->HotKeyRecipe(FindRecipe(TEXT("Recipe_BuildSmallContainer")));
	LookAt(Ann, place + FVector(0, 0, 250));
	Bench.Step(60);
	Tap(Ann, EKeys::G);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == wall; }));
}

/** A low pole holds four wires, and the pole that it replaces had six. */
TEST_F(FReplacements, ALowPoleRefundsTheWiresThatItCannotHold)
{
	// Begins on flat ground, because the other tests begin on a hill or at the pond.
	GoTo(FVector(0, 0, 110));
	const FVector middle(900, 0, 0);
	const TCHAR* const low = TEXT("/Game/Recipes/Recipe_BuildLowPole.Recipe_BuildLowPole_C");
	const auto getPort = [](const AQPBuildable* pole) { return pole->FindComponentByClass<UQPPowerConnectionComponent>(); };
	AQPBuildable* const high = Place(TEXT("/Game/Recipes/Recipe_BuildHighPole.Recipe_BuildHighPole_C"), middle);
	const TSubclassOf<UQPRecipe> line = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	for (int32 index = 0; index < 6; ++index)
	{
		const AQPBuildable* const pole = Place(low, middle + FRotator(0, 60 * index, 0).Vector() * 1500);
		AQPBuildableWire* const wire = Cast<AQPBuildableWire>(
			Place(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"), high->GetActorLocation()));
		EXPECT_TRUE(wire->Connect(getPort(high), getPort(pole)));
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindBuildings(Ann, FindRecipe(TEXT("Recipe_BuildHighPole"))).IsEmpty(); }));
	Build(FindRecipe(TEXT("Recipe_BuildLowPole")), middle + FVector(0, 0, 200), true);
	Bench.Step(30);
	EXPECT_EQ(FindBuildings(Bench.Server, line).Num(), 4);
	// Ann gets back the price of the high pole, and of two wires of 15 m.
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	const auto getPrice = [&screw](const TSubclassOf<UQPRecipe>& recipe)
	{
		return UQPRecipe::GetIngredients(recipe)
			.FindByPredicate([&screw](const FItemAmount& item) { return item.ItemClass == screw; })
			->Amount;
	};
	EXPECT_EQ(GetPockets(TEXT("Ann"))->GetNumItems(screw),
		getPrice(FindRecipe(TEXT("Recipe_BuildHighPole"))) + 2 * 15 * getPrice(line));
}

TEST_F(FReplacements, PumpsNeedDeepWaterAndContainersStandOnEachOther)
{
	const FVector raft(15000, 10000, -240);
	Place(TEXT("/Game/Building/Recipe_HallFloor.Recipe_HallFloor_C"), raft);
	GoTo(raft + FVector(200, 0, 160));
	const FVector pump = Build(FindRecipe(TEXT("Recipe_BuildWaterPump")), raft + FVector(900, 0, -60));
	EXPECT_NEAR(pump.Z, -300, 1) << "on the water";

	// A better pump keeps the pipe connection of the pump that it replaces.
	const FContentFolder content(TEXT("/Pumps/"));
	content.Write(TEXT("Pumps.json"), R"({
		"Build_DeepPump": { "parent": "/Game/Machines/Build_WaterPump" },
		"Desc_DeepPump": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_DeepPump" },
		"Recipe_DeepPump": { "parent": "/Game/Recipes/Recipe_Build", "mProduct": [{ "ItemClass": "Desc_DeepPump", "Amount": 1 }] }
	})");
	AQPBuildable* const old = FindBuildings(Bench.Server, FindRecipe(TEXT("Recipe_BuildWaterPump")))[0];
	UQPPipeConnectionComponent* const pipe =
		Place(TEXT("/Game/Pipes/Recipe_BuildTank.Recipe_BuildTank_C"), raft + FVector(0, 5000, 0))
			->FindComponentByClass<UQPPipeConnectionComponent>();
	old->FindComponentByClass<UQPPipeConnectionComponent>()->SetConnection(pipe);
	AQPHologram* const deep =
		AQPHologram::SpawnHologramFromRecipe(LoadClass<UQPRecipe>(nullptr, TEXT("/Pumps/Recipe_DeepPump.Recipe_DeepPump_C")),
			FindOnServer(TEXT("Ann"))->GetPawn(), pump, FindOnServer(TEXT("Ann"))->GetPawn());
	ASSERT_TRUE(deep->TryUpgrade(FHitResult(old, nullptr, pump, FVector::UpVector)));
	TArray<AActor*> parts;
	const AActor* const built = deep->Construct(parts, FNetConstructionID());
	ASSERT_TRUE(pipe->GetConnection());
	EXPECT_EQ(pipe->GetConnection()->GetOwner(), built);
	deep->Destroy();
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	const FVector lower = Build(container, raft + FVector(-200, 0, 50));
	const FVector upper = lower + FVector(0, 0, 400);
	EXPECT_TRUE(Build(container, upper - FVector(0, 0, 60)).Equals(upper, 0.1));
}
