#include "GameFramework/PlayerController.h"

#include "Camera/PlayerCameraManager.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/HUD.h"
#include "GameFramework/PlayerInput.h"
#include "GameFramework/PlayerState.h"
#include "GameFramework/SpectatorPawn.h"

APlayerController::APlayerController(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bTickEvenWhenPaused = true;
	bReplicates = true;
	NetPriority = 3.f;
	CheatClass = UCheatManager::StaticClass();
	PlayerCameraManagerClass = APlayerCameraManager::StaticClass();
}

void APlayerController::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	if (!IsNetMode(NM_Client))
	{
		InitPlayerState();
	}
	if (PlayerCameraManagerClass)
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		parameters.Instigator = GetInstigator();
		parameters.ObjectFlags = RF_Transient;
		PlayerCameraManager = GetWorld()->SpawnActor<APlayerCameraManager>(PlayerCameraManagerClass.Get(), parameters);
		PlayerCameraManager->InitializeFor(this);
	}
	AddCheats();
}

void APlayerController::Destroyed()
{
	if (HasAuthority())
	{
		if (GetPawn())
		{
			PawnLeavingGame();
		}
		if (AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode())
		{
			gameMode->Logout(this);
		}
	}
	StopSpectating();
	for (AActor* companion : {static_cast<AActor*>(MyHUD), static_cast<AActor*>(PlayerCameraManager)})
	{
		if (companion)
		{
			companion->Destroy();
		}
	}
	MyHUD = nullptr;
	PlayerCameraManager = nullptr;
	PlayerInput = nullptr;
	CheatManager = nullptr;
	if (Player && Player->PlayerController == this)
	{
		Player->PlayerController = nullptr;
	}
	Super::Destroyed();
}

void APlayerController::PawnLeavingGame()
{
	if (APawn* const pawn = GetPawn())
	{
		UnPossess();
		pawn->Destroy();
	}
}

bool APlayerController::DestroyNetworkActorHandled()
{
	return false;
}

void APlayerController::SetPlayer(UPlayer* player)
{
	check(player);
	if (player->PlayerController && player->PlayerController != this)
	{
		player->PlayerController->Player = nullptr;
	}
	Player = player;
	player->PlayerController = this;
	if (ULocalPlayer* const localPlayer = GetLocalPlayer())
	{
		bIsLocalPlayerController = true;
		InitInputSystem();
		localPlayer->ReceivedPlayerController(this);
	}
	else if (UNetConnection* const connection = Cast<UNetConnection>(player))
	{
		NetConnection = connection;
		connection->OwningActor = this;
	}
}

ULocalPlayer* APlayerController::GetLocalPlayer() const
{
	return Cast<ULocalPlayer>(Player.Get());
}

bool APlayerController::IsLocalController() const
{
	// Clients never receive the controllers of other players, so each controller on a client is local.
	return bIsLocalPlayerController || IsNetMode(NM_Client);
}

void APlayerController::TickActor(float deltaTime, ELevelTick tickType, FActorTickFunction& thisTickFunction)
{
	const bool isLocal = Player && IsLocalController();
	if (tickType == LEVELTICK_PauseTick)
	{
		// Input is also needed during a pause, to end it.
		if (isLocal)
		{
			TickPlayerInput(deltaTime, true);
		}
		return;
	}
	if (isLocal)
	{
		PlayerTick(deltaTime);
	}
	if (!IsPendingKillPending())
	{
		Super::TickActor(deltaTime, tickType, thisTickFunction);
	}
}

void APlayerController::PlayerTick(float deltaTime)
{
	TickPlayerInput(deltaTime, false);
	UpdateRotation(deltaTime);
}

void APlayerController::OnPossess(APawn* pawn)
{
	Super::OnPossess(pawn);
	if (pawn && GetPawn() == pawn)
	{
		ClientRestart(pawn);
	}
}

void APlayerController::SetPawn(APawn* pawn)
{
	const bool looksThroughPawn = GetPawn() && GetViewTarget() == GetPawn();
	if (!pawn)
	{
		// Moves the controller to the last view location. A player without a pawn then keeps this view.
		FRotator rotation;
		FVector location;
		GetPlayerViewPoint(location, rotation);
		SetActorLocation(location);
	}
	Super::SetPawn(pawn);
	if (GetPawn())
	{
		StopSpectating();
		SetViewTarget(GetPawn());
		if (bCinematicMode && bHidePawnInCinematicMode)
		{
			GetPawn()->SetActorHiddenInGame(true);
		}
	}
	else if (looksThroughPawn)
	{
		SetViewTarget(this);
	}
}

void APlayerController::ClientRestart_Implementation(APawn* NewPawn)
{
	ResetIgnoreInputFlags();
	// NewPawn is null if the call has arrived before the pawn. OnRep_Pawn then repeats the call.
	bWaitsForPawn = !NewPawn;
	if (!NewPawn)
	{
		return;
	}
	AcknowledgedPawn = nullptr;
	if (!HasAuthority())
	{
		SetControlRotation(NewPawn->GetActorRotation());
		if (GetPawn() != NewPawn)
		{
			SetPawn(NewPawn);
		}
		NewPawn->ReceiveController(this);
	}
	AcknowledgePossession(NewPawn);
	NewPawn->PawnClientRestart();
}

void APlayerController::OnRep_Pawn()
{
	Super::OnRep_Pawn();
	if (bWaitsForPawn && GetPawn())
	{
		ClientRestart_Implementation(GetPawn());
	}
}

void APlayerController::AcknowledgePossession(APawn* pawn)
{
	if (GetLocalPlayer())
	{
		AcknowledgedPawn = pawn;
		ServerAcknowledgePossession(pawn);
	}
}

void APlayerController::ServerAcknowledgePossession_Implementation(APawn* P)
{
	if (P == GetPawn())
	{
		AcknowledgedPawn = P;
	}
}

APawn* APlayerController::GetPawnOrSpectator() const
{
	return GetPawn() ? GetPawn() : SpectatorPawn.Get();
}

void APlayerController::ClientStartSpectating_Implementation()
{
	const AGameStateBase* const gameState = GetWorld()->GetGameState();
	const AGameModeBase* const gameMode = gameState ? gameState->GetDefaultGameMode() : nullptr;
	if (!IsLocalController() || GetPawn() || SpectatorPawn || !gameMode)
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.ObjectFlags = RF_Transient;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	SpectatorPawn = GetWorld()->SpawnActor<ASpectatorPawn>(
		gameMode->SpectatorClass.Get(), GetActorLocation(), GetControlRotation(), parameters);
	if (SpectatorPawn)
	{
		SpectatorPawn->PossessedBy(this);
		SpectatorPawn->PawnClientRestart();
		SetViewTarget(SpectatorPawn);
	}
}

void APlayerController::StopSpectating()
{
	if (APawn* const spectator = Exchange(SpectatorPawn, nullptr))
	{
		spectator->UnPossessed();
		spectator->Destroy();
	}
}

bool APlayerController::GetStreamingSource(FWorldPartitionStreamingSource& outSource) const
{
	if (!bEnableStreamingSource)
	{
		return false;
	}
	GetStreamingSourceLocationAndRotation(outSource.Location, outSource.Rotation);
	outSource.Name = GetFName();
	return true;
}

void APlayerController::GetStreamingSourceLocationAndRotation(FVector& outLocation, FRotator& outRotation) const
{
	GetPlayerViewPoint(outLocation, outRotation);
}
