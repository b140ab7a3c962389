#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSpawnStrategy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "Cheats/QPTestManager.h"
#include "Content/ContentClassBuilder.h"
#include "Core/TestHooks.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "OpenGameplayTest.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class TestManager : public testing::Test
	{
	protected:
		explicit TestManager(const TCHAR* options = TEXT("?QPEnableTestManager"))
			: World({.Map = TEXT("FlatGround"),
				  .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
				  .Options = options})
			, Manager(AQPTestManager::Get(World.operator->()))
		{
		}
		~TestManager() override { TestHooks::ResetAll(); }

		/** Runs a gameplay test until it is destroyed. */
		void Run(const TSubclassOf<UQPGameplayTest>& type, float seconds)
		{
			const TWeakObjectPtr<UQPGameplayTest> test = Manager->RunGameplayTest(type);
			EXPECT_TRUE(World.StepUntil([&] { return !test.IsValid(); }, seconds));
		}
		int32 CountFloors() const
		{
			int32 count = 0;
			for (const FRuntimeBuildableInstanceData& record : AQPLightweightBuildableSubsystem::Get(World)->GetRecords(Floor))
			{
				count += record.IsValid();
			}
			return count;
		}

		const TSubclassOf<AQPBuildable> Floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
		FTestWorld World;
		AQPTestManager* const Manager;
	};
}

// Machines that work without a factory around them

TEST_F(TestManager, FillsInputsAndEmptiesOutputsOfMachines)
{
	const auto spawn = [&](const TCHAR* type, UQPBuildableSpawnStrategy* strategy)
	{
		const FTransform place(FVector(FMath::FRand() * 20000, 0, 0));
		return UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(LoadSample<AQPBuildable>(type), place, World, strategy);
	};
	UQPBuildableSpawnStrategy_Manufacturer* const smelting = NewObject<UQPBuildableSpawnStrategy_Manufacturer>();
	smelting->mRecipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
	AQPBuildableManufacturer* const smelter =
		Cast<AQPBuildableManufacturer>(spawn(TEXT("Machines/Build_SmallSmelter"), smelting));
	AQPBuildable* const passing = spawn(TEXT("Machines/Build_SmallSmelter"), smelting);
	UQPBuildableSpawnStrategy_GeneratorFuel* const burning = NewObject<UQPBuildableSpawnStrategy_GeneratorFuel>();
	burning->mAutoSaturatedFuel = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	const AQPBuildableGeneratorFuel* const burner =
		Cast<AQPBuildableGeneratorFuel>(spawn(TEXT("Power/Build_SteamBurner"), burning));
	ASSERT_TRUE(smelter && burner);

	EXPECT_TRUE(World.StepUntil([&] { return !smelter->GetOutputInventory()->IsEmpty(); }, 60.f));
	EXPECT_TRUE(smelter->HasPower());
	EXPECT_TRUE(World.StepUntil([&] { return burner->HasFuel() && burner->HasSupplementalResource(); }));

	// The last registration counts, even if another entry has become free.
	passing->Destroy();
	Manager->RegisterTestManufacturer({smelter, false, true});
	smelter->GetInputInventory()->Empty();
	World.Step(1.f / 64, 4);
	EXPECT_TRUE(smelter->GetInputInventory()->IsEmpty());
}

// Gameplay tests of content

TEST_F(TestManager, ReportsEachTestResultOnce)
{
	using FHook = void (*)(UOpenGameplayTest*);
	const struct
	{
		const TCHAR* Name;
		FHook Start;
		FHook Tick;
		/** Outcome in the log. Each test reports it only once. */
		const TCHAR* Outcome;
		const TCHAR* Message;
	} cases[] = {
		{TEXT("Passes"), [](UOpenGameplayTest*) {},
			[](UOpenGameplayTest* test)
			{
				test->AddWarning(INVTEXT("A bit slow"));
				test->FinishTest(EQPGameplayTestResult::Passed);
				test->FinishTest(EQPGameplayTestResult::Failed);
			},
			TEXT("Test Result: Passed"), TEXT("A bit slow [Script: /Test/Passes.Passes_C:K2_TickRunningTest]")},
		{TEXT("PassesAtOnce"), [](UOpenGameplayTest* test) { test->FinishTest(EQPGameplayTestResult::Passed); },
			[](UOpenGameplayTest*) {}, TEXT("Test Result: Passed"), TEXT("\"ActorsSpawned\":\"0\"")},
		{TEXT("SaysThatItPasses"),
			[](UOpenGameplayTest* test)
			{
				test->AddError(INVTEXT("Two and two"), TEXT("are five"));
				test->FinishTest(EQPGameplayTestResult::Passed);
			},
			[](UOpenGameplayTest*) {}, TEXT("Test Result: Failed"), TEXT("Two and two are five")},
		{TEXT("NeverEnds"), [](UOpenGameplayTest*) {}, [](UOpenGameplayTest*) {}, TEXT("Test Result: TimedOut"),
			TEXT("Test timed out after 2.00 seconds")},
	};
	for (const auto& each : cases)
	{
		SCOPED_TRACE(FString(each.Name));
		const FString package = FString(TEXT("/Test/")) + each.Name;
		const TSubclassOf<UQPGameplayTest> type =
			FContentClassBuilder(*package, UOpenGameplayTest::StaticClass())
				.Value(TEXT("mMaximumTestDuration"), TEXT("2"))
				.Override(TEXT("K2_OnTestStarted"), each.Start)
				.Override(TEXT("K2_TickRunningTest"), [tick = each.Tick](UOpenGameplayTest* test, float) { tick(test); })
				.Load();
		EXPECT_EQ(AQPTestManager::FindGameplayTestByName(FString(each.Name).ToUpper()), type);
		const FLogCapture log;
		Run(type, 6);
		EXPECT_EQ(log.Count(TEXT("GAMEPLAY TEST SUMMARY")), 1);
		EXPECT_EQ(log.Count(TEXT("Test Result: ")), 1);
		EXPECT_TRUE(log.Contains(each.Outcome));
		EXPECT_TRUE(log.Contains(each.Message));
		UnloadContent(*package);
	}
	UQPGameplayTest* const waiting =
		Manager->RunGameplayTest(FContentClassBuilder(TEXT("/Test/Waits"), UQPGameplayTest::StaticClass()).Load());
	waiting->AddWarning(INVTEXT("From outside"));
	EXPECT_TRUE(waiting->GetGameplayTestResult().Messages[0].Context.Contains(
		FString::Printf(TEXT("TestManagerTest.cpp:%d]"), __LINE__ - 2)));
	const FLogCapture log;
	EXPECT_FALSE(Manager->RunGameplayTest(UQPGameplayTest::StaticClass()));
	EXPECT_TRUE(log.Contains(TEXT("Abstract or Invalid")));
	EXPECT_FALSE(AQPTestManager::FindGameplayTestByName(TEXT("Build_HallFloor")));
}

TEST_F(TestManager, KeepsTheMetadataOfEachTestApart)
{
	const TSubclassOf<UQPGameplayTest> type = FContentClassBuilder(TEXT("/Test/Counts"), UOpenGameplayTest::StaticClass()).Load();
	for (const TCHAR* const key : {TEXT("First"), TEXT("Second")})
	{
		UOpenGameplayTest* const test = Cast<UOpenGameplayTest>(Manager->RunGameplayTest(type));
		test->AddTestMetadata(key, TEXT("1"));
		EXPECT_EQ(test->GetGameplayTestResult().GetMetadataText(), FString::Printf(TEXT("{\"%s\":\"1\"}"), key));
	}
}

TEST_F(TestManager, RemovesBuildingsAfterTheirTest)
{
	// Floors with a known price need no actors.
	UQPBuildableSpawnStrategy* const asBuilt = NewObject<UQPBuildableSpawnStrategy>();
	asBuilt->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	const auto build = [&](const TCHAR* type, const FVector& place)
	{
		return UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
			LoadSample<AQPBuildable>(type), FTransform(place), World, asBuilt);
	};
	build(TEXT("Building/Build_HallFloor"), {0, 0, 0});
	const AQPBuildable* const others = build(TEXT("Machines/Build_SmallSmelter"), {0, 0, 100});
	const AQPBuildable* own = nullptr;
	const TSubclassOf<UQPGameplayTest> type =
		FContentClassBuilder(TEXT("/Test/Builder"), UOpenGameplayTest::StaticClass())
			.Override(TEXT("K2_OnTestStarted"),
				[&](UOpenGameplayTest* test)
				{
					TArray<AQPBuildable*> floors;
					UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(
						Floor, FTransform(FVector(5000, 0, 0)), 3, 2, World, floors, asBuilt, 0, 0);
					own = build(TEXT("Machines/Build_SmallSmelter"), {5000, 0, 100});
					test->AddTestActor(nullptr);
					test->AddError(INVTEXT("Look at it"), TEXT("here"));
					test->FinishTest(EQPGameplayTestResult::Passed);
				})
			.Load();
	UQPGameplayTest* const test = Manager->RunGameplayTest(type);
	World.Step(1.f / 64, 128);
	EXPECT_EQ(CountFloors(), 7) << "there is time to look at it";
	FBox room(ForceInit);
	for (const FRuntimeBuildableInstanceData& record : AQPLightweightBuildableSubsystem::Get(World)->GetRecords(Floor))
	{
		room += record.Transform.GetLocation();
	}
	EXPECT_GT(room.GetSize().Y, 700) << "side by side";

	UCanvas* const canvas = NewObject<UCanvas>();
	canvas->DisplayDebugManager.Initialize(canvas, nullptr, FVector2D::ZeroVector);
	float unused = 0;
	Manager->DisplayDebug(canvas, FDebugDisplayInfo({}, {}), unused, unused);
	EXPECT_TRUE(canvas->GetTexts().ContainsByPredicate(
		[](const FCanvasText& line) { return line.Text == TEXT("Look at it here") && line.Color == FColor::Red; }));

	const TWeakObjectPtr<UQPGameplayTest> left = test;
	const TWeakObjectPtr<const AQPBuildable> building = own;
	EXPECT_TRUE(World.StepUntil([&] { return !left.IsValid(); }, 2));
	EXPECT_FALSE(building.IsValid());
	EXPECT_TRUE(IsValid(others));
	EXPECT_EQ(CountFloors(), 1);
	UnloadContent(TEXT("/Test/Builder"));
}

namespace
{
	class StartupTest : public TestManager
	{
	protected:
		StartupTest() : TestManager(TEXT("?QPStartupTest=test_powercut")) {}
	};
}

TEST_F(StartupTest, RunsWhenChosenInTheUrl)
{
	TArray<UQPGameplayTest*> tests;
	ASSERT_TRUE(Manager);
	Manager->GetRunningGameplayTests(tests);
	ASSERT_EQ(tests.Num(), 1);
	EXPECT_EQ(tests[0]->GetClass()->GetName(), TEXT("Test_PowerCut_C"));
	EXPECT_FALSE(AQPTestManager::ShouldSpawnForWorld(FTestWorld({.Map = TEXT("FlatGround")}).operator->()));
}

TEST(TestManagers, ExistOnlyIfEnabledInTheUrl)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	const auto host = [](const TCHAR* options, bool isWanted, TFunctionRef<void(UWorld*)> look)
	{
		SCOPED_TRACE(FString(options));
		FNetBench bench({.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()});
		bench.Step(16);
		int32 count = 0;
		for (const AQPTestManager* const manager : TActorRange<AQPTestManager>(bench.Server))
		{
			EXPECT_EQ(manager, AQPTestManager::Get(bench.Server.GetWorld()));
			++count;
		}
		EXPECT_EQ(count, int32(isWanted));
		look(bench.Server);
	};
	const auto countBuildings = [](UWorld* world)
	{
		int32 count = 0;
		for (const TCHAR* const type : {TEXT("Building/Build_HallFloor"), TEXT("Machines/Build_SmallSmelter")})
		{
			for (const FRuntimeBuildableInstanceData& record :
				AQPLightweightBuildableSubsystem::Get(world)->GetRecords(LoadSample<AQPBuildable>(type)))
			{
				count += record.IsValid();
			}
			for (const AActor* const building : TActorRange<AActor>(world, LoadSample<AQPBuildable>(type)))
			{
				count += IsValid(building);
			}
		}
		return count;
	};
	host(TEXT("?QPEnableTestManager"), true,
		[&](UWorld* world)
		{
			// Saves in the middle of a test. Buildings of the test are removed when the save is loaded.
			AQPTestManager::Get(world)->RunGameplayTest(
				FContentClassBuilder(TEXT("/Test/Builder"), UOpenGameplayTest::StaticClass())
					.Override(TEXT("K2_OnTestStarted"),
						[](UOpenGameplayTest* test)
						{
							UQPBuildableSpawnStrategy* const asBuilt = NewObject<UQPBuildableSpawnStrategy>();
							asBuilt->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
							for (const TCHAR* const type :
								{TEXT("Building/Build_HallFloor"), TEXT("Machines/Build_SmallSmelter")})
							{
								UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(
									LoadSample<AQPBuildable>(type), FTransform(FVector(5000, 0, 0)), test, asBuilt);
							}
						})
					.Load());
			EXPECT_EQ(countBuildings(world), 2);
			// The player dismantles the test's floor, and builds one that reuses its empty record.
			AQPLightweightBuildableSubsystem* const floors = AQPLightweightBuildableSubsystem::Get(world);
			const TSubclassOf<AQPBuildable> floor = LoadSample<AQPBuildable>(TEXT("Building/Build_HallFloor"));
			floors->RemoveByInstanceIndex(floor, 0);
			UQPBuildableSpawnStrategy* const asBuilt = NewObject<UQPBuildableSpawnStrategy>();
			asBuilt->mBuiltWithRecipe = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
			UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(floor, FTransform::Identity, world, asBuilt);
			EXPECT_EQ(countBuildings(world), 2);
			world->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Tried"));
			WaitForBackgroundTasks();
		});
	host(TEXT("?loadgame=Tried"), false, [&](UWorld* world) { EXPECT_EQ(countBuildings(world), 1) << "the player's"; });
	host(TEXT("?loadgame=Tried?QPEnableTestManager"), true, [&](UWorld* world) { EXPECT_EQ(countBuildings(world), 1); });
	UnloadContent(TEXT("/Test/Builder"));
}
