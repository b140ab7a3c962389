#include "Engine/GameEngine.h"

#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"
#include "UObject/Package.h"

#include <cstdlib>

UGameEngine::UGameEngine(const FObjectInitializer& initializer) : Super(initializer) {}

UEngine* UGameEngine::Create()
{
	FString path;
	GConfig->GetString(TEXT("/Script/Engine.Engine"), TEXT("GameEngine"), path, GEngineIni);
	UClass* type = path.IsEmpty() ? nullptr : StaticLoadClass(StaticClass(), nullptr, *path);
	if (!type)
	{
		UE_CLOG(
			!path.IsEmpty(), LogEngine, Warning, TEXT("There is no engine class %s. The standard class is used instead"), *path);
		type = StaticClass();
	}
	UEngine* const engine = NewObject<UEngine>(GetTransientPackage(), type);
	engine->AddToRoot();
	return engine;
}

void UGameEngine::Init(IEngineLoop* engineLoop)
{
	Super::Init(engineLoop);
	UClass* const type = GameInstanceClass.LoadSynchronous();
	GameInstance = NewObject<UGameInstance>(this, type ? type : UGameInstance::StaticClass());
	GameInstance->InitializeStandalone();
	if (!IsRunningDedicatedServer())
	{
		GameViewport = GameInstance->CreateViewport();
		FString error;
		GameInstance->CreateLocalPlayer(0, error, false);
	}
}

void UGameEngine::Start()
{
	GameInstance->StartGameInstance();
}

void UGameEngine::PreExit()
{
	FCoreDelegates::OnPreExit.Broadcast();
	for (int32 index = WorldList.Num() - 1; index >= 0; --index)
	{
		if (UWorld* const world = WorldList[index].World())
		{
			EndWorld(WorldList[index], *world, EEndPlayReason::Quit);
		}
	}
	GameInstance->Shutdown();
	Super::PreExit();
}

void UGameEngine::Tick(float deltaSeconds, bool)
{
	++GFrameCounter;
	for (int32 index = 0; index < WorldList.Num(); ++index)
	{
		TickGame(WorldList[index], deltaSeconds);
	}
	const FWorldContext* const game = GameInstance->GetWorldContext();
	if (game && !game->World() && !game->PendingNetGame && !IsEngineExitRequested())
	{
		RequestEngineExit(TEXT("there is no world to play in"), EXIT_FAILURE);
	}
	FinishFrame(deltaSeconds);
}
