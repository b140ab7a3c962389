#include "TestWorld.h"

#include "Async/TaskGraphInterfaces.h"
#include "Engine/GameEngine.h"
#include "Engine/GameInstance.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/WorldSettings.h"
#include "Misc/CoreGlobals.h"
#include "TestConditions.h"
#include "UObject/GarbageCollection.h"

UEngine& GetTestEngine()
{
	if (!GEngine)
	{
		GEngine = UGameEngine::Create();
	}
	return *GEngine;
}

FTestWorld::FTestWorld() : FTestWorld(FOptions()) {}

FTestWorld::FTestWorld(const FOptions& options)
{
	UEngine& engine = GetTestEngine();
	GameInstance =
		NewObject<UGameInstance>(&engine, options.GameInstance ? options.GameInstance.Get() : UGameInstance::StaticClass());
	GameInstance->InitializeStandalone();
	FWorldContext& context = *GameInstance->GetWorldContext();
	context.WorldType = options.Type;
	if (FSlateApplication::IsInitialized())
	{
		GameInstance->CreateViewport();
	}

	if (!options.Map.IsEmpty())
	{
		FString url = options.Map + options.Options;
		if (options.GameMode)
		{
			url += TEXT("?game=") + options.GameMode->GetPathName();
		}
		FString error;
		engine.Browse(context, FURL(nullptr, *url, TRAVEL_Absolute), error);
		checkf(error.IsEmpty(), TEXT("%s"), *error);
		World = context.World();
		return;
	}
	World = UWorld::CreateWorld(options.Type);
	World->SetGameInstance(GameInstance);
	context.SetCurrentWorld(World);
	if (options.Prepare)
	{
		options.Prepare(*World);
	}
	if (!options.Start)
	{
		return;
	}
	const FURL url(nullptr, *(TEXT("/Temp/Test") + options.Options), TRAVEL_Absolute);
	if (options.GameMode)
	{
		World->GetWorldSettings()->DefaultGameMode = options.GameMode;
		World->SetGameMode(url);
	}
	World->InitializeActorsForPlay(url);
	World->BeginPlay();
	if (!options.GameMode)
	{
		World->GetWorldSettings()->NotifyBeginPlay();
	}
}

FTestWorld::~FTestWorld()
{
	End(EEndPlayReason::LevelTransition);
	CollectGarbage();
}

void FTestWorld::End(EEndPlayReason::Type reason)
{
	if (World)
	{
		World->EndPlay(reason);
		World->CloseConnections();
		UWorld* const world = Exchange(World, nullptr);
		GameInstance->Shutdown();
		world->DestroyWorld(true);
		GameInstance->MarkAsGarbage();
	}
}

void FTestWorld::Step(float deltaSeconds, int32 frames)
{
	for (int32 frame = 0; frame < frames; ++frame)
	{
		++GFrameCounter;
		GEngine->TickGame(*GameInstance->GetWorldContext(), deltaSeconds);
		World = GameInstance->GetWorld();
		FinishTestFrame(deltaSeconds);
	}
}

bool FTestWorld::StepUntil(TFunctionRef<bool()> condition, float atMost, float deltaSeconds)
{
	for (float time = 0.f; !condition(); time += deltaSeconds)
	{
		if (time >= atMost)
		{
			return false;
		}
		Step(deltaSeconds);
		// Background threads run freely, so that the thread checker can observe them. Their work takes real time and may be late on a busy
		// computer. In the second half of the time limit, each frame therefore waits for them.
		if (time >= atMost / 2)
		{
			WaitForBackgroundTasks();
		}
	}
	return true;
}
