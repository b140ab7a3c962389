#include "Engine/World.h"

#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/LatentActionManager.h"
#include "Engine/Level.h"
#include "EngineLogs.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/WorldSettings.h"
#include "Misc/Char.h"
#include "Misc/PackageName.h"
#include "SceneInterface.h"
#include "TickSchedule.h"
#include "TimerManager.h"
#include "UObject/Package.h"
#include "UObject/ReferenceCollector.h"
#include "WorldPartition/WorldPartition.h"

UWorld* GWorld = nullptr;

FWorldDelegates::FOnWorldTick FWorldDelegates::OnWorldTickStart;
FWorldDelegates::FOnWorldTick FWorldDelegates::OnWorldPreActorTick;
FWorldDelegates::FOnWorldTick FWorldDelegates::OnWorldPostActorTick;
FWorldDelegates::FOnLevelChanged FWorldDelegates::LevelAddedToWorldPreBeginPlay;
FWorldDelegates::FOnLevelChanged FWorldDelegates::LevelAddedToWorld;
FWorldDelegates::FOnLevelChanged FWorldDelegates::PreLevelRemovedFromWorld;
FWorldDelegates::FOnLevelChanged FWorldDelegates::LevelRemovedFromWorld;
FWorldDelegates::FWorldEvent FWorldDelegates::OnPostWorldCreation;
FWorldDelegates::FWorldEvent FWorldDelegates::OnWorldBeginTearDown;
FWorldDelegates::FOnWorldCleanup FWorldDelegates::OnWorldCleanup;

UWorld::UWorld(const FObjectInitializer& initializer)
	: Super(initializer)
	, Scene(new FSceneInterface(*this))
	, TimerManager(MakeUnique<FTimerManager>())
	, LatentActionManager(MakeUnique<FLatentActionManager>())
	, TickSchedule(new FTickSchedule)
{
}

UWorld::~UWorld()
{
	TickSchedule->Release();
	delete Scene;
}

UWorld* UWorld::CreateWorld(EWorldType::Type type, bool informEngineOfWorld, FName name, UPackage* package, bool addToRoot)
{
	if (!package)
	{
		// Creates a package for the world, because the paths of its objects begin with the package name.
		package = CreatePackage(*MakeUniqueObjectName(nullptr, UPackage::StaticClass(), TEXT("/Temp/World")).ToString());
	}
	UWorld* const world = NewObject<UWorld>(package, name.IsNone() ? FName(TEXT("World")) : name);
	world->WorldType = type;
	if (addToRoot)
	{
		world->AddToRoot();
	}
	world->PersistentLevel = NewObject<ULevel>(world, TEXT("PersistentLevel"));
	world->InitWorld();
	if (informEngineOfWorld)
	{
		GEngine->CreateNewWorldContext(type).SetCurrentWorld(world);
	}
	return world;
}

void UWorld::InitWorld()
{
	if (bIsWorldInitialized)
	{
		return;
	}
	bIsWorldInitialized = true;
	PersistentLevel->OwningWorld = this;
	PersistentLevel->bIsVisible = true;
	Levels.AddUnique(PersistentLevel);
	CreatePhysicsScene();
	if (!PersistentLevel->WorldSettings)
	{
		UClass* const configured = GEngine ? GEngine->WorldSettingsClassName.LoadSynchronous() : nullptr;
		FActorSpawnParameters parameters;
		parameters.Name = TEXT("WorldSettings");
		PersistentLevel->WorldSettings =
			SpawnActor<AWorldSettings>(configured ? configured : AWorldSettings::StaticClass(), parameters);
	}
	for (AActor* actor : PersistentLevel->Actors)
	{
		if (actor)
		{
			actor->RegisterAllComponents();
		}
	}
	SubsystemCollection.Initialize(this);
	for (UWorldSubsystem* subsystem : SubsystemCollection.GetSubsystemArray(UWorldSubsystem::StaticClass()))
	{
		subsystem->PostInitialize();
	}
	FWorldDelegates::OnPostWorldCreation.Broadcast(this);
}

bool UWorld::SetGameMode(const FURL& url)
{
	if (IsServer() && !AuthorityGameMode && OwningGameInstance)
	{
		AuthorityGameMode = OwningGameInstance->CreateGameModeForURL(url, this);
	}
	return AuthorityGameMode != nullptr;
}

void UWorld::InitializeActorsForPlay(const FURL& url, bool resetTime)
{
	check(bIsWorldInitialized && !bInitializesSpawnedActors);
	URL = url;
	if (resetTime)
	{
		TimeSeconds = UnpausedTimeSeconds = RealTimeSeconds = AudioTimeSeconds = FindFirstTime ? FindFirstTime(*this) : 0;
	}
	if (AuthorityGameMode)
	{
		FString error;
		AuthorityGameMode->InitGame(FPackageName::GetShortName(url.Map), url.GetOptions(), error);
		UE_CLOG(!error.IsEmpty(), LogWorld, Error, TEXT("%s cannot start the game: %s"), *AuthorityGameMode->GetName(), *error);
	}

	// From now on, new actors are initialized immediately. Initialization can add levels, so the loop checks Levels.Num() each time.
	bInitializesSpawnedActors = true;
	for (int32 index = 0; index < Levels.Num(); ++index)
	{
		InitializeActors(Levels[index]);
	}
	BlockTillLevelStreamingCompleted();
	bActorsInitialized = true;
	OnActorsInitialized.Broadcast({this, resetTime});
}

void UWorld::InitializeActors(ULevel* level)
{
	level->bActorsInitialized = true;
	level->WorldSettings->InitializeForPlay();
	for (int32 index = 0; index < level->Actors.Num(); ++index)
	{
		AActor* const actor = level->Actors[index];
		if (actor && !actor->bNetLoadOnClient && IsNetMode(NM_Client))
		{
			actor->Destroy(true);
		}
		else if (actor)
		{
			actor->InitializeForPlay();
		}
	}
}

void UWorld::BeginPlay()
{
	for (UWorldSubsystem* subsystem : SubsystemCollection.GetSubsystemArray(UWorldSubsystem::StaticClass()))
	{
		subsystem->OnWorldBeginPlay(*this);
	}
	if (AuthorityGameMode)
	{
		AuthorityGameMode->StartPlay();
	}
}

bool UWorld::HasBegunPlay() const
{
	return bBegunPlay;
}

void UWorld::BeginPlayForLevel(ULevel* level)
{
	for (int32 index = 0; index < level->Actors.Num(); ++index)
	{
		if (AActor* const actor = level->Actors[index])
		{
			actor->DispatchBeginPlay();
		}
	}
}

void UWorld::EndPlay(const EEndPlayReason::Type reason)
{
	if (bIsTearingDown)
	{
		return;
	}
	bIsTearingDown = true;
	FWorldDelegates::OnWorldBeginTearDown.Broadcast(this);
	FWorldDelegates::PreLevelRemovedFromWorld.Broadcast(nullptr, this);
	for (int32 index = 0; index < Levels.Num(); ++index)
	{
		EndPlayForLevel(Levels[index], reason);
	}
	SubsystemCollection.Deinitialize();
}

void UWorld::EndPlayForLevel(ULevel* level, const EEndPlayReason::Type reason)
{
	for (int32 index = 0; index < level->Actors.Num(); ++index)
	{
		if (AActor* const actor = level->Actors[index])
		{
			actor->RouteEndPlay(reason);
		}
	}
}

void UWorld::DestroyWorld(bool informEngineOfWorld, UWorld* newWorld)
{
	EndPlay(EEndPlayReason::LevelTransition);
	FWorldDelegates::OnWorldCleanup.Broadcast(this, true, true);
	for (ULevel* level : Levels)
	{
		for (AActor* actor : level->Actors)
		{
			if (actor)
			{
				actor->UnregisterAllComponents();
				actor->DestroyComponents();
				actor->MarkAsGarbage();
			}
		}
		level->MarkAsGarbage();
	}
	DestroyPhysicsScene();
	if (informEngineOfWorld && GEngine)
	{
		GEngine->DestroyWorldContext(this);
	}
	if (GWorld == this)
	{
		GWorld = newWorld;
	}
	RemoveFromRoot();
	MarkAsGarbage();
	if (HasAnyFlags(RF_WasLoaded))
	{
		// Marks the package, too. Otherwise the next world of this map could not use the package's name.
		GetPackage()->MarkAsGarbage();
	}
}

void UWorld::FinishDestroy()
{
	DestroyPhysicsScene();
	Super::FinishDestroy();
}

void UWorld::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	static_cast<UWorld*>(self)->SubsystemCollection.AddReferencedObjects(collector);
	Super::AddReferencedObjects(self, collector);
}

AWorldSettings* UWorld::GetWorldSettings(bool, bool) const
{
	return PersistentLevel ? PersistentLevel->WorldSettings.Get() : nullptr;
}

void UWorld::SetGameState(AGameStateBase* gameState)
{
	GameState = gameState;
}

UGameViewportClient* UWorld::GetGameViewport() const
{
	const FWorldContext* const context = GEngine ? GEngine->GetWorldContextFromWorld(this) : nullptr;
	return context ? context->GameViewport.Get() : nullptr;
}

UWorldSubsystem* UWorld::GetSubsystemBase(TSubclassOf<UWorldSubsystem> type) const
{
	return bIsTearingDown ? nullptr : SubsystemCollection.GetSubsystem(type);
}

const FString UWorld::GetMapName() const
{
	return FPackageName::GetShortName(GetPackage()->GetName());
}

FString UWorld::RemovePIEPrefix(const FString& mapName)
{
	// In the second world of a process, the map "/Game/Maps/Island" is named "/Game/Maps/PIE_1_Island".
	const int32 start = mapName.Find(TEXT("PIE_"), ESearchCase::CaseSensitive);
	int32 end = start + 4;
	while (start != INDEX_NONE && end < mapName.Len() && FChar::IsDigit(mapName[end]))
	{
		++end;
	}
	const bool hasPrefix = start != INDEX_NONE && end > start + 4 && end < mapName.Len() && mapName[end] == '_' &&
						   (start == 0 || mapName[start - 1] == '/');
	return hasPrefix ? mapName.Left(start) + mapName.Mid(end + 1) : mapName;
}

float UWorld::GetDefaultGravityZ() const
{
	return -980.f;
}

float UWorld::GetGravityZ() const
{
	const AWorldSettings* const settings = GetWorldSettings();
	return settings ? settings->GetGravityZ() : GetDefaultGravityZ();
}
