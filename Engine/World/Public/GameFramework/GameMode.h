#pragma once

#include "GameFramework/GameModeBase.h"
#include "GameMode.generated.h"

namespace MatchState
{
	extern ENGINE_API const FName EnteringMap;
	extern ENGINE_API const FName WaitingToStart;
	extern ENGINE_API const FName InProgress;
	extern ENGINE_API const FName WaitingPostMatch;
	extern ENGINE_API const FName LeavingMap;
}

/** Rules of a game that is played in matches. Keeps the player states of players who left. */
UCLASS(Config = Game)
class ENGINE_API AGameMode : public AGameModeBase
{
	GENERATED_BODY()

public:
	explicit AGameMode(const FObjectInitializer& initializer = FObjectInitializer::Get());

	FName GetMatchState() const { return MatchState; }
	virtual bool IsMatchInProgress() const;
	bool HasMatchStarted() const override;
	virtual void StartMatch();
	virtual void EndMatch();

	void StartPlay() override;
	void PostLogin(APlayerController* newPlayer) override;
	void Logout(AController* exiting) override;
	bool PlayerCanRestart_Implementation(APlayerController* Player) override;
	void ProcessServerTravel(const FString& url, bool absolute = false) override;
	void Tick(float deltaSeconds) override;

	/** Stores the state of a player who left. */
	virtual void AddInactivePlayer(APlayerState* playerState, APlayerController* controller);
	/** Restores the stored state of a player who returned. Returns true if there was one. */
	virtual bool FindInactivePlayer(APlayerController* controller);
	virtual void OverridePlayerState(APlayerController* controller, APlayerState* oldPlayerState);

	UPROPERTY()
	TArray<TObjectPtr<APlayerState>> InactivePlayerArray;
	/** Seconds after which the stored state of a player who left is destroyed; 0 = never. */
	UPROPERTY()
	float InactivePlayerStateLifeSpan = 300.f;
	UPROPERTY()
	uint8 bDelayedStart : 1 = false;

protected:
	/** Replaces the new player state of a returned player with the stored one. */
	void GiveBackPlayerState(APlayerController* controller, APlayerState* kept);
	virtual void SetMatchState(FName newState);
	virtual void OnMatchStateSet();
	virtual void HandleMatchIsWaitingToStart();
	virtual void HandleMatchHasStarted();
	virtual void HandleMatchHasEnded();
	virtual void HandleLeavingMap() {}
	UFUNCTION(BlueprintNativeEvent)
	bool ReadyToStartMatch();
	virtual bool ReadyToStartMatch_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	bool ReadyToEndMatch();
	virtual bool ReadyToEndMatch_Implementation() { return false; }

	UPROPERTY(Transient)
	FName MatchState;
};
