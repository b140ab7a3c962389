#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/Level.h"
#include "EngineUtils.h"
#include "GameFramework/WorldSettings.h"
#include "Kismet/GameplayStatics.h"
#include "LifeActors.h"
#include "Misc/OutputDeviceRedirector.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Worlds, IterateActorsInSpawnOrder)
{
	FTestWorld world;
	TArray<AActor*> expected;
	for (int32 index = 0; index < 6; ++index)
	{
		AActor* const actor = index % 2 ? world.Spawn<AScaledActor>() : static_cast<AActor*>(world.Spawn<ALifeActor>());
		expected.Add(actor);
	}
	const auto find = [&]
	{
		TArray<AActor*> found;
		for (TActorIterator<AActor> actor(world, AActor::StaticClass()); actor; ++actor)
		{
			if (!actor->IsA<AWorldSettings>())
			{
				found.Add(*actor);
			}
		}
		return found;
	};
	EXPECT_EQ(find(), expected);

	// Both functions allow changes during the loop. The iterator also visits new actors, and the array stays the same.
	TArray<AActor*> scaled;
	UGameplayStatics::GetAllActorsOfClass(world, AScaledActor::StaticClass(), scaled);
	EXPECT_EQ(scaled, (TArray<AActor*>{expected[1], expected[3], expected[5]}));
	int32 numSeen = 0;
	for (ALifeActor* const actor : TActorRange<ALifeActor>(world))
	{
		if (++numSeen <= 3)
		{
			expected.Remove(actor);
			actor->Destroy();
			expected.Add(world.Spawn<ALifeActor>());
		}
	}
	EXPECT_EQ(numSeen, 6);
	EXPECT_EQ(find(), expected);
	world.Step();
	EXPECT_EQ(find(), expected);
}

TEST(Worlds, PreviewWorldsDoNotAffectTheGame)
{
	FTestWorld game;
	GetEvents().Empty();
	UWorld* const preview = UWorld::CreateWorld(EWorldType::None, false, TEXT("FactoryBlueprintWorld"));
	preview->BeginPlay();
	ALifeActor* const actor = preview->SpawnActor<ALifeActor>(FVector(5, 0, 0), FRotator::ZeroRotator);
	EXPECT_EQ(actor->GetWorld(), preview);
	EXPECT_TRUE(actor->GetRootComponent()->IsRegistered());
	EXPECT_FALSE(actor->HasActorBegunPlay());
	EXPECT_FALSE(preview->IsGameWorld());
	EXPECT_EQ(preview->GetAuthGameMode(), nullptr);
	EXPECT_EQ(preview->GetGameInstance(), nullptr);
	EXPECT_EQ(preview->GetNetMode(), NM_Standalone);
	EXPECT_EQ(GEngine->GetWorldContextFromWorld(preview), nullptr);
	game.Step(0.1f, 3);
	EXPECT_EQ(actor->NumTicks, 0);
	EXPECT_EQ(UGameplayStatics::GetActorOfClass(game, ALifeActor::StaticClass()), nullptr);

	preview->DestroyWorld(true);
	EXPECT_FALSE(IsValid(preview));
	EXPECT_FALSE(IsValid(actor));
	EXPECT_TRUE(IsValid(static_cast<UWorld*>(game)));

	EXPECT_EQ(GEngine->GetWorldFromContextObject(nullptr, EGetWorldErrorMode::ReturnNull), nullptr);
	EXPECT_EQ(GEngine->GetWorldFromContextObject(GetDefault<ALifeActor>(), EGetWorldErrorMode::LogAndReturnNull), nullptr);
	GetEvents().Empty();
}

TEST(Worlds, ConsoleCommandChangesGameSpeed)
{
	FTestWorld world;
	const FLogCapture answers;
	const double start = world->GetTimeSeconds();
	EXPECT_TRUE(GEngine->Exec(world, TEXT("slomo 0.5"), *GLog));
	world.Step(0.5f);
	EXPECT_EQ(world->GetTimeSeconds(), start + 0.25);
	EXPECT_EQ(world->GetRealTimeSeconds(), start + 0.5);
	EXPECT_TRUE(answers.Contains(TEXT("Time now runs 0.5 times as fast as normal")));
	EXPECT_TRUE(GEngine->Exec(nullptr, TEXT("SLOMO 2"), *GLog)) << "taken, without a world to slow";
	EXPECT_FALSE(answers.Contains(TEXT("add a speed"))) << "who joins has told that already";
	EXPECT_FALSE(GEngine->Exec(world, TEXT("no such command"), *GLog));
}
