#include "GameFramework/GameModeBase.h"

#include "Engine/World.h"
#include "GameFramework/DefaultPawn.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/HUD.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "GameFramework/SpectatorPawn.h"
#include "GameFramework/WorldSettings.h"

AGameModeBase::AGameModeBase(const FObjectInitializer& initializer) : Super(initializer)
{
	GameSessionClass = AGameSession::StaticClass();
	GameStateClass = AGameStateBase::StaticClass();
	PlayerControllerClass = APlayerController::StaticClass();
	PlayerStateClass = APlayerState::StaticClass();
	HUDClass = AHUD::StaticClass();
	DefaultPawnClass = ADefaultPawn::StaticClass();
	SpectatorClass = ASpectatorPawn::StaticClass();
	DefaultPlayerName = FText::FromString(TEXT("Player"));
}

TSubclassOf<AGameSession> AGameModeBase::GetGameSessionClass() const
{
	return GameSessionClass ? GameSessionClass : TSubclassOf<AGameSession>(AGameSession::StaticClass());
}

void AGameModeBase::InitGame(const FString&, const FString& options, FString&)
{
	OptionsString = options;
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	GameSession = GetWorld()->SpawnActor<AGameSession>(GetGameSessionClass().Get(), parameters);
	GameSession->InitOptions(options);
}

void AGameModeBase::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	GameState = GetWorld()->SpawnActor<AGameStateBase>(GameStateClass.Get(), parameters);
	GameState->AuthorityGameMode = this;
	GameState->GameModeClass = GetClass();
	InitGameState();
}

void AGameModeBase::StartPlay()
{
	GameState->HandleBeginPlay();
}

bool AGameModeBase::HasMatchStarted() const
{
	return GameState->HasMatchStarted();
}

int32 AGameModeBase::GetNumPlayers()
{
	return GetWorld()->GetNumPlayerControllers();
}

bool AGameModeBase::AllowCheats(APlayerController*)
{
	return IsNetMode(NM_Standalone);
}

bool AGameModeBase::AllowPausing(APlayerController*)
{
	return bPauseable || IsNetMode(NM_Standalone);
}

bool AGameModeBase::SetPause(APlayerController* controller, FCanUnpause canUnpauseDelegate)
{
	if (!controller || !AllowPausing(controller))
	{
		return false;
	}
	Pausers.Add(MoveTemp(canUnpauseDelegate));
	AWorldSettings* const settings = GetWorld()->GetWorldSettings();
	if (!settings->GetPauserPlayerState())
	{
		settings->SetPauserPlayerState(controller->PlayerState);
	}
	return true;
}

bool AGameModeBase::ClearPause()
{
	// Keeps only the reasons that still forbid the game to continue.
	Pausers.RemoveAll([](const FCanUnpause& canUnpause) { return !canUnpause.IsBound() || canUnpause.Execute(); });
	if (Pausers.IsEmpty())
	{
		GetWorld()->GetWorldSettings()->SetPauserPlayerState(nullptr);
	}
	return Pausers.IsEmpty();
}

bool AGameModeBase::IsPaused() const
{
	return !Pausers.IsEmpty();
}

void AGameModeBase::ReturnToMainMenuHost()
{
	if (GameSession)
	{
		GameSession->ReturnToMainMenuHost();
	}
}

void AGameModeBase::ProcessServerTravel(const FString& url, bool absolute)
{
	UWorld* const world = GetWorld();
	for (auto controller = world->GetPlayerControllerIterator(); controller; ++controller)
	{
		if (!(*controller)->IsLocalController())
		{
			// A relative URL keeps the host, so the clients connect to this server again.
			(*controller)->ClientTravel(url, TRAVEL_Relative);
		}
	}
	world->NextURL = url;
	world->NextTravelType = absolute ? TRAVEL_Absolute : TRAVEL_Relative;
}
