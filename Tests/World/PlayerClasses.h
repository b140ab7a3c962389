#pragma once

#include "GameFramework/DefaultPawn.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "PlayerClasses.generated.h"

// A game whose rules, players and bodies record their calls in order, such as "Ann.SetPawn(none > Body)".

UCLASS()
class ARecordingSession : public AGameSession
{
	GENERATED_BODY()

public:
	FString ApproveLogin(const FString& options) override;
	void RegisterPlayer(APlayerController* newPlayer, const FUniqueNetIdRepl& uniqueId, bool wasFromInvite) override;
	void PostLogin(APlayerController* newPlayer) override;
	void NotifyLogout(const APlayerController* controller) override;
	void UnregisterPlayer(const APlayerController* exitingPlayer) override;
	void HandleMatchHasStarted() override;
};

UCLASS()
class ARecordingPlayerState : public APlayerState
{
	GENERATED_BODY()

public:
	void OnReactivated() override;
	void UnregisterPlayerWithSession() override;
};

UCLASS()
class ARecordingController : public APlayerController
{
	GENERATED_BODY()

public:
	void SetPawn(APawn* pawn) override;
	void AcknowledgePossession(APawn* pawn) override;
	void ClientRestart_Implementation(APawn* NewPawn) override;
	void PawnLeavingGame() override;

	/** If true, the body stays in the world when the player leaves. */
	bool KeepsBody = false;

protected:
	void BeginPlay() override;
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;
};

UCLASS()
class ARecordingPawn : public ADefaultPawn
{
	GENERATED_BODY()

public:
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void OnPlayerStateChanged(APlayerState* newPlayerState, APlayerState* oldPlayerState) override;
	void SetupPlayerInputComponent(UInputComponent* component) override;
};

UCLASS()
class ARecordingGameMode : public AGameMode
{
	GENERATED_BODY()

public:
	explicit ARecordingGameMode(const FObjectInitializer& initializer = FObjectInitializer::Get());

	APlayerController* Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal, const FString& options,
		const FUniqueNetIdRepl& uniqueId, FString& errorMessage) override;
	void PostLogin(APlayerController* newPlayer) override;
	void Logout(AController* exiting) override;
	bool FindInactivePlayer(APlayerController* controller) override;
	void RestartPlayer(AController* newPlayer) override;
	AActor* ChoosePlayerStart_Implementation(AController* Player) override;
	APawn* SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform) override;
	void InitStartSpot_Implementation(AActor* StartSpot, AController* NewPlayer) override;
	void FinishRestartPlayer(AController* newPlayer, const FRotator& startRotation) override;
};
