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
#include "TestWorld.h"
#include "TimerManager.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionRuntimeCell.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"
#include "WorldPartition/WorldPartitionSubsystem.h"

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
		"Cells": {
			"type": "Map",
			"cells": {
				"Near": { "map": "/WorldTests/Cave", "range": 500, "min": [0, 0, 0], "max": [1000, 1000, 1000] },
				"Far": { "map": "/WorldTests/Coast", "range": 500, "min": [2000, 0, 0], "max": [3000, 1000, 1000] }
			}
		}
	})";

	/** A game that loads maps, as the engine runs it. */
	class GameStart : public testing::Test
	{
	protected:
		GameStart()
		{
			Content.Write(TEXT("Maps.json"), Maps);
			GetEvents().Empty();
			GetTestEngine().GlobalDefaultGameMode = ALifeGameMode::StaticClass();
			Game = NewObject<UGameInstance>(GEngine);
			Game->InitializeStandalone();
		}
		~GameStart() override
		{
			if (UWorld* const world = Game->GetWorld())
			{
				world->EndPlay(EEndPlayReason::Quit);
				world->DestroyWorld(true);
			}
			Game->Shutdown();
			Game->MarkAsGarbage();
			GetEvents().Empty();
		}

		void Travel(const TCHAR* url, ETravelType type = TRAVEL_Absolute)
		{
			FWorldContext& context = *Game->GetWorldContext();
			FString error;
			ASSERT_EQ(GEngine->Browse(context, FURL(&context.LastURL, url, type), error), EBrowseReturnVal::Success) << error;
		}

		void Frame()
		{
			++GFrameCounter;
			GEngine->TickGame(*Game->GetWorldContext(), 0.1f);
			GEngine->FinishFrame(0.1f);
		}

		/** The events since the last call that hold any of these words, one a line. */
		static FString TakeEvents(std::initializer_list<const TCHAR*> words)
		{
			const TArray<FString> events = Exchange(GetEvents(), TArray<FString>());
			return FString::Join(
				events.FilterByPredicate([words](const FString& event)
					{ return std::any_of(words.begin(), words.end(), [&](const TCHAR* word) { return event.Contains(word); }); }),
				TEXT("\n"));
		}

		const FContentFolder Content{TEXT("/WorldTests/")};
		UGameInstance* Game;
	};
}

TEST_F(GameStart, GoesInOneOrder)
{
	const FDelegateHandle before =
		FCoreUObjectDelegates::PreLoadMap.AddLambda([](const FString& map) { GetEvents().Add(TEXT("PreLoadMap ") + map); });
	const FDelegateHandle after = FCoreUObjectDelegates::PostLoadMapWithWorld.AddLambda(
		[](UWorld* world) { GetEvents().Add(TEXT("PostLoadMap ") + world->GetMapName()); });
	Travel(TEXT("/WorldTests/Island?loadgame=First?sessionName=a=b"));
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

TEST_F(GameStart, LevelsJoinAndLeave)
{
	Travel(TEXT("/WorldTests/Island"));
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

	ULevelStreaming* const cave = Game->GetWorld()->GetStreamingLevels()[0];
	Frame();
	EXPECT_EQ(cave->GetLoadedLevel(), nullptr);
	cave->SetShouldBeLoaded(true);
	Frame();
	EXPECT_TRUE(cave->IsLevelLoaded());
	EXPECT_EQ(takeEvents(), TEXT("Bat.OnConstruction"));

	cave->SetShouldBeVisible(true);
	Frame();
	EXPECT_EQ(takeEvents(), TEXT("Bat.PreInitializeComponents\n"
								 "Bat.PostInitializeComponents\n"
								 "Loaded Cave, 2 actors\n"
								 "Bat.BeginPlay\n"
								 "Added Cave, 2 actors"));
	ULevel* const level = cave->GetLoadedLevel();
	AActor* const bat = level->Actors[1];
	EXPECT_EQ(bat->GetActorLocation(), FVector(10, 0, -1000));
	EXPECT_EQ(bat->GetWorld(), Game->GetWorld());
	bat->SetActorLocation(FVector(20, 0, -1000));

	// Out and in again with the same objects.
	cave->SetShouldBeVisible(false);
	Frame();
	EXPECT_EQ(takeEvents(), TEXT("Leaving Cave, 2 actors\nBat.EndPlay(RemovedFromWorld)"));
	EXPECT_FALSE(bat->HasActorBegunPlay());
	for (const AActor* const actor : TActorRange<AActor>(Game->GetWorld()))
	{
		EXPECT_NE(actor, bat);
	}
	cave->SetShouldBeVisible(true);
	Frame();
	EXPECT_EQ(takeEvents(), TEXT("Loaded Cave, 2 actors\nBat.BeginPlay\nAdded Cave, 2 actors"));
	EXPECT_EQ(bat->GetActorLocation(), FVector(20, 0, -1000));

	// With new ones.
	const TWeakObjectPtr<AActor> oldBat = bat;
	cave->SetIsRequestingUnloadAndRemoval(true);
	Frame();
	EXPECT_FALSE(oldBat.IsValid());
	cave->SetIsRequestingUnloadAndRemoval(false);
	Frame();
	EXPECT_EQ(cave->GetLoadedLevel()->Actors[1]->GetActorLocation(), FVector(10, 0, -1000));

	takeEvents();
	Game->GetWorld()->EndPlay(EEndPlayReason::Quit);
	EXPECT_EQ(takeEvents(), TEXT("Leaving all, 0 actors\nBat.EndPlay(Quit)"));
	FWorldDelegates::LevelAddedToWorldPreBeginPlay.Remove(handles[0]);
	FWorldDelegates::LevelAddedToWorld.Remove(handles[1]);
	FWorldDelegates::PreLevelRemovedFromWorld.Remove(handles[2]);
}

TEST_F(GameStart, CellsAreSwitchedByHand)
{
	Travel(TEXT("/WorldTests/Cells"));
	UWorld* const world = Game->GetWorld();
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

TEST_F(GameStart, TravelEndsTheOldWorldFirst)
{
	Travel(TEXT("/WorldTests/Coast?listen=0?loadgame=First"));
	const TWeakObjectPtr<UWorld> first = Game->GetWorld();
	bool isTimerAlive = false;
	FTimerHandle timer;
	Game->GetTimerManager().SetTimer(
		timer, [&] { isTimerAlive = true; }, 0.05f);
	TakeEvents({});

	GEngine->SetClientTravel(first.Get(), TEXT("?loadgame=Second"), TRAVEL_Relative);
	EXPECT_TRUE(first.IsValid());
	Frame();
	EXPECT_FALSE(first.IsValid());
	EXPECT_EQ(TakeEvents({TEXT("Shell.EndPlay"), TEXT("InitGame("), TEXT("Shell.BeginPlay")}),
		TEXT("Shell.EndPlay(LevelTransition)\n"
			 "GameMode.InitGame(Coast, ?listen=0?loadgame=Second)\n"
			 "Shell.BeginPlay"));
	EXPECT_TRUE(isTimerAlive);

	UWorld* const second = Game->GetWorld();
	EXPECT_EQ(second->GetMapName(), TEXT("Coast"));

	// A map that is not there changes nothing.
	GEngine->SetClientTravel(second, TEXT("/WorldTests/Nowhere"), TRAVEL_Absolute);
	Frame();
	EXPECT_EQ(Game->GetWorld(), second);
	EXPECT_TRUE(second->HasBegunPlay());
}

TEST_F(GameStart, TheEngineBeginsAndEndsIt)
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
	engine->Tick(0.25f, false);
	EXPECT_EQ(GFrameCounter, frame + 1);
	EXPECT_EQ(world->GetTimeSeconds(), 0.25);

	TakeEvents({});
	engine->PreExit();
	EXPECT_EQ(TakeEvents({TEXT("Shell")}), TEXT("Shell.EndPlay(Quit)"));
	EXPECT_EQ(GWorld, nullptr);
}
