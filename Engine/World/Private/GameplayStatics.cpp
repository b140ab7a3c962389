#include "Kismet/GameplayStatics.h"

#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/WorldSettings.h"
#include "UObject/Interface.h"

namespace
{
	UWorld* GetWorldOf(const UObject* context)
	{
		return GEngine ? GEngine->GetWorldFromContextObject(context, EGetWorldErrorMode::LogAndReturnNull) : nullptr;
	}
}

UGameInstance* UGameplayStatics::GetGameInstance(const UObject* worldContext)
{
	const UWorld* const world = GetWorldOf(worldContext);
	return world ? world->GetGameInstance() : nullptr;
}

AGameStateBase* UGameplayStatics::GetGameState(const UObject* worldContext)
{
	const UWorld* const world = GetWorldOf(worldContext);
	return world ? world->GetGameState() : nullptr;
}

APlayerController* UGameplayStatics::GetPlayerController(const UObject* worldContext, int32 playerIndex)
{
	const UWorld* const world = GetWorldOf(worldContext);
	if (!world || playerIndex < 0)
	{
		return nullptr;
	}
	auto controller = world->GetPlayerControllerIterator();
	while (controller && playerIndex-- > 0)
	{
		++controller;
	}
	return controller->Get();
}

APawn* UGameplayStatics::GetPlayerPawn(const UObject* worldContext, int32 playerIndex)
{
	const APlayerController* const controller = GetPlayerController(worldContext, playerIndex);
	return controller ? controller->GetPawnOrSpectator() : nullptr;
}

void UGameplayStatics::GetAllActorsOfClass(
	const UObject* worldContext, TSubclassOf<AActor> actorClass, TArray<AActor*>& outActors)
{
	outActors.Reset();
	for (TActorIterator<AActor> actor(GetWorldOf(worldContext), actorClass); actor; ++actor)
	{
		outActors.Add(*actor);
	}
}

AActor* UGameplayStatics::GetActorOfClass(const UObject* worldContext, TSubclassOf<AActor> actorClass)
{
	return *TActorIterator<AActor>(GetWorldOf(worldContext), actorClass);
}

double UGameplayStatics::GetTimeSeconds(const UObject* worldContext)
{
	const UWorld* const world = GetWorldOf(worldContext);
	return world ? world->GetTimeSeconds() : 0;
}

double UGameplayStatics::GetRealTimeSeconds(const UObject* worldContext)
{
	const UWorld* const world = GetWorldOf(worldContext);
	return world ? world->GetRealTimeSeconds() : 0;
}

bool UGameplayStatics::IsGamePaused(const UObject* worldContext)
{
	const UWorld* const world = GetWorldOf(worldContext);
	return world && world->IsPaused();
}
