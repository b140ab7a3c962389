// What players use the buildings in Content/Machines for

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceNodeFrackingCore.h"
#include "Resources/QPResourceNodeFrackingSatellite.h"
#include "TestWorld.h"
#include "TypingPlayers.h"

namespace
{
	const FJob Jobs[] = {
		{"RobotBenchUsesSpeedChips", {{"Machines/Build_RobotBench", {8, 0}}},
			{{"Items/Desc_IronPlate", 20}, {"Items/Desc_SpeedChip", 3}},
			{{"WalkTo Robot Bench"}, {"E"}, {"Make Drill Case", "Makes 1 Drill Case"}, {"Put Iron Plate"},
				{"Put Speed Chip", "The maximum is 250%"}, {"Set speed 250%", "Makes up to 37.5 Drill Case per minute"},
				{"Wait 2", "Take Drill Case"}, {"Make Iron Plate", "1 Drill Case, 1 in total"}}},
		{"CraftingBenchMakesPlates", {{"Machines/Build_CraftingBench", {6, 0}}}, {{"Items/Desc_IronIngot", 2}},
			{{"WalkTo Crafting Bench"}, {"E"}, {"Choose Iron Plate", "1 Iron Plate in 2.5 seconds out of"},
				{"Hold Craft 5", "1 Iron Plate, 21 in total"}, {"Hold Craft 3", "1 Iron Plate, 22 in total"}}},
		{"DrillFeedsASmelterByBelt", {{"World/Node_Iron", {10, -10}}, {"Machines/Build_SmallSmelter", {10, 2}, 90}}, {},
			{{"N Ground Drill"}, {"WalkTo Iron Ore"}, {"Mouse Wheel Up 9"}, {"Click"}, {"N Slow Belt"},
				{"WalkTo End of Ground Drill"}, {"Click"}, {"WalkTo End of Small Smelter"}, {"Click"}, {"Q"},
				{"WalkTo Small Smelter", "Small Smelter: no product chosen"}, {"E"}, {"Make Iron Ingot", "Take Iron Ingot"},
				{"Take Iron Ingot", "1 Iron Ingot, 1 in total"}, {"Close"}, {"WalkTo Ground Drill"},
				{"E", "Works. Mines 60 per minute"}, {"Close"}, {"N Sorter"}, {"LookAt Slow Belt"}, {"Click"}, {"Q"},
				{"WalkTo Sorter", "Sorter: gets items from Ground Drill 1, passes items to Small Smelter 1"},
				{"LookAt Slow Belt 2", "Slow Belt: gets items from Ground Drill 1, passes items to Sorter 1"}}},
		{"VariablePressTakesWaterFromAPipe",
			{{"Cheats/Build_FluidSource", {8, -12}, 90}, {"Machines/Build_VariablePress", {8, 0}, 90}}, {{"Items/Desc_Stone", 1}},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Pipe"}, {"LookAt End of Fluid Source"}, {"Click"},
				{"WalkTo End of Variable Press"}, {"Click"}, {"Q"}, {"WalkTo Variable Press"}, {"E"},
				{"Make Concrete", "Waits for 1 Stone"}, {"Put Stone", "Take Concrete"},
				{"Take Concrete", "1 Concrete, 1 in total"}}},
		// Heavy bricks do not stack, so the plant has to tell how it can make more than one.
		{"MixingPlantNeedsABeltForBricks",
			{{"Cheats/Build_FluidSource", {8, -12}, 90}, {"Machines/Build_MixingPlant", {8, 0}, 90}}, {{"Items/Desc_Clay", 20}},
			{{"WalkTo Fluid Source"}, {"E"}, {"Give Water"}, {"Close"}, {"N Pipe"}, {"LookAt End of Fluid Source"}, {"Click"},
				{"WalkTo End of Mixing Plant"}, {"Click"}, {"Q"}, {"WalkTo Mixing Plant"}, {"E"}, {"Make Heavy Brick"},
				{"Put Clay"}, {"Wait 15", "Full: take out the products, or build a belt that carries them away"}, {"Close"},
				{"N Pipe"},
				{"WalkTo End of Mixing Plant", "Mixing Plant makes no fluid, and does not pass on what it receives"}}},
	};

	/** Machines work without power, because PowerTest.cpp tests power. */
	class Machines : public FJobsTest
	{
	protected:
		Machines() { AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true); }
	};
}

TEST_P(Machines, DoTheirJob)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Machines, testing::ValuesIn(Jobs), FJobsTest::GetName);

class CraftingBenches : public FTypingPlayersTest
{
};
TEST_F(CraftingBenches, CanBeUsedByOnlyOnePlayerAtATime)
{
	const FNetMachine& ben = Join(TEXT("Ben"));
	Build("Machines/Build_CraftingBench", {10, 0});
	Play(ben, {{"WalkTo Crafting Bench"}, {"E", "[Choose Round"}});
	Play({{"WalkTo Crafting Bench"}, {"E", "Ben works at the Crafting Bench"}});
	Build("Machines/Build_CraftingBench", {10, 10});
	Bench.Settle();
	const FString list = FNamedThings(*GetController(Ann)).TellOfNear();
	EXPECT_TRUE(list.Contains(TEXT("Crafting Bench 1 (Ben works there, ")) && list.Contains(TEXT("Crafting Bench 2 ("))) << list;
	Play({{"WalkTo Crafting Bench"}, {"E", "[Choose Round"}});
}

class MachineChain : public FTypingPlayersTest
{
};
TEST_F(MachineChain, LosesNoItemsWhenSavedAndLoaded)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	Build("Machines/Build_SmallContainer", {10, -12}, 90);
	Build("Machines/Build_SmallSmelter", {10, 0}, 90);
	Build("Machines/Build_TwoBeltPress", {10, 12}, 90);
	Give("Items/Desc_IronOre", 5);
	Play({{"N Slow Belt"}, {"WalkTo End of Small Container"}, {"Click"}, {"WalkTo End of Small Smelter"}, {"Click"},
		{"WalkTo End of Small Smelter"}, {"Click"}, {"WalkTo End of Two-Belt Press"}, {"Click"}, {"Q"}, {"WalkTo Two-Belt Press"},
		{"E"}, {"Make Iron Plate"}, {"Close"}, {"WalkTo Small Smelter"}, {"E"}, {"Make Iron Ingot"}, {"Close"},
		{"WalkTo Small Container"}, {"E"}, {"Put Iron Ore"}, {"Close"}, {"Wait 8"}});
	SaveAndLoad();
	// All five plates arrive: no item was lost on a belt or in a machine.
	Play({{"WalkTo Two-Belt Press"}, {"E"}, {"Wait 10", "\"5 Iron Plate\" [Take Iron Plate]"}});
}

TEST_F(MachineChain, FullMachinesAskForAPipeForTheirFluid)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	auto* const plant = CastChecked<AQPBuildableManufacturer>(Build("Machines/Build_MixingPlant", {8, 0}));
	plant->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SplitOil")));
	const FInventoryStack oil(30, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RawOil")));
	plant->GetInputInventory()->AddStack(oil);
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	EXPECT_TRUE(Bench.StepUntil([&] { return plant->GetOutputInventory()->GetNumItems(coal) == 1; })) << "the second product";
	plant->GetInputInventory()->AddStack(oil);
	const TSubclassOf<UQPItemDescriptor> fuel = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_LiquidFuel"));
	plant->GetOutputInventory()->AddStack(FInventoryStack(plant->GetOutputInventory()->GetSlotSize(0, fuel), fuel));
	Play({{"WalkTo Mixing Plant"}, {"E", "Full: take out the products, and build a pipe for the Liquid Fuel"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("power line"))) << "it needs no power: " << ReadScreen(Ann);

	// Players who choose another recipe get the coal, but no fluids.
	UQPInventoryComponent* const pockets = GetPockets(TEXT("Ann"));
	EXPECT_TRUE(plant->ChangeRecipeFor(FindBodyOnServer(Bench, Ann), nullptr));
	EXPECT_EQ(pockets->GetNumItems(coal), 1);
	EXPECT_EQ(pockets->GetNumItems(fuel) + pockets->GetNumItems(oil.Item.GetItemClass()), 0);
}

TEST_F(MachineChain, WellsGiveOilOnceTheirHeadHasWorked)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	// The second one is "Raw Oil 2".
	Build("World/Node_Well", {-60, 0});
	AActor* const core = Build("World/Node_Well", {14, 0});
	const FTransform place(GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(700, 0, 0));
	auto* const outlet = Bench.Server->SpawnActorDeferred<AQPResourceNodeFrackingSatellite>(
		LoadSample<AActor>(TEXT("World/Node_WellSpot")), place);
	outlet->SetCore(CastChecked<AQPResourceNodeFrackingCore>(core));
	outlet->FinishSpawning(place);
	Play({{"N Well Tap"}, {"WalkTo Raw Oil", "Its well head has to work first"}, {"N Well Head"}, {"WalkTo Raw Oil 2"}, {"Click"},
		{"Wait 6"}, {"N Well Tap"}, {"WalkTo Raw Oil"}, {"Click"}, {"Q"}, {"WalkTo Well Tap"}, {"E", "m³ Raw Oil"},
		{"Wait 0", "Works. Mines 1 m³ per minute"}, {"Close"}});

	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(false);
	FString list;
	const auto isTold = [&]
	{
		list = FNamedThings(*GetController(Ann)).TellOfNear();
		return list.Contains(TEXT("Well Tap (mines Raw Oil, waits for its well head, "));
	};
	EXPECT_TRUE(Bench.StepUntil(isTold)) << list;
}

namespace
{
	/** The factory of the sample game's camp, which has a machine of each kind. */
	class CampFactory : public FTypingPlayersTest
	{
	protected:
		CampFactory() : FTypingPlayersTest(TEXT("Camp")) {}

		/** Returns the machines that work within the next 20 seconds, and the resource nodes that are in use. */
		TSet<FString> WatchWork()
		{
			TSet<FString> found;
			for (int32 frame = 0; frame < 200; ++frame)
			{
				Bench.Step(1, 0.1f);
				for (const AQPBuildableFactory* const machine : TActorRange<AQPBuildableFactory>(Bench.Server))
				{
					if (machine->IsProducing())
					{
						found.Add(Describe(*machine) + (machine->IsOverclocked() ? TEXT(", fast") : TEXT("")) +
								  (machine->IsAlienOverclocked() ? TEXT(", boosted") : TEXT("")));
					}
				}
				for (const AQPResourceNodeBase* const node : TActorRange<AQPResourceNodeBase>(Bench.Server))
				{
					if (node->IsOccupied())
					{
						found.Add(Describe(*node));
					}
				}
			}
			return found;
		}
		template <typename T>
		T* FindOne(const char* path)
		{
			return *TActorIterator<T>(Bench.Server, LoadSample<T>(UTF8_TO_TCHAR(path)));
		}

	private:
		static FString Describe(const AActor& actor)
		{
			return actor.GetClass()->GetName() + TEXT(" at ") + actor.GetActorLocation().ToString();
		}
	};
}

TEST_F(CampFactory, ContinuesAfterLoading)
{
	auto* const smelter = FindOne<AQPBuildableManufacturer>("Machines/Build_SmallSmelter");
	smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
	UQPInventoryComponent* const chips = smelter->GetPotentialInventory();
	chips->AddStackToIndex(0, FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_SpeedChip"))), true);
	chips->AddStackToIndex(3, FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_YieldChip"))), true);
	smelter->SetPendingPotential(1.5f);

	// The pipes of the camp would need an hour to fill.
	for (const AQPBuildableManufacturer* const machine : TActorRange<AQPBuildableManufacturer>(Bench.Server))
	{
		for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(machine->GetCurrentRecipe()))
		{
			machine->GetInputInventory()->AddStack(FInventoryStack(ingredient.Amount * 50, ingredient.ItemClass), true);
		}
	}
	for (const AQPBuildableGeneratorFuel* const generator : TActorRange<AQPBuildableGeneratorFuel>(Bench.Server))
	{
		for (const TSubclassOf<UQPItemDescriptor> item :
			{TSubclassOf<UQPItemDescriptor>(generator->GetDefaultFuelClasses()[0].Get()),
				generator->GetSupplementalResourceClass()})
		{
			generator->GetFuelInventory()->AddStack(FInventoryStack(5000, item), true);
		}
	}
	const TSet<FString> before = WatchWork();
	for (const TCHAR* const kind : {TEXT("SmallSmelter"), TEXT("TwoBeltPress"), TEXT("VariablePress"), TEXT("MixingPlant"),
			 TEXT("GroundDrill"), TEXT("FastDrill"), TEXT("WaterPump"), TEXT("WellHead"), TEXT("WellTap"), TEXT("WoodBurner"),
			 TEXT("OilBurner"), TEXT("SteamBurner"), TEXT("CoreGenerator"), TEXT("VentGenerator"), TEXT("GridBooster"),
			 TEXT("Battery"), TEXT("fast, boosted")})
	{
		bool isThere = false;
		for (const FString& machine : before)
		{
			isThere |= machine.Contains(kind);
		}
		EXPECT_TRUE(isThere) << FString(kind);
	}
	SaveAndLoad();
	for (const FString& machine : before.Difference(WatchWork()))
	{
		ADD_FAILURE() << machine;
	}
}

TEST(SampleCamp, MachinesAreConnectedToTheirSupplies)
{
	const FTestWorld world({.Map = TEXT("Camp")});
	int32 numMachines = 0;
	for (const AQPBuildableManufacturer* const machine : TActorRange<AQPBuildableManufacturer>(world))
	{
		int32 numSupplies = 0;
		machine->ForEachComponent<UQPFactoryConnectionComponent>(false, [&](const UQPFactoryConnectionComponent* end)
			{ numSupplies += end->IsConnected() && end->GetDirection() == EFactoryConnectionDirection::FCD_INPUT; });
		machine->ForEachComponent<UQPPipeConnectionComponent>(false, [&](const UQPPipeConnectionComponent* end)
			{ numSupplies += end->IsConnected() && end->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER; });
		const TSubclassOf<UQPRecipe> recipe = machine->GetCurrentRecipe();
		EXPECT_EQ(numSupplies, recipe ? UQPRecipe::GetIngredients(recipe).Num() : 1) << machine->GetName();
		++numMachines;
	}
	EXPECT_GT(numMachines, 4);
}

TEST_F(CampFactory, PumpPreviewSaysWhereToFindDeepWater)
{
	const auto goTo = [this](const FVector& place)
	{
		FindBodyOnServer(Bench, Ann)->TeleportTo(place, FRotator::ZeroRotator);
		Bench.Settle();
	};
	goTo(FVector(-20700, 9000, 100));
	Play({{"N Water Pump"},
		{"Turn 0 -30", "This has to be placed in deep water: look at the middle of the lake with \"Press Turn 20.5 -3.7\""},
		{"Turn 0 -10", "The water is too shallow: look at the middle of the lake with \"Press Turn 20.5 -3.7\""},
		{"Turn 20.5 -3.7", "rotates it by 10 degrees\""}});
	// A shallow brook is nearer than the lake.
	goTo(FVector(-15300, 9000, 100));
	Play({{"Turn -20.5 -30", "look at the middle of the lake with \"Press Turn 159.9 -3.6\""},
		{"Turn 159.9 -3.6", "rotates it by 10 degrees\""}});
	goTo(FVector(-24700, 9000, 100));
	Play({{"Turn -159.9 -30", "look at the middle of the lake with \"Press Turn 8.5 -1.5\""},
		{"Turn 8.5 -1.5", "rotates it by 10 degrees\""}});
}
