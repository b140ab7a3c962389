#include "ContentBench.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "EngineUtils.h"
#include "LifeActors.h"
#include "Misc/CoreDelegates.h"
#include "TestWorld.h"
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
				"Main_X0": { "map": "/WorldTests/Cave", "grid": "Main", "min": [0, 0, 0], "max": [1000, 1000, 1000] },
				"Main_X1": { "map": "/WorldTests/Coast", "grid": "Main", "min": [1000, 0, 0], "max": [2000, 1000, 1000] }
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
			 "LifeGameMode_0.InitGame(Island, ?loadgame=First?sessionName=a=b)\n"
			 "WorldSettings.PreInitializeComponents\n"
			 "Subsystem.PostInitializeComponents\n"
			 "Rock.PostInitializeComponents\n"
			 "Tree.PostInitializeComponents\n"
			 "LifeGameMode_0.InitGameState\n"
			 "Shell.PostInitializeComponents\n"
			 "FromSave.PostInitializeComponents\n"
			 "LifeGameMode_0.StartPlay\n"
			 "WorldSettings.NotifyBeginPlay\n"
			 "Rock.BeginPlay\n"
			 "Tree.BeginPlay\n"
			 "Subsystem.BeginPlay\n"
			 "FromSave.BeginPlay\n"
			 "Shell.BeginPlay\n"
			 "PostLoadMap Island"));
}
