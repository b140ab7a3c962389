#include "AkAudioDevice.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPDismantleHelpers.h"
#include "BuildingPlayers.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Common/QPConstructDisqualifier.h"
#include "Components/SplineMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildablePole.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Framework/QPGameState.h"
#include "Grove.h"
#include "InstancedSplineMeshComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "SampleContent.h"
#include "ScreenKeys.h"

#include <gtest/gtest.h>

namespace
{
	/** Ann has joined and builds without costs. She aims and clicks, and the server builds. */
	class BuildGunBeltsAndPipes : public FBuildingPlayersTest
	{
	protected:
		BuildGunBeltsAndPipes()
		{
			AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
			Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
		}

		void Hold(const TCHAR* recipe)
		{
			const TSubclassOf<UQPRecipe> type = LoadClass<UQPRecipe>(nullptr, recipe);
			GetBody(Ann)->HotKeyRecipe(type);
			ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Ann) && GetPreview(Ann)->GetRecipe() == type; }));
		}
		/** Looks at a place, waits until the preview accepts a click, and clicks. */
		void ClickAt(const FVector& place)
		{
			LookAt(Ann, place);
			Bench.Step(5);
			const bool canClick = Bench.StepUntil(
				[&]
				{
					LookAt(Ann, place);
					return GetPreview(Ann) && !GetPreview(Ann)->IsHidden() && GetPreview(Ann)->CanTakeNextBuildStep();
				},
				3);
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			GetPreview(Ann)->GetConstructDisqualifiers(reasons);
			EXPECT_TRUE(canClick) << (reasons.IsEmpty() ? "" : testing::PrintToString(reasons[0]->GetName()));
			Tap(Ann, EKeys::LeftMouseButton);
		}
		void LayTrack(const FVector& begin, const FVector& end)
		{
			const int32 numBefore = FindBuildings(Ann, Track).Num();
			if (!GetPreview(Ann))
			{
				Hold(TEXT("/Game/Railways/Recipe_BuildTrack.Recipe_BuildTrack_C"));
			}
			ClickAt(begin);
			ClickAt(end);
			ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, Track).Num() == numBefore + 1; }));
		}
		template <typename T>
		static T* FindOnly(const FNetMachine& machine)
		{
			T* found = nullptr;
			for (TActorIterator<T> it(machine.GetWorld()); it; ++it)
			{
				found = it->GetIsDismantled() ? found : *it;
			}
			return found;
		}
		AQPBuildable* Spawn(const TCHAR* type, const FVector& location, float yaw = 0.f)
		{
			return UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
				LoadClass<AQPBuildable>(nullptr, type), FTransform(FRotator(0, yaw, 0), location), Bench.Server);
		}
		static UQPFactoryConnectionComponent* FindEnd(const AActor* machine, EFactoryConnectionDirection direction)
		{
			UQPFactoryConnectionComponent* found = nullptr;
			machine->ForEachComponent<UQPFactoryConnectionComponent>(
				false, [&](UQPFactoryConnectionComponent* end) { found = end->GetDirection() == direction ? end : found; });
			return found;
		}
		/** Counts the items on belts, in other buildings and in Ann's inventory. */
		int32 CountItems(TSubclassOf<UQPItemDescriptor> item) const
		{
			int32 count = GetPockets(TEXT("Ann"))->GetNumItems(item);
			for (AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server.GetWorld()))
			{
				if (const AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(building))
				{
					for (const FConveyorBeltItem& onBelt : conveyor->GetItems())
					{
						count += onBelt.Item.GetItemClass() == item;
					}
				}
				building->ForEachComponent<UQPInventoryComponent>(
					false, [&](const UQPInventoryComponent* inventory) { count += inventory->GetNumItems(item); });
			}
			return count;
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		const TSubclassOf<UQPRecipe> Track = LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildTrack"));
	};
}

TEST_F(BuildGunBeltsAndPipes, RefusedBeltsExplainHowToMakeThemFit)
{
	const struct
	{
		/** Place of the second machine relative to the first. */
		FVector Place;
		float Yaw;
		const TCHAR* Words;
		bool CanBuild;
	} cases[] = {
		{FVector(800, 0, 0), 0, TEXT("leads from the outlet of Small Smelter 1 to the inlet of Small Smelter 2"), true},
		{FVector(800, 150, 0), 0, TEXT("there is not enough room for its bends. Build one of the two ends 2.0 m farther away"),
			false},
		{FVector(800, 0, 0), 180, TEXT("the inlet of Small Smelter faces away from the other end"), false},
	};
	const TCHAR* const type = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-400, 700, 0);
	AQPBuildable* const first = Spawn(type, place);
	Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
	for (const auto& [offset, yaw, words, canBuild] : cases)
	{
		AQPBuildable* const second = Spawn(type, place + offset, yaw);
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, first) && Bench.FindCopy(Ann, second); }));
		ClickAt(FindEnd(first, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation());
		LookAt(Ann, FindEnd(second, EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation());
		ExpectOnScreen(Bench, Ann, words);
		EXPECT_EQ(CanBuild(Ann), canBuild) << ReadScreen(Ann);
		// Starts again for the next case.
		Tap(Ann, EKeys::RightMouseButton);
		second->Destroy();
		Bench.Step(20);
	}
}

TEST_F(BuildGunBeltsAndPipes, PipesBetweenTwoOutletsSayThatNothingFlows)
{
	const TCHAR* const type = TEXT("/Game/Machines/Build_MixingPlant.Build_MixingPlant_C");
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-800, 900, 0);
	AQPBuildable* const first = Spawn(type, place);
	AQPBuildable* const second = Spawn(type, place + FVector(1600, 0, 0), 180);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, first) && Bench.FindCopy(Ann, second); }));
	const auto findOutlet = [](const AActor* machine)
	{
		const UQPPipeConnectionComponent* found = nullptr;
		machine->ForEachComponent<UQPPipeConnectionComponent>(false, [&](const UQPPipeConnectionComponent* end)
			{ found = end->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER ? end : found; });
		return found->GetConnectorLocation();
	};
	Hold(TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C"));
	ClickAt(findOutlet(first));
	LookAt(Ann, findOutlet(second));
	ExpectOnScreen(Bench, Ann, TEXT("nothing can flow between two outlets"));
}

TEST_F(BuildGunBeltsAndPipes, MachinePreviewsWarnIfNoBeltWillFit)
{
	const TCHAR* const type = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-400, 700, 0);
	AQPBuildable* const first = Spawn(type, place);
	// Place of the second machine relative to the first, and the number of wheel steps that turn it.
	const struct
	{
		FVector2D Offset;
		int32 Turns;
	} cases[] = {{{800, 0}, 0}, {{800, 150}, 0}, {{700, 300}, 0}, {{700, 300}, 3}, {{800, 600}, 0}, {{700, 500}, 9}};
	int32 numWarned = 0;
	for (const auto& [offset, turns] : cases)
	{
		SCOPED_TRACE(testing::Message() << offset.X << ", " << offset.Y << ", turned " << turns);
		Hold(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"));
		LookAt(Ann, place + FVector(offset, 0));
		Bench.Step(8);
		for (int32 turn = 0; turn < turns; ++turn)
		{
			Tap(Ann, EKeys::MouseScrollUp);
		}
		Bench.Step(16);
		const bool isWarned = ReadScreen(Ann).Contains(TEXT("too close to the outlet of Small Smelter for a belt"));
		numWarned += isWarned;
		const FTransform stand = GetPreview(Ann)->GetActorTransform();
		AQPBuildable* const second = Spawn(type, stand.GetLocation(), float(stand.Rotator().Yaw));
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, first) && Bench.FindCopy(Ann, second); }));
		Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
		ClickAt(FindEnd(first, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation());
		LookAt(Ann, FindEnd(second, EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation());
		ExpectOnScreen(Bench, Ann, TEXT("the inlet of Small Smelter"));
		EXPECT_EQ(ReadScreen(Ann).Contains(TEXT("not enough room for its bends")), isWarned) << ReadScreen(Ann);
		second->Destroy();
		Bench.Step(20);
	}
	EXPECT_GT(numWarned, 0);
	EXPECT_LT(numWarned, int32(std::size(cases)));
}

TEST_F(BuildGunBeltsAndPipes, MachinesWarnThatLeftoverBeltsAreNotConnected)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	const TCHAR* const type = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildable* const first = Spawn(type, feet + FVector(-500, 700, 0));
	AQPBuildable* const second = Spawn(type, feet + FVector(500, 700, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, first) && Bench.FindCopy(Ann, second); }));
	Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
	ClickAt(FindEnd(first, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation());
	ClickAt(FindEnd(second, EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation());
	ASSERT_TRUE(Bench.StepUntil([&] { return FindEnd(second, EFactoryConnectionDirection::FCD_INPUT)->IsConnected(); }));
	IQPDismantleInterface::Execute_Dismantle(second);
	Bench.Step(64);

	const TCHAR* const recipe = TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C");
	Hold(recipe);
	LookAt(Ann, feet + FVector(500, 700, 0));
	ExpectOnScreen(Bench, Ann, TEXT("touches the outlet of Slow Belt but will not connect to it"));
	ClickAt(feet + FVector(500, 700, 0));
	const TSubclassOf<UQPRecipe> smelter = LoadClass<UQPRecipe>(nullptr, recipe);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, smelter).Num() == 2; }));
	Tap(Ann, EKeys::Q);
	Bench.Step(32);
	AQPBuildable* const third = FindBuildings(Bench.Server, smelter).Last();
	ASSERT_NO_FATAL_FAILURE(OpenThing(Bench, Ann, third));
	ChooseOnScreen(Bench, Ann, TEXT("Make"), TEXT("Iron Ingot"));
	ExpectOnScreen(Bench, Ann, TEXT("the belt that ends at the inlet is not connected"));
}

TEST_F(BuildGunBeltsAndPipes, SorterPreviewNamesTheBeltThatWillNotConnect)
{
	const FVector middle = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	const TCHAR* const smelter = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	AQPBuildable* const things[] = {Spawn(smelter, middle - FVector(800, 0, 0)),
		Spawn(TEXT("/Game/Conveyors/Build_Splitter.Build_Splitter_C"), middle + FVector(0, 0, 100)),
		Spawn(smelter, middle + FVector(800, 0, 0))};
	for (const int32 from : {0, 1})
	{
		UQPFactoryConnectionComponent* outlet = nullptr;
		things[from]->ForEachComponent<UQPFactoryConnectionComponent>(
			false, [&](UQPFactoryConnectionComponent* end) { outlet = end->GetConnectorNormal().X > 0.9 ? end : outlet; });
		ASSERT_TRUE(
			UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt")),
				outlet, FindEnd(things[from + 1], EFactoryConnectionDirection::FCD_INPUT)));
	}
	Bench.Step(8);
	IQPDismantleInterface::Execute_Dismantle(things[1]);
	Bench.Step(64);
	Hold(TEXT("/Game/Conveyors/Recipe_BuildSorter.Recipe_BuildSorter_C"));
	LookAt(Ann, middle - FVector(40, 0, 0));
	ExpectOnScreen(Bench, Ann, TEXT("connects to the outlet of Slow Belt"));
	ExpectOnScreen(Bench, Ann, TEXT("touches the inlet of Slow Belt but will not connect to it"));
}

TEST_F(BuildGunBeltsAndPipes, MachineWindowNamesTheItemThatBlocksASharedBelt)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildable* const box =
		Spawn(TEXT("/Game/Machines/Build_SmallContainer.Build_SmallContainer_C"), feet + FVector(-900, 700, 0));
	auto* const press = Cast<AQPBuildableManufacturer>(
		Spawn(TEXT("/Game/Machines/Build_TwoBeltPress.Build_TwoBeltPress_C"), feet + FVector(500, 700, 0)));
	press->SetRecipe(FindRecipe(TEXT("Recipe_JoinFrame")));
	Bench.Step(8);
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	press->GetInputInventory()->AddStack(FInventoryStack(100, plate), true);
	box->FindComponentByClass<UQPInventoryComponent>()->AddStack(FInventoryStack(100, plate), true);
	ASSERT_TRUE(UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(LoadSample<AQPBuildable>(TEXT("Conveyors/Build_FastBelt")),
		FindEnd(box, EFactoryConnectionDirection::FCD_OUTPUT), FindEnd(press, EFactoryConnectionDirection::FCD_INPUT)));
	Bench.Step(128);
	ASSERT_NO_FATAL_FAILURE(OpenThing(Bench, Ann, press));
	ExpectOnScreen(Bench, Ann, TEXT("Waits for 4 Iron Screw, but the belt brings more Iron Plate than fits in"));
}

TEST_F(BuildGunBeltsAndPipes, MachinesWarnThatLeftoverPipesAreNotConnected)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoPower(true);
	const FVector middle = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	const auto spawn = [&](const TCHAR* name, const FVector& place) { return Spawn(name, middle + place); };
	AQPBuildable* const things[] = {spawn(TEXT("/Game/Pipes/Build_PipeCross.Build_PipeCross_C"), {-1300, 100, 100}),
		spawn(TEXT("/Game/Pipes/Build_PipeCross.Build_PipeCross_C"), {-600, 100, 100}),
		spawn(TEXT("/Game/Machines/Build_MixingPlant.Build_MixingPlant_C"), {400, 0, 0})};
	const auto findEnd = [](const AActor* thing, double way)
	{
		UQPPipeConnectionComponent* found = nullptr;
		thing->ForEachComponent<UQPPipeConnectionComponent>(
			false, [&](UQPPipeConnectionComponent* end) { found = end->GetConnectorNormal().X * way > 0.9 ? end : found; });
		return found;
	};
	for (const int32 from : {0, 1})
	{
		ASSERT_TRUE(UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
			LoadSample<AQPBuildable>(TEXT("Pipes/Build_Pipe")), findEnd(things[from], 1), findEnd(things[from + 1], -1)));
	}
	Bench.Step(8);
	IQPDismantleInterface::Execute_Dismantle(things[1]);
	IQPDismantleInterface::Execute_Dismantle(things[2]);
	Bench.Step(64);
	Hold(TEXT("/Game/Pipes/Recipe_BuildPipeCross.Recipe_BuildPipeCross_C"));
	LookAt(Ann, middle + FVector(-740, 100, 100));
	ExpectOnScreen(Bench, Ann, TEXT("touches another Pipe but will not connect to it"));

	const TCHAR* const recipe = TEXT("/Game/Recipes/Recipe_BuildMixingPlant.Recipe_BuildMixingPlant_C");
	Hold(recipe);
	for (int32 frame = 0; frame < 16; ++frame)
	{
		LookAt(Ann, middle + FVector(400, 0, 0));
		Bench.Step();
	}
	ExpectOnScreen(Bench, Ann, TEXT("touches Pipe but will not connect to it"));
	ClickAt(middle + FVector(400, 0, 0));
	const TSubclassOf<UQPRecipe> plant = LoadClass<UQPRecipe>(nullptr, recipe);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, plant).Num() == 1; }));
	Tap(Ann, EKeys::Q);
	Bench.Step(32);
	ASSERT_NO_FATAL_FAILURE(OpenThing(Bench, Ann, FindBuildings(Bench.Server, plant)[0]));
	ChooseOnScreen(Bench, Ann, TEXT("Make"), TEXT("Poured Concrete"));
	ExpectOnScreen(Bench, Ann, TEXT("the pipe that ends here is not connected"));
}

TEST_F(BuildGunBeltsAndPipes, SayWhatTheyCostByLengthAndWhatIsMissing)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	UQPInventoryComponent* const pockets = GetPockets(TEXT("Ann"));
	pockets->Empty();
	const TSubclassOf<UQPRecipe> wire = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	const FItemAmount price = UQPRecipe::GetIngredients(wire)[0]; // for each meter
	pockets->AddStack(FInventoryStack(4 * price.Amount, price.ItemClass));
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const TCHAR* const type = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	AQPBuildable* const machines[] = {Spawn(type, feet + FVector(500, -500, 0)), Spawn(type, feet + FVector(500, 500, 0))};
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, machines[0]) && Bench.FindCopy(Ann, machines[1]); }));
	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	LookAt(Ann, machines[0]->GetComponentsBoundingBox().GetCenter());
	ExpectOnScreen(
		Bench, Ann, *FString::Printf(TEXT("Power Line for %d Iron Screw per 1 m (you have enough for 4 m)"), price.Amount));
	ClickAt(machines[0]->GetComponentsBoundingBox().GetCenter());
	LookAt(Ann, machines[1]->GetComponentsBoundingBox().GetCenter());
	ExpectOnScreen(
		Bench, Ann, *FString::Printf(TEXT("Power Line for %d Iron Screw (you have %d)"), 10 * price.Amount, 4 * price.Amount));
	ExpectOnScreen(
		Bench, Ann, *FString::Printf(TEXT("You do not have enough materials: missing %d Iron Screw"), 6 * price.Amount));
}

/** The second request reaches the server before Ann sees the new building. The previews of these buildings have other previews as parts. */
TEST_F(BuildGunBeltsAndPipes, ADoubleClickIsNotReportedAsARefusedBuilding)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const TPair<const TCHAR*, FVector> cases[] = {
		{TEXT("Recipes/Recipe_BuildLowPole"), FVector(600, 0, 0)}, {TEXT("Railways/Recipe_BuildStation"), FVector(0, 1500, 0)}};
	for (const auto& [name, way] : cases)
	{
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(name);
		Hold(*recipe->GetPathName());
		LookAt(Ann, place + way);
		Bench.Step(30);
		ClickAt(place + way);
		Tap(Ann, EKeys::LeftMouseButton);
		Bench.Step(64);
		EXPECT_EQ(FindBuildings(Ann, recipe).Num(), 1) << FString(name);
		EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("was not built"))) << ReadScreen(Ann);
	}
}

/** A pole has to stand on something. */
TEST_F(BuildGunBeltsAndPipes, ADoubleClickOnAPoleAddsNoSecondPole)
{
	const TSubclassOf<UQPRecipe> pole = FindRecipe(TEXT("Recipe_BuildLowPole"));
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 0, 0);
	Place(pole, place);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindBuildings(Ann, pole).IsEmpty(); }));
	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	ClickAt(place + FVector(0, 0, 390));
	Bench.Step(10);
	Tap(Ann, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_EQ(FindBuildings(Bench.Server, pole).Num(), 1);
	EXPECT_FALSE(CanBuild(Ann));
	ClickAt(place + FVector(0, 600, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, pole).Num() == 2; }));
}

/** A switch that is connected to itself would always be on, and would accept no other wire. */
TEST_F(BuildGunBeltsAndPipes, ADoubleClickJoinsNoSwitchToItself)
{
	const TSubclassOf<UQPRecipe> wire = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	const TSubclassOf<UQPRecipe> powerSwitch = FindRecipe(TEXT("Recipe_BuildPowerSwitch"));
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 0, 0);
	Place(powerSwitch, place);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindBuildings(Ann, powerSwitch).IsEmpty(); }));
	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	ClickAt(FindBuildings(Ann, powerSwitch)[0]->GetComponentsBoundingBox().GetCenter());
	Bench.Step(10);
	Tap(Ann, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_TRUE(FindBuildings(Bench.Server, wire).IsEmpty());
	ClickAt(place + FVector(0, 600, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, wire).Num() == 1; }));
}

TEST_F(BuildGunBeltsAndPipes, ADoubleClickRunsNoLiftIntoTheGround)
{
	const TSubclassOf<UQPRecipe> lift = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildLift"));
	const FVector foot = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(700, 0, 0);
	Hold(TEXT("/Game/Conveyors/Recipe_BuildLift.Recipe_BuildLift_C"));
	ClickAt(foot);
	Bench.Step(10);
	Tap(Ann, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_TRUE(FindBuildings(Bench.Server, lift).IsEmpty()) << ReadScreen(Ann);
	LookAt(Ann, foot - FVector(0, 0, 1400));
	Bench.Step(10);
	EXPECT_FALSE(CanBuild(Ann)) << "below the ground";
	ClickAt(foot + FVector(0, 0, 500));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, lift).Num() == 1; }));
}

TEST_F(BuildGunBeltsAndPipes, LiftPreviewsNameTheConnectedMachineOnce)
{
	AQPBuildable* const smelter = Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"),
		GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter); }));
	Hold(TEXT("/Game/Conveyors/Recipe_BuildLift.Recipe_BuildLift_C"));
	LookAt(Ann, FindEnd(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation());
	ExpectOnScreen(Bench, Ann, TEXT("connects to the outlet of Small Smelter 1; carries items up"));
}

TEST_F(BuildGunBeltsAndPipes, LiftsCarryItemsDownIfTheirBuilderWants)
{
	const TSubclassOf<UQPRecipe> lift = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildLift"));
	Hold(TEXT("/Game/Conveyors/Recipe_BuildLift.Recipe_BuildLift_C"));
	GetBody(Ann)->GetBuildGun()->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Conveyors/Mode_LiftDown")));
	const FVector foot = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	ClickAt(foot);
	ClickAt(foot + FVector(0, 0, 600));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, lift).Num() == 1; }));
	const AQPBuildableConveyorLift* const built = CastChecked<AQPBuildableConveyorLift>(FindBuildings(Ann, lift)[0]);
	EXPECT_TRUE(built->GetIsReversed());

	// The upper end of the lift carries a splitter.
	Hold(TEXT("/Game/Conveyors/Recipe_BuildSplitter.Recipe_BuildSplitter_C"));
	ClickAt(built->GetConnection0()->GetConnectorLocation());
	const TSubclassOf<UQPRecipe> splitter = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSplitter"));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, splitter).Num() == 1; }));
}

/** Ben watches Ann, and sees how long and how high her line will be. */
TEST_F(BuildGunBeltsAndPipes, PreviewsAreShownToOtherPlayers)
{
	// On a bad connection, the server does not know Ann's aim exactly when she clicks.
	constexpr double Tolerance = 50;
	const FNetMachine& ben = Join(TEXT("Ben"));
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-500, 900, 0);
	AQPBuildable* const smelter = Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"), place);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter) && Bench.FindCopy(ben, smelter); }));
	const auto getShape = [](const AQPHologram* preview)
	{
		FBox box(ForceInit);
		preview->ForEachComponent<UStaticMeshComponent>(false, [&](const UStaticMeshComponent* mesh)
			{ box += mesh->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG) ? mesh->Bounds.GetBox() : FBox(ForceInit); });
		return box;
	};
	const FVector outlet = FindEnd(smelter, EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation();
	const struct
	{
		const TCHAR* Recipe;
		FVector Start;
		FVector End;
	} cases[] = {{TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"), outlet, place + FVector(1800, 0, 0)},
		{TEXT("/Game/Conveyors/Recipe_BuildLift.Recipe_BuildLift_C"), outlet, outlet + FVector(0, 0, 800)},
		{TEXT("/Game/Conveyors/Recipe_BuildBeltPole.Recipe_BuildBeltPole_C"), place + FVector(800, 0, 0),
			place + FVector(800, 0, 300)}};
	for (const auto& [recipe, start, end] : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(recipe)));
		Hold(recipe);
		const auto expectSeen = [&](const FVector& aim)
		{
			LookAt(Ann, aim);
			Bench.Step(10);
			const auto isSame = [&](const AQPHologram* preview)
			{
				const FBox shape = getShape(GetPreview(Ann));
				const FBox seen = getShape(preview);
				return preview->GetRecipe() == GetPreview(Ann)->GetRecipe() && seen.Min.Equals(shape.Min, Tolerance) &&
					   seen.Max.Equals(shape.Max, Tolerance);
			};
			EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPHologram>(ben).ContainsByPredicate(isSame); }));
		};
		expectSeen(start);
		ClickAt(start);
		// Until the server knows of the click, the first end of its preview follows Ann's aim.
		const auto isChanged = [](const AQPHologram* preview) { return preview->IsChanged(); };
		EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPHologram>(Bench.Server).ContainsByPredicate(isChanged); }));
		expectSeen(end);
		Tap(Ann, EKeys::RightMouseButton);
	}
}

/** The hole moves to a place on the floor's grid, but its builder still looks where she clicked. */
TEST_F(BuildGunBeltsAndPipes, LiftsAndPipesConnectToAHoleThatWasJustBuilt)
{
	const FVector floor = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(800, 0, 0);
	Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor")), floor);
	const struct
	{
		const TCHAR* Hole;
		const TCHAR* Line;
		const TCHAR* Words;
		FVector Place;
	} cases[] = {{TEXT("/Game/Building/Recipe_LiftHole.Recipe_LiftHole_C"),
					 TEXT("/Game/Conveyors/Recipe_BuildLift.Recipe_BuildLift_C"), TEXT("connects to Lift Hole"), {-30, -240, 50}},
		{TEXT("/Game/Building/Recipe_PipeHole.Recipe_PipeHole_C"), TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C"),
			TEXT("connects to Pipe Hole"), {-30, 240, 50}}};
	for (const auto& [hole, line, words, place] : cases)
	{
		Hold(hole);
		ClickAt(floor + place);
		const TSubclassOf<UQPRecipe> recipe = LoadClass<UQPRecipe>(nullptr, hole);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, recipe).Num() == 1; }));
		Ann.Do([] { FAkAudioDevice::Get()->ClearRecords(); });
		Hold(line);
		ExpectOnScreen(Bench, Ann, words);
		Bench.Step(20);
		const auto isSnap = [](const FAkRecord& record) { return record.Name == TEXT("Sound_PreviewSnaps"); };
		EXPECT_EQ(Ann.Do([&] { return FAkAudioDevice::Get()->GetRecords().FilterByPredicate(isSnap).Num(); }), 1);
	}
}

/** A stand at the start would hold the other end of the tube, which could not be connected to anything else. */
TEST_F(BuildGunBeltsAndPipes, ADoubleClickBuildsNoStandAtTheStartOfATube)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	const TCHAR* const type = TEXT("/Game/Pipes/Build_TubeEntrance.Build_TubeEntrance_C");
	AQPBuildable* const ends[] = {Spawn(type, place - FVector(800, 0, 0)), Spawn(type, place + FVector(800, 0, 0), 180)};
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, ends[0]) && Bench.FindCopy(Ann, ends[1]); }));
	Hold(TEXT("/Game/Pipes/Recipe_BuildTube.Recipe_BuildTube_C"));
	ClickAt(ends[0]->GetComponentsBoundingBox().GetCenter());
	Bench.Step(10);
	Tap(Ann, EKeys::LeftMouseButton);
	ClickAt(ends[1]->GetComponentsBoundingBox().GetCenter());
	const TSubclassOf<UQPRecipe> tube = LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildTube"));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, tube).Num() == 1; })) << ReadScreen(Ann);
}

/** Players who ride through the tube would fall out there. */
TEST_F(BuildGunBeltsAndPipes, DismantlingATubeBoosterWarnsOfAGap)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	const TCHAR* const type = TEXT("/Game/Pipes/Build_TubeEntrance.Build_TubeEntrance_C");
	AQPBuildable* const ends[] = {Spawn(type, place - FVector(1500, 0, 0)), Spawn(type, place + FVector(1500, 0, 0), 180)};
	ASSERT_TRUE(UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(LoadSample<AQPBuildable>(TEXT("Pipes/Build_Tube")),
		ends[0]->FindComponentByClass<UQPPipeConnectionComponentBase>(),
		ends[1]->FindComponentByClass<UQPPipeConnectionComponentBase>()));
	const TSubclassOf<UQPRecipe> booster = LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildTubeBooster"));
	Hold(TEXT("/Game/Pipes/Recipe_BuildTubeBooster.Recipe_BuildTubeBooster_C"));
	for (int32 click = 0; click < 2; ++click)
	{
		ClickAt(place + FVector(0, 0, 150));
		Bench.Step(10);
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, booster).Num() == 1; })) << ReadScreen(Ann);
	const auto isTubeShown = [](const AQPBuildEffectActor* effect)
	{ return effect->FindComponentByClass<USplineMeshComponent>() != nullptr; };
	EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPBuildEffectActor>(Ann).ContainsByPredicate(isTubeShown); }))
		<< "both halves appear with the booster";
	Tap(Ann, EKeys::F);
	LookAt(Ann, place + FVector(0, 0, 150));
	ExpectOnScreen(Bench, Ann, TEXT("Dismantles: Tube Booster"));
	ExpectOnScreen(Bench, Ann, TEXT("the tube will have a gap there"));
}

/** From the second click on, Ann aims at the building that she has just placed. */
TEST_F(BuildGunBeltsAndPipes, RepeatedClicksBuildOnlyOneBuilding)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	AQPBuildable* const floor = Spawn(TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"), place);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, floor); }));
	for (const auto& [recipe, aside] : {TPair<const TCHAR*, double>(TEXT("/Game/Building/Recipe_Beam.Recipe_Beam_C"), -200),
			 {TEXT("/Game/Pipes/Recipe_BuildTubeEntrance.Recipe_BuildTubeEntrance_C"), 200}})
	{
		Hold(recipe);
		for (int32 click = 0; click < 6; ++click)
		{
			LookAt(Ann, place + FVector(aside, 0, 50));
			Bench.Step(20);
			Tap(Ann, EKeys::LeftMouseButton);
		}
		Bench.Step(20);
		EXPECT_EQ(FindPlaces(Bench.Server, LoadClass<UQPRecipe>(nullptr, recipe)).Num(), 1) << FString(recipe);
	}
}

/** The end of the beam snaps to a grid, which must not turn with the beam. Otherwise, the preview would not even stand still. */
TEST_F(BuildGunBeltsAndPipes, FreeBeamsPointWhereThePlayerAims)
{
	Hold(TEXT("/Game/Building/Recipe_Beam.Recipe_Beam_C"));
	GetBody(Ann)->GetBuildGun()->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_Free")));
	ClickAt(GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0));
	Bench.Step(5);
	const FVector start = GetPreview(Ann)->GetActorLocation();
	for (const FVector& aim : {FVector(400, 100, 0), FVector(200, 300, 0), FVector(-300, 200, 0), FVector(-400, -100, 0)})
	{
		LookAt(Ann, start + aim);
		Bench.Step(10);
		EXPECT_TRUE(GetPreview(Ann)->GetActorForwardVector().Equals(aim.GetSafeNormal(), 0.01)) << aim.X;
	}
}

TEST_F(BuildGunBeltsAndPipes, RepeatedClicksBuildOnlyOneTubeFork)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 700, 0);
	AQPBuildable* const floor = Spawn(TEXT("/Game/Building/Build_HallFloor.Build_HallFloor_C"), place);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, floor); }));
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildTubeFork"));
	Hold(*recipe->GetPathName());
	// At the side of the floor, the new fork is between Ann and her aim.
	ClickAt(place + FVector(0, -400, 20));
	for (int32 click = 0; click < 4; ++click)
	{
		Bench.Step(20);
		Tap(Ann, EKeys::LeftMouseButton);
	}
	ASSERT_EQ(FindBuildings(Bench.Server, recipe).Num(), 1);

	// Once she aims at another part of the fork, she can extend it.
	ClickAt(FindBuildings(Bench.Server, recipe)[0]->GetActorLocation() + FVector(100, 0, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, recipe).Num() == 2; })) << ReadScreen(Ann);
	TArray<UQPPipeConnectionComponentBase*> ends;
	FindBuildings(Bench.Server, recipe)[0]->GetComponents(ends);
	EXPECT_TRUE(ends.ContainsByPredicate([](const UQPPipeConnectionComponentBase* end) { return end->IsConnected(); }));
}

TEST_F(BuildGunBeltsAndPipes, RepeatedClicksAddOnlyOnePipeAttachment)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 1000, 100);
	const auto findEnd = [](const AActor* thing, double way)
	{
		UQPPipeConnectionComponentBase* found = nullptr;
		thing->ForEachComponent<UQPPipeConnectionComponentBase>(
			false, [&](UQPPipeConnectionComponentBase* end) { found = end->GetConnectorNormal().X * way > 0.9 ? end : found; });
		return found;
	};
	const struct
	{
		const TCHAR* End;
		const TCHAR* Pipe;
		const TCHAR* Thing;
	} cases[] = {{TEXT("/Game/Pipes/Build_TubeEntrance.Build_TubeEntrance_C"), TEXT("Pipes/Build_Tube"), TEXT("TubeBooster")},
		{TEXT("/Game/Pipes/Build_PipeCross.Build_PipeCross_C"), TEXT("Pipes/Build_Pipe"), TEXT("PipeBooster")},
		{TEXT("/Game/Pipes/Build_PipeCross.Build_PipeCross_C"), TEXT("Pipes/Build_Pipe"), TEXT("PipeCross")}};
	for (const auto& [type, pipe, name] : cases)
	{
		AQPBuildable* const ends[] = {Spawn(type, place - FVector(2500, 0, 0)), Spawn(type, place + FVector(2500, 0, 0), 180)};
		const FVector from = findEnd(ends[0], 1)->GetComponentLocation();
		AQPBuildable* const line = UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(
			LoadSample<AQPBuildable>(pipe), findEnd(ends[0], 1), findEnd(ends[1], -1));
		ASSERT_TRUE(line && Bench.StepUntil([&] { return Bench.FindCopy(Ann, line) != nullptr; })) << FString(name);
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(*(FString(TEXT("Pipes/Recipe_Build")) + name));
		const int32 numBefore = FindBuildings(Bench.Server, recipe).Num();
		Hold(*recipe->GetPathName());
		for (int32 click = 0; click < 6; ++click)
		{
			LookAt(Ann, FVector(place.X - 300, from.Y, from.Z));
			Bench.Step(20);
			Tap(Ann, EKeys::LeftMouseButton);
		}
		Bench.Step(20);
		EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), numBefore + 1) << FString(name);
		for (TActorIterator<AQPBuildable> it(Bench.Server.GetWorld()); it; ++it)
		{
			it->Destroy();
		}
		Bench.Step(20);
	}
}

TEST_F(BuildGunBeltsAndPipes, ADoubleClickStartsARoadWithoutBuildingIt)
{
	const TSubclassOf<UQPRecipe> road = LoadSample<UQPRecipe>(TEXT("Building/Recipe_Road"));
	const FVector begin = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-800, 700, 0);
	const auto hasRoads = [&](int32 count) { return FindBuildings(Bench.Server, road).Num() == count; };
	Hold(TEXT("/Game/Building/Recipe_Road.Recipe_Road_C"));
	ClickAt(begin);
	ClickAt(begin + FVector(800, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return hasRoads(1); }));
	// The next road continues there. Some players hold the button while they build, and release it at the end.
	for (const bool areDrawn : {true, false})
	{
		SetOption(Ann, TEXT("QP.UsingOnReleaseBuilding"), areDrawn);
		const int32 before = areDrawn ? 1 : 2;
		ClickAt(begin + FVector(800 * before, 0, 0));
		Tap(Ann, EKeys::LeftMouseButton);
		Bench.Step(30);
		EXPECT_TRUE(hasRoads(before)) << areDrawn;
		ClickAt(begin + FVector(800 * (before + 1), 0, 0));
		EXPECT_TRUE(Bench.StepUntil([&] { return hasRoads(before + 1); })) << areDrawn;
	}
}

/** The server disconnects clients that send such long lines. */
TEST_F(BuildGunBeltsAndPipes, RoadsAndBridgesCannotEndVeryFarFromTheirStart)
{
	const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	const FVector begin(30000, 0, 3000);
	const FVector end = begin + FVector(160000, 0, 0);
	const FVector ahead(800, 0, 0);
	for (const FVector& place : {begin, end})
	{
		Place(floor, place);
		Place(floor, place + ahead);
	}
	const auto sendTo = [&](const FVector& place)
	{
		FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(place + FVector(0, 0, 200));
		Bench.Settle();
	};
	for (const TCHAR* const recipe : {TEXT("/Game/Building/Recipe_Road.Recipe_Road_C"),
			 TEXT("/Game/Railways/Recipe_BuildTrackBridge.Recipe_BuildTrackBridge_C")})
	{
		sendTo(begin);
		Hold(recipe);
		ClickAt(begin + ahead + FVector(0, 0, 50));
		sendTo(end);
		LookAt(Ann, end + ahead + FVector(0, 0, 50));
		Bench.Step(20);
		EXPECT_FALSE(CanBuild(Ann));
		Tap(Ann, EKeys::LeftMouseButton);
		Bench.Settle();
		ASSERT_TRUE(FindOnServer(TEXT("Ann")));
	}
}

TEST_F(BuildGunBeltsAndPipes, AnotherEndCanBeChosenAfterAClickTooFarAway)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-400, 700, 0);
	const TCHAR* const type = TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C");
	AQPBuildable* const machines[] = {Spawn(type, place), Spawn(type, place + FVector(800, 0, 0))};
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, machines[0]) && Bench.FindCopy(Ann, machines[1]); }));
	Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
	ClickAt(FindEnd(machines[0], EFactoryConnectionDirection::FCD_OUTPUT)->GetConnectorLocation());
	ClickAt(place + FVector(6500, 1500, 0));
	ExpectOnScreen(Bench, Ann, TEXT("lets you choose another end"));
	const FVector inlet = FindEnd(machines[1], EFactoryConnectionDirection::FCD_INPUT)->GetConnectorLocation();
	ClickAt(inlet);
	ClickAt(inlet);
	const TSubclassOf<UQPRecipe> belt = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSlowBelt"));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, belt).Num() == 1; })) << ReadScreen(Ann);
}

TEST_F(BuildGunBeltsAndPipes, WiresCostOnlyWhatIsBuilt)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	const TSubclassOf<UQPRecipe> pole = FindRecipe(TEXT("Recipe_BuildLowPole"));
	const TSubclassOf<UQPRecipe> wire = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	UQPInventoryComponent* const pockets = GetPockets(TEXT("Ann"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(50, screw));
	pockets->AddStack(FInventoryStack(50, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
	const FVector middle = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(700, 0, 0);
	const FVector top(0, 0, 390);
	const FVector aside(0, 500, 0);
	Place(pole, middle - aside);
	Place(pole, middle + aside);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, pole).Num() == 2; }));
	// Counts the screws that Ann has, and those that all buildings would give back.
	const auto countScrews = [&]
	{
		TArray<AActor*> buildings(FindBuildings(Bench.Server, pole));
		buildings.Append(FindBuildings(Bench.Server, wire));
		TArray<FInventoryStack> refund;
		FDismantleHelpers::AppendRefunds(buildings, false, refund);
		int32 count = pockets->GetNumItems(screw);
		for (const FInventoryStack& stack : refund)
		{
			count += stack.Item.GetItemClass() == screw ? stack.NumItems : 0;
		}
		return count;
	};
	const int32 numScrews = countScrews();

	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	ClickAt(middle - aside + top);
	LookAt(Ann, middle);
	ASSERT_TRUE(
		Bench.StepUntil([&] { return CanBuild(Ann) && FVector::Dist2D(GetPreview(Ann)->GetActorLocation(), middle) < 100; }));
	ClickAt(middle + aside + top);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, wire).Num() == 1; }));
	EXPECT_EQ(FindBuildings(Bench.Server, pole).Num(), 2) << "no pole where she aimed before";
	EXPECT_EQ(countScrews(), numScrews);

	Hold(TEXT("/Game/Recipes/Recipe_BuildLowPole.Recipe_BuildLowPole_C"));
	AQPBuildableWire* const whole = CastChecked<AQPBuildableWire>(FindBuildings(Bench.Server, wire)[0]);
	const FVector onWire = (whole->GetConnectionLocation(0) + whole->GetConnectionLocation(1)) / 2;
	const auto isWireOutlined = [&]
	{
		LookAt(Ann, onWire);
		return IsOutlined(Ann, whole);
	};
	EXPECT_TRUE(Bench.StepUntil(isWireOutlined));
	LookAt(Ann, middle + FVector(200, 0, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsOutlined(Ann, whole); }));
	ClickAt(onWire);
	ClickAt(middle + FVector(200, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, wire).Num() == 2 && FindBuildings(Ann, pole).Num() == 3; }));
	EXPECT_EQ(countScrews(), numScrews) << "she gets the old wire back";
}

/** Sockets are small. Players who aimed beside one used to get a second socket in the same place, without power. */
TEST_F(BuildGunBeltsAndPipes, WiresAimedBesideASocketConnectToIt)
{
	const FVector foot = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 0, 0);
	Place(LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallWall")), foot);
	AQPBuildable* const socket =
		Spawn(TEXT("/Game/Power/Build_DoubleWallSocket.Build_DoubleWallSocket_C"), foot + FVector(0, 0, 200));
	AQPBuildable* const smelter =
		Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"), foot + FVector(-400, 700, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, socket) && Bench.FindCopy(Ann, smelter); }));
	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	ClickAt(smelter->GetComponentsBoundingBox().GetCenter());
	ClickAt(foot + FVector(-10, 30, 220));
	const TSubclassOf<UQPRecipe> wire = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, wire).Num() == 1; }));
	EXPECT_EQ(CastChecked<AQPBuildableWire>(FindBuildings(Bench.Server, wire)[0])->GetConnection(1)->GetOwner(), socket);
	EXPECT_TRUE(FindBuildings(Bench.Server, FindRecipe(TEXT("Recipe_BuildWallSocket"))).IsEmpty());
}

/** If the socket grew while it is aimed at, a player who aims at its center would miss it in every other frame. */
TEST_F(BuildGunBeltsAndPipes, SocketsKeepTheirSizeWhilePlacingAWire)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 0, 200);
	AQPBuildable* const socket = Spawn(TEXT("/Game/Power/Build_WallSocket.Build_WallSocket_C"), place);
	const FBox box = socket->GetComponentsBoundingBox();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, socket) != nullptr; }));
	Hold(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"));
	LookAt(Ann, place);
	ExpectOnScreen(Bench, Ann, TEXT("connects to Wall Socket"));
	Bench.Step(16);
	EXPECT_EQ(socket->GetComponentsBoundingBox().Max, box.Max);
	EXPECT_EQ(Bench.FindCopy(Ann, socket)->GetComponentsBoundingBox().Max, box.Max);
	EXPECT_TRUE(IsOutlined(Ann, socket));
	LookAt(Ann, place + FVector(0, 600, -200));
	EXPECT_TRUE(Bench.StepUntil([&] { return !IsOutlined(Ann, socket); }));
}

TEST_F(BuildGunBeltsAndPipes, BeltMatchesThePreviewAndKeepsItemsWhenReplaced)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildable* const smelter =
		Spawn(TEXT("/Game/Machines/Build_SmallSmelter.Build_SmallSmelter_C"), feet + FVector(-900, -600, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter); }));
	UQPFactoryConnectionComponent* const output = FindEnd(smelter, EFactoryConnectionDirection::FCD_OUTPUT);

	Hold(TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C"));
	ClickAt(output->GetConnectorLocation());
	const FVector corner = feet + FVector(400, 1200, 0);
	ClickAt(corner);
	// This click sets the height of the pole.
	ClickAt(corner + FVector(0, 0, 190));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindOnly<AQPBuildableConveyorBelt>(Ann) && FindOnly<AQPBuildablePole>(Ann); }));

	for (const FNetMachine* const machine : {&Bench.Server, &Ann})
	{
		const AQPBuildableConveyorBelt* const belt = FindOnly<AQPBuildableConveyorBelt>(*machine);
		const AQPBuildablePole* const pole = FindOnly<AQPBuildablePole>(*machine);
		ASSERT_TRUE(belt && pole);
		EXPECT_EQ(pole->GetPoleHeight(), 200);
		EXPECT_TRUE(
			pole->GetSnapConnection()->GetComponentLocation().Equals(belt->GetSplineConnection1()->GetComponentLocation(), 1));
		EXPECT_TRUE(belt->GetSplineConnection0()->GetComponentLocation().Equals(output->GetConnectorLocation(), 1));
	}
	AQPBuildableConveyorBelt* const slow = FindOnly<AQPBuildableConveyorBelt>(Bench.Server);
	EXPECT_EQ(output->GetConnection(), slow->GetSplineConnection0());
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(Bench.Server.GetWorld());
	EXPECT_EQ(statistics->Stat_GetNumActorsBuilt_Current(slow->GetClass()), 1);
	EXPECT_EQ(statistics->Stat_GetNumActorsBuilt_Current(FindOnly<AQPBuildablePole>(Bench.Server)->GetClass()), 1);

	// Items lie on the belt while a faster belt replaces it, and while a splitter is added and removed.
	constexpr int32 NumItems = 9;
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	GetPockets(TEXT("Ann"))->Empty();
	TArray<FConveyorBeltItem> items;
	for (int32 index = 0; index < NumItems; ++index)
	{
		items.Emplace(FInventoryItem(plate), slow->GetLength() - 50 - float(index) * 130);
	}
	slow->SetItems(items);
	FVector middle;
	FVector nearEnd;
	FVector direction;
	slow->GetLocationAndDirectionAtOffset(slow->GetLength() / 2, middle, direction);
	slow->GetLocationAndDirectionAtOffset(slow->GetLength() * 0.8f, nearEnd, direction);
	const UClass* const slowClass = slow->GetClass();
	Hold(TEXT("/Game/Conveyors/Recipe_BuildFastBelt.Recipe_BuildFastBelt_C"));
	ClickAt(middle);
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			const AQPBuildableConveyorBelt* const belt = FindOnly<AQPBuildableConveyorBelt>(Ann);
			return belt && belt->GetClass() != slowClass;
		}));
	EXPECT_EQ(CountItems(plate), NumItems);
	Bench.Step(30);

	Hold(TEXT("/Game/Conveyors/Recipe_BuildSplitter.Recipe_BuildSplitter_C"));
	ClickAt(nearEnd);
	const TSubclassOf<UQPRecipe> splitter = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSplitter"));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, splitter).Num() == 1; }));
	EXPECT_EQ(CountItems(plate), NumItems);
	Bench.Step(60);
	Tap(Ann, EKeys::F);
	LookAt(Ann, nearEnd);
	Bench.Step(30);
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, splitter).IsEmpty(); }));
	Ann.GetScreen().Release(EKeys::LeftMouseButton);
	EXPECT_EQ(CountItems(plate), NumItems);
	EXPECT_EQ(output->GetConnection()->GetOwner(), FindOnly<AQPBuildableConveyorBelt>(Bench.Server));
}

/** The new belt begins where the old one began, which is farther away than Ann can build. */
TEST_F(BuildGunBeltsAndPipes, BeltsThatStartOutOfReachCanBeReplaced)
{
	const TSubclassOf<UQPRecipe> slow = LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildSlowBelt"));
	const FVector end = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(8000, 0, 100);
	const FVector way(-5500, 0, 0);
	const FTransform place(end - way);
	AQPBuildableConveyorBelt* const belt =
		Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(AQPBuildable::GetBuildableClassFromRecipe(slow), place);
	belt->SetBuiltWithRecipe(slow);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	belt->FinishSpawning(place);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindOnly<AQPBuildableConveyorBelt>(Ann); }));
	Hold(TEXT("/Game/Conveyors/Recipe_BuildFastBelt.Recipe_BuildFastBelt_C"));
	ClickAt(end + FVector(60, 0, 0));
	// A double click replaces the belt once, and the server says nothing about the second click.
	Tap(Ann, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return FindBuildings(Ann, LoadSample<UQPRecipe>(TEXT("Conveyors/Recipe_BuildFastBelt"))).Num() == 1; }))
		<< ReadScreen(Ann);
	Bench.Step(Second);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("was not built"))) << ReadScreen(Ann);
}

TEST_F(BuildGunBeltsAndPipes, PipeMatchesThePreviewAndAcceptsAValve)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	AQPBuildable* const tank = Spawn(TEXT("/Game/Pipes/Build_Tank.Build_Tank_C"), feet + FVector(-900, -600, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, tank); }));
	UQPPipeConnectionComponent* outlet = nullptr;
	tank->ForEachComponent<UQPPipeConnectionComponent>(false,
		[&](UQPPipeConnectionComponent* connection) { outlet = connection->GetName() == TEXT("PipeOut") ? connection : outlet; });

	Hold(TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C"));
	ClickAt(outlet->GetConnectorLocation());
	const FVector corner = feet + FVector(400, 1200, 0);
	ClickAt(corner);
	ClickAt(corner + FVector(0, 0, 190));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return FindOnly<AQPBuildablePipeline>(Ann) && FindOnly<AQPBuildablePipelineSupport>(Ann); }));
	for (const FNetMachine* const machine : {&Bench.Server, &Ann})
	{
		const AQPBuildablePipeline* const pipe = FindOnly<AQPBuildablePipeline>(*machine);
		const AQPBuildablePipelineSupport* const stand = FindOnly<AQPBuildablePipelineSupport>(*machine);
		ASSERT_TRUE(pipe && stand);
		EXPECT_EQ(stand->GetSupportLength(), 200);
		EXPECT_TRUE(stand->GetSnapConnection()->GetComponentLocation().Equals(pipe->GetConnection1()->GetComponentLocation(), 1));
		EXPECT_TRUE(pipe->GetConnection0()->GetComponentLocation().Equals(outlet->GetConnectorLocation(), 1));
	}
	const AQPBuildablePipeline* const whole = FindOnly<AQPBuildablePipeline>(Bench.Server);
	EXPECT_EQ(outlet->GetConnection(), whole->GetConnection0());

	FVector place;
	FVector direction;
	whole->GetLocationAndDirectionAtOffset(whole->GetLength() * 0.6f, place, direction);
	LookAt(Ann, place);
	ExpectOnScreen(Bench, Ann, TEXT("Pipe: empty"));
	Hold(TEXT("/Game/Pipes/Recipe_BuildPipeValve.Recipe_BuildPipeValve_C"));
	ClickAt(place);
	ClickAt(place);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindOnly<AQPBuildablePipelinePump>(Ann); }));
	const AQPBuildablePipelinePump* const valve = FindOnly<AQPBuildablePipelinePump>(Bench.Server);
	for (const UQPPipeConnectionComponent* const end : valve->GetPipeConnections())
	{
		ASSERT_TRUE(end->GetPipeConnection() && end->GetPipeConnection()->GetOwner()->IsA<AQPBuildablePipeline>());
		EXPECT_TRUE(end->GetPipeConnection()->GetComponentLocation().Equals(end->GetComponentLocation(), 1));
	}
	EXPECT_TRUE(outlet->IsConnected());
	FHitResult hit;
	Bench.Server->LineTraceSingleByChannel(
		hit, valve->GetActorLocation() + direction * 300 + FVector(0, 0, 300), valve->GetActorLocation(), ECC_Visibility);
	EXPECT_EQ(hit.GetActor(), valve) << "whoever looks down on it does not only find the pipe";
}

TEST_F(BuildGunBeltsAndPipes, TrackPreviewSaysByHowMuchItIsTooSharpOrLong)
{
	const FVector start = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-2500, 600, 0);
	const FVector joint = start + FVector(1000, 0, 0);
	Hold(TEXT("/Game/Railways/Recipe_BuildTrack.Recipe_BuildTrack_C"));
	ClickAt(start);
	ClickAt(joint);
	const TSubclassOf<UQPRecipe> track = LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildTrack"));
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Ann, track).Num() == 1; }));
	ClickAt(joint);
	// About a quarter of a circle
	LookAt(Ann, joint + FVector(850, 850, 0));
	ExpectOnScreen(Bench, Ann, TEXT("The track turns too sharply: its radius is 8 m and has to be at least 31 m"));
	LookAt(Ann, joint + FVector(10950, 0, 0));
	ExpectOnScreen(Bench, Ann, TEXT("The track is too long: 110 m, and the maximum is 100 m"));
}

TEST_F(BuildGunBeltsAndPipes, SwitchLeversAreRefundedOnlyOnce)
{
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(false);
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	constexpr int32 NumScrews = 20;
	const int32 PriceOfLever =
		UQPRecipe::GetIngredients(LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildSwitchLever")))[0].Amount;
	UQPInventoryComponent* const pockets = GetPockets(TEXT("Ann"));
	pockets->Empty();
	pockets->AddStack(FInventoryStack(NumScrews, screw));
	pockets->AddStack(FInventoryStack(50, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
	const FVector joint = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(-500, 600, 0);
	const FVector trunk = joint + FVector(-1200, 0, 0);
	const FVector ahead = joint + FVector(900, 0, 0);
	const FVector branch = joint + FVector(1900, 550, 0);
	const auto takeDown = [&](const FVector& place)
	{
		const int32 numBefore = FindBuildings(Bench.Server, Track).Num();
		GetBody(Ann)->HotKeyDismantle();
		Bench.Step(10);
		LookAt(Ann, place);
		Bench.Step(30);
		Ann.GetScreen().Press(EKeys::LeftMouseButton);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, Track).Num() == numBefore - 1; }));
		Ann.GetScreen().Release(EKeys::LeftMouseButton);
		GetBody(Ann)->UnequipBuildGun();
		Bench.Step(90);
	};
	LayTrack(trunk, joint);
	LayTrack(joint, ahead);
	LayTrack(joint + FVector(50, 0, 0), branch);
	EXPECT_EQ(pockets->GetNumItems(screw), NumScrews - PriceOfLever);
	takeDown(branch);
	EXPECT_EQ(pockets->GetNumItems(screw), NumScrews);
	LayTrack(joint + FVector(50, 0, 0), branch);
	EXPECT_EQ(pockets->GetNumItems(screw), NumScrews - PriceOfLever);
	for (const FVector& place : {trunk, ahead, branch})
	{
		takeDown(place);
		EXPECT_EQ(pockets->GetNumItems(screw), NumScrews);
	}
}

/** Players often lay a track from free ground toward the tracks that they have. */
TEST_F(BuildGunBeltsAndPipes, TracksConnectToTheTrackAtWhichTheyEnd)
{
	const FVector joint = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 600, 0);
	LayTrack(joint, joint + FVector(1500, 0, 0));
	LayTrack(joint + FVector(-2500, 100, 0), joint);
	for (const FNetMachine* const machine : {&Bench.Server, &Ann})
	{
		const AQPBuildable* const second = FindBuildings(*machine, Track).Last();
		const UQPRailroadTrackConnectionComponent* const end = CastChecked<AQPBuildableRailroadTrack>(second)->GetConnection(1);
		ASSERT_TRUE(end->IsConnected());
		EXPECT_LT(FVector::Dist(end->GetComponentLocation(), end->GetConnection()->GetComponentLocation()), 10);
	}
}

/** Only the server knows which track a signal protects. */
TEST_F(BuildGunBeltsAndPipes, SignalPreviewsWarnOfAnExistingSignal)
{
	const FVector joint = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 600, 0);
	LayTrack(joint - FVector(1500, 0, 0), joint);
	LayTrack(joint, joint + FVector(1500, 0, 0));
	Hold(TEXT("/Game/Railways/Recipe_BuildBlockSignal.Recipe_BuildBlockSignal_C"));
	for (const double side : {-400., 400.})
	{
		const FVector place = joint + FVector(side, 0, 20);
		ClickAt(place);
		ExpectOnScreen(Bench, Ann, TEXT("Built Block Signal"));
		LookAt(Ann, place + FVector(50, 0, 0));
		ExpectOnScreen(Bench, Ann, TEXT("There is already a signal here"));
	}
	const TSubclassOf<UQPRecipe> signal = LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildBlockSignal"));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, signal).Num() == 2; })) << "one for each way";

	// As long as Ann holds a signal, each track has the color of its block.
	const auto findColors = [&]
	{
		TArray<TArray<float>> colors;
		for (const AQPBuildable* const track : FindBuildings(Ann, Track))
		{
			if (const auto* const overlay = track->FindComponentByClass<UInstancedSplineMeshComponent>())
			{
				colors.AddUnique(overlay->PerInstanceSMCustomData);
			}
		}
		return colors;
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return findColors().Num() == 2; }));
	GetBody(Ann)->UnequipBuildGun();
	EXPECT_TRUE(Bench.StepUntil([&] { return findColors().IsEmpty(); }));
}

/** Bushes on a track would stay in the way forever. */
TEST_F(BuildGunBeltsAndPipes, LeaveNoPlantsOnRoadsAndTracks)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const auto findBushes = [&] { return FGrove::Find(Bench.Server, TEXT("Foliage_BerryBush")); };
	FVector grove = feet + FVector(-450, 700, 0);
	for (const TCHAR* const recipe :
		{TEXT("/Game/Building/Recipe_Road.Recipe_Road_C"), TEXT("/Game/Railways/Recipe_BuildTrack.Recipe_BuildTrack_C")})
	{
		const int32 numBefore = findBushes().Num();
		FGrove::Plant(Bench.Server, grove);
		ASSERT_TRUE(Bench.StepUntil([&] { return findBushes().Num() == numBefore + FGrove::InRow; }));
		Hold(recipe);
		ClickAt(grove);
		ClickAt(grove + FVector(900, 0, 0));
		EXPECT_TRUE(Bench.StepUntil([&] { return findBushes().Num() == numBefore + 1; }))
			<< findBushes().Num() - numBefore << " and not only the last one, which stands behind its end";
		grove.Y = feet.Y - 700;
	}
}

TEST_F(BuildGunBeltsAndPipes, PipesStayOnTheirWallWhenAWiderPipeIsChosen)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const TSubclassOf<UQPRecipe> wall = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallWall"));
	Place(wall, feet + FVector(-1500, 500, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindPlaces(Ann, wall).IsEmpty(); }));
	Hold(TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C"));
	ClickAt(feet + FVector(-1490, 500, 200));
	LookAt(Ann, feet + FVector(1500, 600, 0));
	Bench.Step(8);
	Hold(TEXT("/Game/Pipes/Recipe_BuildWidePipe.Recipe_BuildWidePipe_C"));
	Bench.Step(2 * Second);
	EXPECT_TRUE(CanBuild(Ann)) << ReadScreen(Ann);
}
