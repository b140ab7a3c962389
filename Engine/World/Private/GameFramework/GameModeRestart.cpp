#include "Engine/World.h"
#include "EngineLogs.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerStartPIE.h"
#include "GameFramework/WorldSettings.h"

bool AGameModeBase::PlayerCanRestart_Implementation(APlayerController* Player)
{
	return IsValid(Player) && !Player->IsActorBeingDestroyed() && !MustSpectate(Player);
}

void AGameModeBase::RestartPlayer(AController* newPlayer)
{
	if (!IsValid(newPlayer) || newPlayer->IsActorBeingDestroyed())
	{
		return;
	}
	AActor* const start = FindPlayerStart(newPlayer);
	RestartPlayerAtPlayerStart(newPlayer, start ? start : newPlayer->StartSpot.Get());
}

void AGameModeBase::RestartPlayerAtPlayerStart(AController* newPlayer, AActor* startSpot)
{
	if (!newPlayer || !startSpot || MustSpectate(Cast<APlayerController>(newPlayer)))
	{
		return;
	}
	FRotator rotation = startSpot->GetActorRotation();
	if (newPlayer->GetPawn())
	{
		rotation = newPlayer->GetPawn()->GetActorRotation();
	}
	else if (APawn* const pawn = SpawnDefaultPawnFor(newPlayer, startSpot))
	{
		newPlayer->SetPawn(pawn);
	}
	if (!IsValid(newPlayer->GetPawn()))
	{
		FailedToRestartPlayer(newPlayer);
		return;
	}
	InitStartSpot(startSpot, newPlayer);
	FinishRestartPlayer(newPlayer, rotation);
}

void AGameModeBase::FinishRestartPlayer(AController* newPlayer, const FRotator& startRotation)
{
	newPlayer->Possess(newPlayer->GetPawn());
	// Possess runs game code, which may have destroyed the pawn.
	if (!IsValid(newPlayer->GetPawn()))
	{
		FailedToRestartPlayer(newPlayer);
		return;
	}
	const FRotator rotation(startRotation.Pitch, startRotation.Yaw, 0);
	newPlayer->SetControlRotation(rotation);
	if (APlayerController* const player = Cast<APlayerController>(newPlayer))
	{
		player->ClientSetRotation(rotation);
	}
}

void AGameModeBase::FailedToRestartPlayer(AController* newPlayer)
{
	UE_LOG(LogWorld, Warning, TEXT("%s has no body"), *newPlayer->GetName());
}

bool AGameModeBase::ShouldSpawnAtStartSpot(AController* player)
{
	return player && player->StartSpot.IsValid();
}

AActor* AGameModeBase::FindPlayerStart_Implementation(AController* Player, const FString& IncomingName)
{
	// Clients send this name when they join. FNAME_Find does not create a new FName, which would never be freed.
	if (const FName tag(*IncomingName, FNAME_Find); !tag.IsNone())
	{
		for (APlayerStart* const start : TActorRange<APlayerStart>(GetWorld()))
		{
			if (start->PlayerStartTag == tag)
			{
				return start;
			}
		}
	}
	if (ShouldSpawnAtStartSpot(Player))
	{
		return Player->StartSpot.Get();
	}
	if (AActor* const start = ChoosePlayerStart(Player))
	{
		return start;
	}
	// Without a start location, uses the world settings actor, which is at the origin.
	return GetWorld()->GetWorldSettings();
}

AActor* AGameModeBase::ChoosePlayerStart_Implementation(AController* Player)
{
	const UClass* const pawnClass = GetDefaultPawnClassForController(Player);
	const APawn* const pawn = pawnClass ? pawnClass->GetDefaultObject<APawn>() : nullptr;
	TArray<APlayerStart*> free;
	TArray<APlayerStart*> taken;
	for (APlayerStart* const start : TActorRange<APlayerStart>(GetWorld()))
	{
		if (start->IsA<APlayerStartPIE>())
		{
			return start;
		}
		FVector location = start->GetActorLocation();
		const FRotator rotation = start->GetActorRotation();
		if (!pawn || !GetWorld()->EncroachingBlockingGeometry(pawn, location, rotation))
		{
			free.Add(start);
		}
		else if (GetWorld()->FindTeleportSpot(pawn, location, rotation))
		{
			taken.Add(start);
		}
	}
	const TArray<APlayerStart*>& starts = free.IsEmpty() ? taken : free;
	return starts.IsEmpty() ? nullptr : starts[FMath::RandRange(0, starts.Num() - 1)];
}

UClass* AGameModeBase::GetDefaultPawnClassForController_Implementation(AController*)
{
	return DefaultPawnClass;
}

APawn* AGameModeBase::SpawnDefaultPawnFor_Implementation(AController* NewPlayer, AActor* StartSpot)
{
	// Only the yaw is used, because pawns stand upright.
	return SpawnDefaultPawnAtTransform(
		NewPlayer, FTransform(FRotator(0, StartSpot->GetActorRotation().Yaw, 0), StartSpot->GetActorLocation()));
}

APawn* AGameModeBase::SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform)
{
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	return GetWorld()->SpawnActor<APawn>(GetDefaultPawnClassForController(NewPlayer), SpawnTransform, parameters);
}
