#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/PlayerController.h"
#include "HAL/PlatformTime.h"
#include "MapLoader.h"
#include "Misc/CoreDelegates.h"
#include "Misc/CoreGlobals.h"

#include <cstdlib>

bool UEngine::MakeSureMapNameIsValid(FString& mapName)
{
	return FindMap(mapName);
}

bool UEngine::LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error)
{
	if (!MakeSureMapNameIsValid(url.Map))
	{
		error = ExplainMissingMap(url.Map);
		return false;
	}
	const double start = FPlatformTime::Seconds();
	UE_LOG(LogLoad, Log, TEXT("Loading %s"), *url.Map);
	FCoreUObjectDelegates::PreLoadMap.Broadcast(url.Map);

	if (!pending)
	{
		// Cancels a connection attempt that is still in progress, because this map is loaded instead.
		StopJoining(context);
	}
	if (UWorld* const oldWorld = context.World())
	{
		EndWorld(context, *oldWorld, EEndPlayReason::LevelTransition);
	}
	UWorld* const world = MakeWorldFromMap(FName(*url.Map));
	world->AddToRoot();
	world->WorldType = context.WorldType;
	world->SetGameInstance(context.OwningGameInstance);
	context.SetCurrentWorld(world);
	GWorld = world;
	if (pending)
	{
		world->TakeOverConnection(*pending);
	}
	world->InitWorld();
	if (!pending && (context.RunAsDedicated || url.HasOption(TEXT("listen"))) && !world->Listen(url) && context.RunAsDedicated)
	{
		RequestEngineExit(TEXT("nobody can join this server"), EXIT_FAILURE);
	}
	world->SetGameMode(url);
	world->InitializeActorsForPlay(url);
	if (!pending && context.OwningGameInstance)
	{
		for (ULocalPlayer* player : context.OwningGameInstance->GetLocalPlayers())
		{
			FString refusal;
			if (!player->SpawnPlayActor(url.ToString(), refusal, world))
			{
				UE_LOG(LogLoad, Error, TEXT("%s cannot join: %s"), *player->GetName(), *refusal);
			}
		}
	}
	world->BeginPlay();

	context.LastURL = url;
	FCoreUObjectDelegates::PostLoadMapWithWorld.Broadcast(world);
	if (context.OwningGameInstance)
	{
		context.OwningGameInstance->LoadComplete(float(FPlatformTime::Seconds() - start), url.Map);
	}
	return true;
}

void UEngine::EndWorld(FWorldContext& context, UWorld& world, EEndPlayReason::Type reason)
{
	world.EndPlay(reason);
	world.CloseConnections();
	if (context.OwningGameInstance)
	{
		for (ULocalPlayer* player : context.OwningGameInstance->GetLocalPlayers())
		{
			player->PlayerController = nullptr;
			player->CleanupViewState();
		}
	}
	context.SetCurrentWorld(nullptr);
	world.DestroyWorld(false);
	CollectGarbageSoon();
}

void UEngine::SetClientTravel(UWorld* world, const TCHAR* nextURL, ETravelType type)
{
	if (FWorldContext* const context = GetWorldContextFromWorld(world))
	{
		context->TravelURL = nextURL;
		context->TravelType = type;
	}
}

void UEngine::ReturnToDefaultMap(UWorld* world)
{
	if (!GameDefaultMap.IsEmpty())
	{
		// Removes the option "listen". Otherwise a player who has lost the connection to a host would become a host.
		FURL url(nullptr, *GameDefaultMap, TRAVEL_Absolute);
		url.RemoveOption(TEXT("listen"));
		SetClientTravel(world, *url.ToString(), TRAVEL_Absolute);
	}
}

EBrowseReturnVal::Type UEngine::Browse(FWorldContext& context, FURL url, FString& error)
{
	if (!url.IsLocalInternal())
	{
		return StartJoining(context, url, error) ? EBrowseReturnVal::Pending : EBrowseReturnVal::Failure;
	}
	return LoadMap(context, url, nullptr, error) ? EBrowseReturnVal::Success : EBrowseReturnVal::Failure;
}

void UEngine::TickWorldTravel(FWorldContext& context, float deltaSeconds)
{
	UWorld* const world = context.World();
	if (world && !world->NextURL.IsEmpty())
	{
		const FString nextURL = Exchange(world->NextURL, FString());
		FString error;
		if (Browse(context, FURL(&context.LastURL, *nextURL, world->NextTravelType), error) == EBrowseReturnVal::Failure)
		{
			BroadcastTravelFailure(world, ETravelFailure::ServerTravelFailure, error);
		}
	}
	if (!context.TravelURL.IsEmpty())
	{
		const FString nextURL = Exchange(context.TravelURL, FString());
		FString error;
		if (Browse(context, FURL(&context.LastURL, *nextURL, context.TravelType), error) == EBrowseReturnVal::Failure)
		{
			BroadcastTravelFailure(context.World(), ETravelFailure::ClientTravelFailure, error);
		}
	}
	TickJoining(context, deltaSeconds);
}
