#include "PlayerClasses.h"

#include "Engine/World.h"
#include "LifeActors.h"

namespace
{
	/** Returns the name of a player, or the class of any other actor. */
	FString GetLabel(const AActor* actor)
	{
		const AController* const controller = Cast<AController>(actor);
		const APlayerState* const state = controller ? controller->PlayerState.Get() : Cast<APlayerState>(actor);
		return state   ? state->GetPlayerName()
			   : actor ? actor->GetClass()->GetName().Replace(TEXT("Recording"), TEXT(""))
					   : TEXT("none");
	}

	template <typename... Actors>
	void Record(const AActor* who, const TCHAR* event, Actors... actors)
	{
		FString arguments;
		((arguments += (arguments.IsEmpty() ? TEXT("") : TEXT(" > ")) + GetLabel(actors)), ...);
		const TCHAR* const machine = who->IsNetMode(NM_Client) ? TEXT("client: ") : TEXT("");
		GetEvents().Add(FString::Printf(TEXT("%s%s.%s(%s)"), machine, *GetLabel(who), event, *arguments));
	}
}

FString ARecordingSession::ApproveLogin(const FString& options)
{
	Record(this, TEXT("ApproveLogin"));
	return Super::ApproveLogin(options);
}

void ARecordingSession::RegisterPlayer(APlayerController* newPlayer, const FUniqueNetIdRepl& uniqueId, bool wasFromInvite)
{
	Record(this, TEXT("RegisterPlayer"), newPlayer);
	Super::RegisterPlayer(newPlayer, uniqueId, wasFromInvite);
}

void ARecordingSession::PostLogin(APlayerController* newPlayer)
{
	Record(this, TEXT("PostLogin"), newPlayer);
	Super::PostLogin(newPlayer);
}

void ARecordingSession::NotifyLogout(const APlayerController* controller)
{
	Record(this, TEXT("NotifyLogout"), controller);
	Super::NotifyLogout(controller);
}

void ARecordingSession::UnregisterPlayer(const APlayerController* exitingPlayer)
{
	Record(this, TEXT("UnregisterPlayer"), exitingPlayer);
	Super::UnregisterPlayer(exitingPlayer);
}

void ARecordingSession::HandleMatchHasStarted()
{
	Record(this, TEXT("HandleMatchHasStarted"));
	Super::HandleMatchHasStarted();
}

void ARecordingPlayerState::OnReactivated()
{
	Record(this, TEXT("OnReactivated"));
	Super::OnReactivated();
}

void ARecordingPlayerState::UnregisterPlayerWithSession()
{
	Record(this, TEXT("UnregisterPlayerWithSession"));
	Super::UnregisterPlayerWithSession();
}

void ARecordingController::BeginPlay()
{
	Super::BeginPlay();
	Record(this, IsLocalController() ? TEXT("BeginPlay local") : TEXT("BeginPlay remote"));
}

void ARecordingController::OnPossess(APawn* pawn)
{
	Record(this, TEXT("OnPossess"), pawn);
	Super::OnPossess(pawn);
}

void ARecordingController::OnUnPossess()
{
	Record(this, TEXT("OnUnPossess"));
	Super::OnUnPossess();
}

void ARecordingController::SetPawn(APawn* pawn)
{
	Record(this, TEXT("SetPawn"), GetPawn(), pawn);
	Super::SetPawn(pawn);
}

void ARecordingController::ClientRestart_Implementation(APawn* NewPawn)
{
	Record(this, TEXT("ClientRestart"), NewPawn);
	Super::ClientRestart_Implementation(NewPawn);
}

void ARecordingController::AcknowledgePossession(APawn* pawn)
{
	Record(this, TEXT("AcknowledgePossession"), pawn);
	Super::AcknowledgePossession(pawn);
}

void ARecordingController::PawnLeavingGame()
{
	Record(this, TEXT("PawnLeavingGame"));
	if (KeepsBody)
	{
		UnPossess();
	}
	else
	{
		Super::PawnLeavingGame();
	}
}

void ARecordingPawn::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	Record(this, TEXT("PossessedBy"), newController);
}

void ARecordingPawn::UnPossessed()
{
	Super::UnPossessed();
	Record(this, TEXT("UnPossessed"));
}

void ARecordingPawn::OnPlayerStateChanged(APlayerState* newPlayerState, APlayerState* oldPlayerState)
{
	Super::OnPlayerStateChanged(newPlayerState, oldPlayerState);
	Record(this, TEXT("OnPlayerStateChanged"), oldPlayerState, newPlayerState);
}

void ARecordingPawn::SetupPlayerInputComponent(UInputComponent* component)
{
	Super::SetupPlayerInputComponent(component);
	Record(this, TEXT("SetupPlayerInputComponent"));
}

ARecordingGameMode::ARecordingGameMode(const FObjectInitializer& initializer) : Super(initializer)
{
	GameSessionClass = ARecordingSession::StaticClass();
	PlayerStateClass = ARecordingPlayerState::StaticClass();
	PlayerControllerClass = ARecordingController::StaticClass();
	DefaultPawnClass = ARecordingPawn::StaticClass();
	InactivePlayerStateLifeSpan = 0.f;
}

APlayerController* ARecordingGameMode::Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal,
	const FString& options, const FUniqueNetIdRepl& uniqueId, FString& errorMessage)
{
	Record(this, TEXT("Login"));
	return Super::Login(newPlayer, remoteRole, portal, options, uniqueId, errorMessage);
}

void ARecordingGameMode::PostLogin(APlayerController* newPlayer)
{
	Record(this, TEXT("PostLogin"), newPlayer);
	Super::PostLogin(newPlayer);
}

void ARecordingGameMode::Logout(AController* exiting)
{
	Record(this, TEXT("Logout"), exiting);
	Super::Logout(exiting);
}

bool ARecordingGameMode::FindInactivePlayer(APlayerController* controller)
{
	Record(this, TEXT("FindInactivePlayer"), controller);
	return Super::FindInactivePlayer(controller);
}

void ARecordingGameMode::RestartPlayer(AController* newPlayer)
{
	Record(this, TEXT("RestartPlayer"), newPlayer);
	Super::RestartPlayer(newPlayer);
}

AActor* ARecordingGameMode::ChoosePlayerStart_Implementation(AController* Player)
{
	Record(this, TEXT("ChoosePlayerStart"), Player);
	return Super::ChoosePlayerStart_Implementation(Player);
}

APawn* ARecordingGameMode::SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform)
{
	Record(this, TEXT("SpawnDefaultPawnAtTransform"), NewPlayer);
	return Super::SpawnDefaultPawnAtTransform_Implementation(NewPlayer, SpawnTransform);
}

void ARecordingGameMode::InitStartSpot_Implementation(AActor* StartSpot, AController* NewPlayer)
{
	Record(this, TEXT("InitStartSpot"), NewPlayer->GetPawn(), StartSpot);
	Super::InitStartSpot_Implementation(StartSpot, NewPlayer);
}

void ARecordingGameMode::FinishRestartPlayer(AController* newPlayer, const FRotator& startRotation)
{
	Record(this, TEXT("FinishRestartPlayer"), newPlayer);
	Super::FinishRestartPlayer(newPlayer, startRotation);
}
