#pragma once

#include "GameFramework/GameStateBase.h"
#include "GameState.generated.h"

/** The state of a game that is played in matches. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameState : public AGameStateBase
{
	GENERATED_BODY()

public:
	explicit AGameState(const FObjectInitializer& initializer = FObjectInitializer::Get());

	FName GetMatchState() const { return MatchState; }
	void SetMatchState(FName state);
	virtual bool IsMatchInProgress() const;
	bool HasMatchStarted() const override;
	void HandleBeginPlay() override;
	UFUNCTION()
	virtual void OnRep_MatchState();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

protected:
	virtual void HandleMatchIsWaitingToStart() {}
	virtual void HandleMatchHasStarted();
	virtual void HandleMatchHasEnded() {}
	virtual void HandleLeavingMap() {}

	UPROPERTY(ReplicatedUsing = OnRep_MatchState)
	FName MatchState;
};
