#pragma once

#include "Engine/GameEngine.h"
#include "Engine/World.h"
#include "GameFramework/WorldSettings.h"
#include "Misc/CoreGlobals.h"
#include "UObject/GarbageCollection.h"

/** A world in which play has begun. */
struct FBenchWorld
{
	UWorld* World;

	FBenchWorld()
	{
		if (!GEngine)
		{
			// Needed first, because the configuration names classes of all libraries.
			ProcessNewlyLoadedUObjects();
			GEngine = NewObject<UGameEngine>();
			GEngine->AddToRoot();
		}
		World = UWorld::CreateWorld(EWorldType::Game, false);
		World->InitializeActorsForPlay(FURL());
		World->GetWorldSettings()->NotifyBeginPlay();
	}
	~FBenchWorld()
	{
		World->DestroyWorld(false);
		CollectGarbage();
	}

	template <typename T>
	TArray<T*> Spawn(int64 count)
	{
		TArray<T*> actors;
		actors.Reserve(int32(count));
		for (int64 index = 0; index < count; ++index)
		{
			actors.Add(
				World->SpawnActor<T>(FVector(double(index % 300) * 800, double(index / 300) * 800, 0), FRotator::ZeroRotator));
		}
		return actors;
	}
	void Frame()
	{
		++GFrameCounter;
		World->Tick(LEVELTICK_All, 1.f / 60);
	}
};
