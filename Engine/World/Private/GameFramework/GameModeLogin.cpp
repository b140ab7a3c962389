#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/Char.h"

void AGameModeBase::PreLogin(const FString& options, const FString&, const FUniqueNetIdRepl&, FString& errorMessage)
{
	errorMessage = GameSession->ApproveLogin(options);
}

void AGameModeBase::PreLoginAsync(const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId,
	const FOnPreLoginCompleteDelegate& onComplete)
{
	FString errorMessage;
	PreLogin(options, address, uniqueId, errorMessage);
	onComplete.ExecuteIfBound(errorMessage);
}

APlayerController* AGameModeBase::Login(UPlayer*, ENetRole remoteRole, const FString& portal, const FString& options,
	const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	errorMessage = GameSession->ApproveLogin(options);
	if (!errorMessage.IsEmpty())
	{
		return nullptr;
	}
	APlayerController* const controller = SpawnPlayerController(remoteRole, options);
	if (!controller)
	{
		errorMessage = TEXT("The server could not make a player");
		return nullptr;
	}
	errorMessage = InitNewPlayer(controller, uniqueId, options, portal);
	if (!errorMessage.IsEmpty())
	{
		controller->Destroy();
		return nullptr;
	}
	return controller;
}

APlayerController* AGameModeBase::SpawnPlayerController(ENetRole remoteRole, const FString&)
{
	APlayerController* const controller =
		GetWorld()->SpawnActorDeferred<APlayerController>(PlayerControllerClass.Get(), FTransform::Identity);
	if (!controller)
	{
		return nullptr;
	}
	// The role is set before the controller begins play, because local and remote players are initialized differently.
	if (remoteRole == ROLE_AutonomousProxy)
	{
		controller->SetAutonomousProxy(true);
	}
	else
	{
		controller->SetAsLocalPlayerController();
	}
	controller->FinishSpawning(FTransform::Identity);
	return IsValid(controller) ? controller : nullptr;
}

/** Returns the name on one line, so that a host can type it in the console. */
static FString MakePlayerName(FString name)
{
	constexpr int32 MaxNameLength = 32;
	for (TCHAR& c : name)
	{
		c = FChar::IsControl(c) || c == '"' ? TEXT(' ') : c;
	}
	TArray<FString> words;
	name.ParseIntoArrayWS(words);
	return FString::Join(words, TEXT(" ")).Left(MaxNameLength).TrimEnd();
}

FString AGameModeBase::InitNewPlayer(
	APlayerController* newController, const FUniqueNetIdRepl& uniqueId, const FString& options, const FString& portal)
{
	if (!newController->PlayerState)
	{
		return TEXT("The server could not make a player state");
	}
	GameSession->RegisterPlayer(newController, uniqueId, UGameplayStatics::HasOption(options, TEXT("bIsFromInvite")));

	// Until there is a pawn, the player looks from the start location.
	if (AActor* const start = FindPlayerStart(newController, portal))
	{
		newController->StartSpot = start;
		newController->SetActorLocation(start->GetActorLocation());
		newController->SetControlRotation(FRotator(0, start->GetActorRotation().Yaw, 0));
	}

	ChangeName(newController, MakePlayerName(UGameplayStatics::ParseOption(options, TEXT("Name"))), false);
	return FString();
}

void AGameModeBase::ChangeName(AController* controller, const FString& newName, bool)
{
	if (controller && controller->PlayerState && !newName.IsEmpty())
	{
		controller->PlayerState->SetPlayerName(newName);
	}
}

void AGameModeBase::PostLogin(APlayerController* newPlayer)
{
	GenericPlayerInitialization(newPlayer);
	GameSession->PostLogin(newPlayer);
	HandleStartingNewPlayer(newPlayer);
}

void AGameModeBase::GenericPlayerInitialization(AController* controller)
{
	if (APlayerController* const player = Cast<APlayerController>(controller))
	{
		InitializeHUDForPlayer(player);
	}
}

void AGameModeBase::InitializeHUDForPlayer(APlayerController* newPlayer)
{
	newPlayer->ClientSetHUD(HUDClass);
}

void AGameModeBase::HandleStartingNewPlayer_Implementation(APlayerController* NewPlayer)
{
	if (bStartPlayersAsSpectators || MustSpectate(NewPlayer))
	{
		NewPlayer->ClientStartSpectating();
	}
	else if (PlayerCanRestart(NewPlayer))
	{
		RestartPlayer(NewPlayer);
	}
}

void AGameModeBase::Logout(AController* exiting)
{
	if (const APlayerController* const player = Cast<APlayerController>(exiting))
	{
		GameSession->NotifyLogout(player);
		GameSession->UnregisterPlayer(player);
	}
}
