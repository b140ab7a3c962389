#include "Engine/GameInstance.h"

#include "Engine/Engine.h"
#include "Engine/GameViewportClient.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/OnlineSession.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/WorldSettings.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Parse.h"
#include "TimerManager.h"
#include "UObject/ReferenceCollector.h"

#include <cstdlib>

UGameInstance::UGameInstance(const FObjectInitializer& initializer)
	: Super(initializer), TimerManager(MakeUnique<FTimerManager>())
{
}

UGameInstance::~UGameInstance() = default;

void UGameInstance::InitializeStandalone(FName)
{
	WorldContext = &GetEngine()->CreateNewWorldContext(EWorldType::Game);
	WorldContext->OwningGameInstance = this;
	WorldContext->RunAsDedicated = IsRunningDedicatedServer();
	Init();
}

void UGameInstance::Init()
{
	SubsystemCollection.Initialize(this);
}

void UGameInstance::StartGameInstance()
{
	// The command line can begin with a map or a host. Otherwise, the game starts with the default map.
	const TCHAR* line = FCommandLine::Get();
	FString start;
	if (!FParse::Token(line, start, false) || start.StartsWith(TEXT("-")))
	{
		start = GetEngine()->GameDefaultMap;
	}
	const FURL url(nullptr, *start, TRAVEL_Absolute);
	FString error;
	const bool isLost = IsDedicatedServerInstance() && !url.IsLocalInternal();
	if (isLost)
	{
		error = FString::Printf(TEXT("a dedicated server needs the name of a map and cannot join %s. Remove -server to join"),
			*url.GetHostPortString());
	}
	if (isLost || GetEngine()->Browse(*WorldContext, url, error) == EBrowseReturnVal::Failure)
	{
		UE_LOG(LogLoad, Error, TEXT("The game does not start: %s"), *error);
		RequestEngineExit(TEXT("no map to start with"), EXIT_FAILURE);
		return;
	}
	BroadcastOnStart();
}

void UGameInstance::Shutdown()
{
	for (int32 index = LocalPlayers.Num() - 1; index >= 0; --index)
	{
		RemoveLocalPlayer(LocalPlayers[index]);
	}
	SubsystemCollection.Deinitialize();
	WorldContext = nullptr;
}

UGameViewportClient* UGameInstance::CreateViewport()
{
	UClass* const type = GetEngine()->GameViewportClientClassName.LoadSynchronous();
	WorldContext->GameViewport = NewObject<UGameViewportClient>(GetEngine(), type ? type : UGameViewportClient::StaticClass());
	WorldContext->GameViewport->GameInstance = this;
	return WorldContext->GameViewport;
}

AGameModeBase* UGameInstance::CreateGameModeForURL(const FURL& url, UWorld* world)
{
	const FString options = url.GetOptions();
	TSubclassOf<AGameModeBase> type = world->GetWorldSettings()->DefaultGameMode;
	if (const FString named = UGameplayStatics::ParseOption(options, TEXT("game")); !named.IsEmpty())
	{
		type = StaticLoadClass(AGameModeBase::StaticClass(), nullptr, *named);
		UE_CLOG(!type, LogLoad, Warning, TEXT("There is no game mode %s. The standard game mode is used instead"), *named);
	}
	if (!type)
	{
		type = GetEngine()->GlobalDefaultGameMode.LoadSynchronous();
	}
	if (!type)
	{
		type = AGameModeBase::StaticClass();
	}
	return world->SpawnActor<AGameModeBase>(OverrideGameModeClass(type, url.Map, options, url.Portal).Get());
}

ULocalPlayer* UGameInstance::CreateLocalPlayer(int32 controllerId, FString& outError, bool spawnPlayerController)
{
	UClass* const type = GetEngine()->LocalPlayerClassName.LoadSynchronous();
	ULocalPlayer* const player = NewObject<ULocalPlayer>(GetEngine(), type ? type : ULocalPlayer::StaticClass());
	player->SetControllerId(controllerId);
	AddLocalPlayer(player, FPlatformUserId::CreateFromInternalId(controllerId));
	if (spawnPlayerController && GetWorld() && !player->SpawnPlayActor(FString(), outError, GetWorld()))
	{
		RemoveLocalPlayer(player);
		return nullptr;
	}
	return player;
}

int32 UGameInstance::AddLocalPlayer(ULocalPlayer* player, FPlatformUserId userId)
{
	const int32 index = LocalPlayers.AddUnique(player);
	player->PlayerAdded(WorldContext->GameViewport, userId);
	return index;
}

bool UGameInstance::RemoveLocalPlayer(ULocalPlayer* player)
{
	if (!LocalPlayers.Contains(player))
	{
		return false;
	}
	// The calls below need the player's world, so the player is removed last. A world in teardown destroys the controller itself.
	APlayerController* const controller = player->PlayerController;
	if (controller && !controller->GetWorld()->bIsTearingDown)
	{
		controller->Destroy();
	}
	player->PlayerController = nullptr;
	player->PlayerRemoved();
	LocalPlayers.Remove(player);
	return true;
}

ULocalPlayer* UGameInstance::GetLocalPlayerByIndex(int32 index) const
{
	return LocalPlayers.IsValidIndex(index) ? LocalPlayers[index].Get() : nullptr;
}

ULocalPlayer* UGameInstance::GetFirstGamePlayer() const
{
	return GetLocalPlayerByIndex(0);
}

APlayerController* UGameInstance::GetFirstLocalPlayerController(const UWorld* world) const
{
	for (const ULocalPlayer* player : LocalPlayers)
	{
		if (player->PlayerController && (!world || player->PlayerController->GetWorld() == world))
		{
			return player->PlayerController;
		}
	}
	return nullptr;
}

APlayerController* UGameInstance::GetPrimaryPlayerController(bool requiresValidUniqueId) const
{
	const ULocalPlayer* const player = GetFirstGamePlayer();
	return player && (!requiresValidUniqueId || player->GetPreferredUniqueNetId().IsValid()) ? player->PlayerController.Get()
																							 : nullptr;
}

TSubclassOf<UOnlineSession> UGameInstance::GetOnlineSessionClass()
{
	return UOnlineSession::StaticClass();
}

bool UGameInstance::IsDedicatedServerInstance() const
{
	return WorldContext ? WorldContext->RunAsDedicated : IsRunningDedicatedServer();
}

UWorld* UGameInstance::GetWorld() const
{
	return WorldContext ? WorldContext->World() : nullptr;
}

UEngine* UGameInstance::GetEngine() const
{
	return static_cast<UEngine*>(GetOuter());
}

void UGameInstance::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	static_cast<UGameInstance*>(self)->SubsystemCollection.AddReferencedObjects(collector);
	Super::AddReferencedObjects(self, collector);
}
