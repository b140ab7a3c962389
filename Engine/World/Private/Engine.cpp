#include "Engine/Engine.h"

#include "Engine/GameInstance.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameUserSettings.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Internationalization/Internationalization.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "TimerManager.h"
#include "UObject/GarbageCollection.h"
#include "UObject/ReferenceCollector.h"

UEngine* GEngine = nullptr;

TDelegate<void(FViewport*)> UEngine::BeginStreamingPauseDelegate;
TDelegate<void()> UEngine::EndStreamingPauseDelegate;

UEngine::UEngine(const FObjectInitializer& initializer) : Super(initializer) {}

UEngine::~UEngine() = default;

void UEngine::Init(IEngineLoop*)
{
	// Uses the language that was chosen in an earlier run.
	FString culture;
	if (GConfig->GetString(TEXT("Internationalization"), TEXT("Culture"), culture, GEngineIni))
	{
		FInternationalization::Get().SetCurrentCulture(culture);
	}
	EngineSubsystemCollection.Initialize(this);
}

void UEngine::PreExit()
{
	EngineSubsystemCollection.Deinitialize();
}

float UEngine::GetMaxTickRate(float, bool) const
{
	return GameUserSettings && !IsRunningDedicatedServer() ? GameUserSettings->GetEffectiveFrameRateLimit() : 0.f;
}

void UEngine::TickGame(FWorldContext& context, float deltaSeconds)
{
	if (context.OwningGameInstance)
	{
		context.OwningGameInstance->GetTimerManager().Advance(deltaSeconds);
	}
	TickWorldTravel(context, deltaSeconds);
	if (UWorld* const world = context.World())
	{
		GWorld = world;
		world->Tick(LEVELTICK_All, deltaSeconds);
	}
	if (context.OwningGameInstance)
	{
		context.OwningGameInstance->GetTimerManager().Tick();
	}
	if (context.GameViewport)
	{
		context.GameViewport->Tick(deltaSeconds);
	}
}

void UEngine::FinishFrame(float deltaSeconds)
{
	if (FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().Tick(deltaSeconds);
	}
	TickOnScreenDebugMessages(deltaSeconds);
	PumpGameThreadTasks();
	IConsoleManager::Get().CallAllConsoleVariableSinks();

	// If a worker thread blocks the garbage collection, the next frame tries again.
	SecondsSinceCollection += deltaSeconds;
	if ((bCollectGarbageNow || SecondsSinceCollection >= SecondsBetweenCollections) &&
		TryCollectGarbage(GARBAGE_COLLECTION_KEEPFLAGS, bCollectGarbageNow))
	{
		SecondsSinceCollection = 0;
		bCollectGarbageNow = false;
	}
	constexpr double secondsForFreeing = 0.002;
	IncrementalPurgeGarbage(secondsForFreeing);
}

void FWorldContext::SetCurrentWorld(UWorld* world)
{
	ThisCurrentWorld = world;
}

FWorldContext& UEngine::CreateNewWorldContext(EWorldType::Type type)
{
	static int32 number = 0;
	FWorldContext* const context = new FWorldContext;
	context->WorldType = type;
	context->ContextHandle = FName(*FString::Printf(TEXT("Context_%d"), number++));
	WorldList.Add(context);
	return *context;
}

void UEngine::DestroyWorldContext(UWorld* world)
{
	for (int32 index = WorldList.Num() - 1; index >= 0; --index)
	{
		if (WorldList[index].World() == world)
		{
			WorldList.RemoveAt(index);
		}
	}
}

FWorldContext* UEngine::GetWorldContextFromWorld(const UWorld* world)
{
	for (FWorldContext& context : WorldList)
	{
		if (world && context.World() == world)
		{
			return &context;
		}
	}
	return nullptr;
}

FWorldContext& UEngine::GetWorldContextFromWorldChecked(const UWorld* world)
{
	FWorldContext* const context = GetWorldContextFromWorld(world);
	check(context);
	return *context;
}

UWorld* UEngine::GetWorldFromContextObject(const UObject* object, EGetWorldErrorMode errorMode) const
{
	UWorld* const world = object ? object->GetWorld() : nullptr;
	if (!world && errorMode != EGetWorldErrorMode::ReturnNull)
	{
		checkf(errorMode != EGetWorldErrorMode::Assert, TEXT("%s lies in no world"), *GetPathNameSafe(object));
		UE_LOG(LogEngine, Warning, TEXT("%s lies in no world"), *GetPathNameSafe(object));
	}
	return world;
}

UWorld* UEngine::GetCurrentPlayWorld(UWorld* possiblePlayWorld) const
{
	for (const FWorldContext& context : WorldList)
	{
		const bool isGame = context.WorldType == EWorldType::Game || context.WorldType == EWorldType::PIE;
		if (isGame && context.World() && (!possiblePlayWorld || context.World() == possiblePlayWorld))
		{
			return context.World();
		}
	}
	return nullptr;
}

const TArray<TObjectPtr<ULocalPlayer>>& UEngine::GetGamePlayers(UWorld* world) const
{
	static const TArray<TObjectPtr<ULocalPlayer>> nobody;
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;
	return game ? game->GetLocalPlayers() : nobody;
}

ULocalPlayer* UEngine::GetFirstGamePlayer(UWorld* world)
{
	const TArray<TObjectPtr<ULocalPlayer>>& players = GetGamePlayers(world);
	return players.IsEmpty() ? nullptr : players[0].Get();
}

APlayerController* UEngine::GetFirstLocalPlayerController(const UWorld* world)
{
	const ULocalPlayer* const player = world ? world->GetFirstLocalPlayerFromController() : nullptr;
	return player ? player->PlayerController.Get() : nullptr;
}

UGameUserSettings* UEngine::GetGameUserSettings() const
{
	if (!GameUserSettings)
	{
		UClass* const type = GameUserSettingsClassName.LoadSynchronous();
		GameUserSettings = NewObject<UGameUserSettings>(nullptr, type ? type : UGameUserSettings::StaticClass());
		GameUserSettings->LoadSettings();
	}
	return GameUserSettings;
}

void UEngine::BroadcastNetworkFailure(UWorld* world, UNetDriver* driver, ENetworkFailure::Type failure, const FString& message)
{
	// `world` is null while a client is joining. GWorld is then the world of the main menu, if the player joins from there.
	if (world || GWorld)
	{
		// The game shows the message to the player.
		const FScopedLogOnly scope;
		UE_LOG(LogNet, Warning, TEXT("Network failure %s: %s"), ENetworkFailure::ToString(failure), *message);
	}
	else
	{
		// Without a world, the program ends, and the terminal has to show the reason.
		UE_LOG(LogNet, Warning, TEXT("Cannot join: %s"), *message);
	}
	NetworkFailureEvent.Broadcast(world, driver, failure, message);
}

void UEngine::BroadcastTravelFailure(UWorld* world, ETravelFailure::Type failure, const FString& message)
{
	UE_LOG(LogEngine, Warning, TEXT("Travel failure %s: %s"), ETravelFailure::ToString(failure), *message);
	TravelFailureEvent.Broadcast(world, failure, message);
}

void UEngine::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	UEngine* const engine = static_cast<UEngine*>(self);
	for (FWorldContext& context : engine->WorldList)
	{
		collector.AddReferencedObject(context.ThisCurrentWorld);
		collector.AddReferencedObject(context.OwningGameInstance);
		collector.AddReferencedObject(context.GameViewport);
		collector.AddReferencedObject(context.PendingNetGame);
	}
	engine->EngineSubsystemCollection.AddReferencedObjects(collector);
	Super::AddReferencedObjects(self, collector);
}
