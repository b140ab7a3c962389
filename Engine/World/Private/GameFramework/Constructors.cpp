#include "Components/CapsuleComponent.h"
#include "Components/SphereComponent.h"
#include "Camera/PlayerCameraManager.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/FloatingPawnMovement.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/GameState.h"
#include "GameFramework/HUD.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerStart.h"
#include "GameFramework/PlayerState.h"
#include "GameFramework/SpectatorPawn.h"

const FName ADefaultPawn::MovementComponentName(TEXT("MovementComponent0"));
const FName ADefaultPawn::CollisionComponentName(TEXT("CollisionComponent0"));

AController::AController(const FObjectInitializer& initializer) : Super(initializer)
{
	bHidden = true;
	bOnlyRelevantToOwner = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("TransformComponent0"));
}

APlayerController::APlayerController(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bTickEvenWhenPaused = true;
	bReplicates = true;
	CheatClass = UCheatManager::StaticClass();
	PlayerCameraManagerClass = APlayerCameraManager::StaticClass();
}

APawn::APawn(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
	bReplicateMovement = true;
	NetPriority = 3.f;
	SpawnCollisionHandlingMethod = ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
}

ADefaultPawn::ADefaultPawn(const FObjectInitializer& initializer) : Super(initializer)
{
	CollisionComponent = CreateDefaultSubobject<USphereComponent>(CollisionComponentName);
	CollisionComponent->InitSphereRadius(35.f);
	RootComponent = CollisionComponent;
	MovementComponent = CreateDefaultSubobject<UPawnMovementComponent, UFloatingPawnMovement>(MovementComponentName);
	MovementComponent->UpdatedComponent = CollisionComponent;
}

ASpectatorPawn::ASpectatorPawn(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = false;
	bActorEnableCollision = false;
}

AGameModeBase::AGameModeBase(const FObjectInitializer& initializer) : Super(initializer)
{
	GameSessionClass = AGameSession::StaticClass();
	GameStateClass = AGameStateBase::StaticClass();
	PlayerControllerClass = APlayerController::StaticClass();
	PlayerStateClass = APlayerState::StaticClass();
	HUDClass = AHUD::StaticClass();
	DefaultPawnClass = ADefaultPawn::StaticClass();
	SpectatorClass = ASpectatorPawn::StaticClass();
}

AGameMode::AGameMode(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bTickEvenWhenPaused = true;
	GameStateClass = AGameState::StaticClass();
	MatchState = MatchState::EnteringMap;
}

AGameState::AGameState(const FObjectInitializer& initializer) : Super(initializer) {}

APlayerState::APlayerState(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = true;
	bAlwaysRelevant = true;
	NetUpdateFrequency = 1.f;
}

APlayerStart::APlayerStart(const FObjectInitializer& initializer) : Super(initializer)
{
	CapsuleComponent = CreateDefaultSubobject<UCapsuleComponent>(TEXT("CollisionCapsule"));
	CapsuleComponent->InitCapsuleSize(40.f, 92.f);
	RootComponent = CapsuleComponent;
}
