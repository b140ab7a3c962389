#include "ContentBench.h"
#include "Engine/Engine.h"
#include "Engine/GameEngine.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "EngineUtils.h"
#include "LifeActors.h"
#include "Misc/App.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "TimerManager.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace
{
	constexpr const char* Maps = R"({
		"Island": {
			"type": "Map",
			"worldSettings": { "class": "/Script/WorldTests.LifeWorldSettings" },
			"actors": {
				"Rock": { "class": "/Script/WorldTests.LifeActor", "location": [100, 200, 300], "rotation": [0, 90, 0], "scale": [2, 2, 2] },
				"Tree": { "class": "/Script/WorldTests.LifeActor", "components": { "Part": { "ComponentTags": ["Shade"] } }, "Tags": ["Green"] }
			},
			"levels": {
				"/WorldTests/Cave": { "location": [0, 0, -1000] },
				"/WorldTests/Coast": { "alwaysLoaded": true }
			}
		},
		"Cave": { "type": "Map", "actors": { "Bat": { "class": "/Script/WorldTests.LifeActor", "location": [10, 0, 0] } } },
		"Coast": { "type": "Map", "actors": { "Shell": { "class": "/Script/WorldTests.LifeActor" } } },
		"BP_Tall": { "parent": "Actor", "components": { "Root": { "class": "SceneComponent", "RelativeScale3D": [1, 1, 3] } } },
		"Sizes": {
			"type": "Map",
			"actors": {
				"AsMade": { "class": "/Script/WorldTests.ScaledActor" },
				"AsPlaced": { "class": "/Script/WorldTests.ScaledActor", "scale": [1, 1, 1] },
				"AsDeclared": { "class": "BP_Tall" }
			}
		},
		"Cells": {
			"type": "Map",
			"cells": {
				"Near": { "map": "/WorldTests/Cave", "range": 500, "min": [0, 0, 0], "max": [1000, 1000, 1000] },
				"Far": { "map": "/WorldTests/Coast", "range": 500, "min": [2000, 0, 0], "max": [3000, 1000, 1000] },
				"Distant": { "map": "/WorldTests/Sizes", "lod": true, "range": 500, "min": [0, 0, 0], "max": [1000, 1000, 1000] }
			}
		}
	})";

	/** A game that loads maps in the same way as the real engine. */
	class MapLoading : public testing::Test
	{
	protected:
		using enum EWorldPartitionRuntimeCellState;

		MapLoading()
		{
			Content.Write(TEXT("Maps.json"), Maps);
			GetTestEngine().GlobalDefaultGameMode = ALifeGameMode::StaticClass();
			GetEvents().Empty();
		}
		~MapLoading() override { GetEvents().Empty(); }

		/** Returns the events since the last call that contain one of these words, one per line. */
		static FString TakeEvents(std::initializer_list<const TCHAR*> words)
		{
			const TArray<FString> events = Exchange(GetEvents(), TArray<FString>());
			return FString::Join(
				events.FilterByPredicate([words](const FString& event)
					{ return std::any_of(words.begin(), words.end(), [&](const TCHAR* word) { return event.Contains(word); }); }),
				TEXT("\n"));
		}

		const FContentFolder Content{TEXT("/WorldTests/")};
	};
}

TEST_F(MapLoading, CallsGameModeAndActorEventsInOrder)
{
	const FDelegateHandle before =
		FCoreUObjectDelegates::PreLoadMap.AddLambda([](const FString& map) { GetEvents().Add(TEXT("PreLoadMap ") + map); });
	const FDelegateHandle after = FCoreUObjectDelegates::PostLoadMapWithWorld.AddLambda(
		[](UWorld* world) { GetEvents().Add(TEXT("PostLoadMap ") + world->GetMapName()); });
	FTestWorld world({.Map = TEXT("/WorldTests/Island"), .Options = TEXT("?loadgame=First?sessionName=a=b")});
	FCoreUObjectDelegates::PreLoadMap.Remove(before);
	FCoreUObjectDelegates::PostLoadMapWithWorld.Remove(after);

	EXPECT_EQ(TakeEvents({TEXT("LoadMap"), TEXT("Game"), TEXT("WorldSettings"), TEXT("PostInitialize"), TEXT(".BeginPlay")})
				  .Replace(TEXT("\nPart.BeginPlay"), TEXT("")),
		TEXT("PreLoadMap /WorldTests/Island\n"
			 "GameMode.InitGame(Island, ?loadgame=First?sessionName=a=b)\n"
			 "WorldSettings.PreInitializeComponents\n"
			 "Subsystem.PostInitializeComponents\n"
			 "Rock.PostInitializeComponents\n"
			 "Tree.PostInitializeComponents\n"
			 "GameMode.InitGameState\n"
			 "Shell.PostInitializeComponents\n"
			 "FromSave.PostInitializeComponents\n"
			 "GameMode.StartPlay\n"
			 "WorldSettings.NotifyBeginPlay\n"
			 "Rock.BeginPlay\n"
			 "Tree.BeginPlay\n"
			 "Subsystem.BeginPlay\n"
			 "FromSave.BeginPlay\n"
			 "Shell.BeginPlay\n"
			 "PostLoadMap Island"));
}

TEST_F(MapLoading, StreamedLevelsCanBeShownHiddenAndUnloaded)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Island")});
	const auto record = [](const TCHAR* event)
	{
		return [event](ULevel* level, UWorld*)
		{
			const int32 actors = level ? level->Actors.Num() : 0;
			GetEvents().Add(
				FString::Printf(TEXT("%s %s, %d actors"), event, level ? *level->GetOuter()->GetName() : TEXT("all"), actors));
		};
	};
	const FDelegateHandle handles[] = {FWorldDelegates::LevelAddedToWorldPreBeginPlay.AddLambda(record(TEXT("Loaded"))),
		FWorldDelegates::LevelAddedToWorld.AddLambda(record(TEXT("Added"))),
		FWorldDelegates::PreLevelRemovedFromWorld.AddLambda(record(TEXT("Leaving")))};
	const auto takeEvents = [] { return TakeEvents({TEXT("Bat"), TEXT("Cave"), TEXT("all")}); };
	takeEvents();

	ULevelStreaming* const cave = world->GetStreamingLevels()[0];
	world.Step(0.1f);
	EXPECT_EQ(cave->GetLoadedLevel(), nullptr);
	cave->SetShouldBeLoaded(true);
	world.Step(0.1f);
	EXPECT_TRUE(cave->IsLevelLoaded());
	EXPECT_EQ(takeEvents(), TEXT("Bat.OnConstruction"));

	cave->SetShouldBeVisible(true);
	world.Step(0.1f);
	EXPECT_EQ(takeEvents(), TEXT("Bat.PreInitializeComponents\n"
								 "Bat.PostInitializeComponents\n"
								 "Loaded Cave, 2 actors\n"
								 "Bat.BeginPlay\n"
								 "Added Cave, 2 actors"));
	ULevel* const level = cave->GetLoadedLevel();
	AActor* const bat = level->Actors[1];
	EXPECT_EQ(bat->GetActorLocation(), FVector(10, 0, -1000));
	EXPECT_EQ(bat->GetWorld(), static_cast<UWorld*>(world));
	bat->SetActorLocation(FVector(20, 0, -1000));

	// The level is hidden and shown again, with the same objects.
	cave->SetShouldBeVisible(false);
	world.Step(0.1f);
	EXPECT_EQ(takeEvents(), TEXT("Leaving Cave, 2 actors\nBat.EndPlay(RemovedFromWorld)"));
	EXPECT_FALSE(bat->HasActorBegunPlay());
	for (const AActor* const actor : TActorRange<AActor>(world))
	{
		EXPECT_NE(actor, bat);
	}
	cave->SetShouldBeVisible(true);
	world.Step(0.1f);
	EXPECT_EQ(takeEvents(), TEXT("Loaded Cave, 2 actors\nBat.BeginPlay\nAdded Cave, 2 actors"));
	EXPECT_EQ(bat->GetActorLocation(), FVector(20, 0, -1000));

	// The level is unloaded and loaded again, with new objects.
	const TWeakObjectPtr<AActor> oldBat = bat;
	cave->SetIsRequestingUnloadAndRemoval(true);
	world.Step(0.1f);
	EXPECT_FALSE(oldBat.IsValid());
	cave->SetIsRequestingUnloadAndRemoval(false);
	world.Step(0.1f);
	EXPECT_EQ(cave->GetLoadedLevel()->Actors[1]->GetActorLocation(), FVector(10, 0, -1000));

	takeEvents();
	world.End(EEndPlayReason::Quit);
	EXPECT_EQ(takeEvents(), TEXT("Leaving all, 0 actors\nBat.EndPlay(Quit)"));
	FWorldDelegates::LevelAddedToWorldPreBeginPlay.Remove(handles[0]);
	FWorldDelegates::LevelAddedToWorld.Remove(handles[1]);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(handles[2]);
}

/** Players call things by their numbers, and clients close the gaps in the list of actors at other times than the server. */
TEST_F(MapLoading, PlacedActorsKeepTheirNumbers)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Island")});
	const ULevel& level = *world->PersistentLevel;
	const AActor* const tree = FindObject<AActor>(&level, TEXT("Tree"));
	const int32 number = level.GetNumber(*tree);
	FindObject<AActor>(&level, TEXT("Rock"))->Destroy();
	for (int32 count = 0; count < 200; ++count)
	{
		world.Spawn<AActor>()->Destroy();
	}
	world.Step();
	EXPECT_LT(level.Actors.Num(), 200);
	EXPECT_EQ(level.GetNumber(*tree), number);
}

TEST_F(MapLoading, PlacedActorsKeepTheirOwnScaleUnlessTheMapNamesOne)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Sizes")});
	TMap<FString, FVector> scales;
	UClass* tall = nullptr;
	for (const AActor* const actor : TActorRange<AActor>(world))
	{
		scales.Add(actor->GetName(), actor->GetActorScale());
		tall = actor->GetName() == TEXT("AsDeclared") ? actor->GetClass() : tall;
	}
	EXPECT_EQ(scales.FindRef(TEXT("AsMade")), FVector(2));
	EXPECT_EQ(scales.FindRef(TEXT("AsPlaced")), FVector(1));
	EXPECT_EQ(scales.FindRef(TEXT("AsDeclared")), FVector(1, 1, 3));
	const FTransform place(FQuat::Identity, FVector::ZeroVector, FVector(2));
	EXPECT_EQ(world->SpawnActor<AActor>(tall, place)->GetActorScale(), FVector(2, 2, 6));
}

TEST_F(MapLoading, CellsAreStreamedAroundPlayers)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Cells"), .GameMode = AGameModeBase::StaticClass()});
	const auto find = [&](const TCHAR* name)
	{ return FindObject<UWorldPartitionRuntimeCell>(world->GetWorldPartition(), name)->GetCurrentState(); };
	FTestPlayer ann(world);
	const struct
	{
		double X;
		EWorldPartitionRuntimeCellState Near, Far, Distant;
	} walk[] = {
		{1400, Activated, Unloaded, Unloaded},
		{1520, Activated, Activated, Unloaded},
		{1600, Unloaded, Activated, Activated},
		{1480, Activated, Activated, Unloaded},
		{90000, Unloaded, Unloaded, Activated},
	};
	for (const auto& step : walk)
	{
		ann.LookFrom(FVector(step.X, 0, 0), FRotator::ZeroRotator);
		world.Step();
		EXPECT_EQ(find(TEXT("Near")), step.Near) << step.X;
		EXPECT_EQ(find(TEXT("Far")), step.Far) << step.X;
		EXPECT_EQ(find(TEXT("Distant")), step.Distant) << step.X;
	}
}

TEST_F(MapLoading, CellsCanBeLoadedAndUnloadedManually)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Cells")});
	UWorldPartition* const partition = world->GetWorldPartition();
	ASSERT_NE(partition, nullptr);
	UWorldPartitionRuntimeCell* const cell = FindObject<UWorldPartitionRuntimeCell>(partition, TEXT("Near"));
	ASSERT_NE(cell, nullptr);

	const UWorldPartitionSubsystem* const subsystem = world->GetSubsystem<UWorldPartitionSubsystem>();
	const auto isThere = [&](const FVector& place, float radius = 0.f)
	{
		FWorldPartitionStreamingQuerySource source(place);
		source.Radius = radius;
		return subsystem->IsStreamingCompleted(EWorldPartitionRuntimeCellState::Activated, {source}, false);
	};
	EXPECT_FALSE(isThere(FVector(1400, 0, 0)));
	EXPECT_TRUE(isThere(FVector(1500, 0, 0), 10.f));
	partition->SetCellState(cell, EWorldPartitionRuntimeCellState::Activated);
	EXPECT_TRUE(isThere(FVector(1400, 0, 0)));
	EXPECT_FALSE(isThere(FVector(1600, 0, 0)));
	EXPECT_TRUE(cell->GetLevel()->Actors[1]->HasActorBegunPlay());
	EXPECT_EQ(cell->GetLevel()->GetWorldPartitionRuntimeCell(), cell);

	partition->SetCellState(cell, EWorldPartitionRuntimeCellState::Unloaded);
	EXPECT_EQ(cell->GetLevel(), nullptr);
	EXPECT_FALSE(isThere(FVector(0, 0, 0)));
}

TEST_F(MapLoading, TravelEndsTheOldWorldFirst)
{
	FTestWorld world({.Map = TEXT("/WorldTests/Coast"), .Options = TEXT("?listen=0?loadgame=First")});
	const TWeakObjectPtr<UWorld> first = static_cast<UWorld*>(world);
	bool isTimerAlive = false;
	FTimerHandle timer;
	world.GetGameInstance().GetTimerManager().SetTimer(
		timer, [&] { isTimerAlive = true; }, 0.05f);
	TakeEvents({});

	GEngine->SetClientTravel(first.Get(), TEXT("?loadgame=Second"), TRAVEL_Relative);
	EXPECT_TRUE(first.IsValid());
	world.Step(0.1f);
	EXPECT_FALSE(first.IsValid());
	EXPECT_EQ(TakeEvents({TEXT("Shell.EndPlay"), TEXT("InitGame("), TEXT("Shell.BeginPlay")}),
		TEXT("Shell.EndPlay(LevelTransition)\n"
			 "GameMode.InitGame(Coast, ?listen=0?loadgame=Second)\n"
			 "Shell.BeginPlay"));
	EXPECT_TRUE(isTimerAlive);

	UWorld* const second = world;
	EXPECT_EQ(second->GetMapName(), TEXT("Coast"));

	// Travel to a missing map changes nothing.
	GEngine->SetClientTravel(second, TEXT("/WorldTests/Nowhere"), TRAVEL_Absolute);
	world.Step(0.1f);
	EXPECT_EQ(static_cast<UWorld*>(world), second);
	EXPECT_TRUE(second->HasBegunPlay());
}

TEST_F(MapLoading, EngineLoadsTheDefaultMapAndClosesIt)
{
	TGuardValue<bool> withoutScreen(FProcessFacts::Get().IsDedicatedServer, true);
	UGameEngine* const engine = NewObject<UGameEngine>();
	TGuardValue<UEngine*> current(GEngine, engine);
	engine->GameDefaultMap = TEXT("Coast");
	engine->Init(nullptr);
	EXPECT_EQ(engine->GameInstance->GetWorld(), nullptr);

	engine->Start();
	UWorld* const world = engine->GameInstance->GetWorld();
	ASSERT_NE(world, nullptr);
	EXPECT_EQ(engine->GetWorldFromContextObject(world->GetWorldSettings(), EGetWorldErrorMode::Assert), world);
	EXPECT_EQ(GWorld, world);
	const uint64 frame = GFrameCounter;
	const double time = world->GetTimeSeconds();
	engine->Tick(0.25f, false);
	EXPECT_EQ(GFrameCounter, frame + 1);
	EXPECT_EQ(world->GetTimeSeconds(), time + 0.25);

	TakeEvents({});
	engine->PreExit();
	EXPECT_EQ(TakeEvents({TEXT("Shell")}), TEXT("Shell.EndPlay(Quit)"));
	EXPECT_EQ(GWorld, nullptr);
}
