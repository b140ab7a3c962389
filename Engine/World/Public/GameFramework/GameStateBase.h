#pragma once

#include "GameFramework/Info.h"
#include "GameStateBase.generated.h"

class AController;
class AGameModeBase;
class APlayerState;
class ASpectatorPawn;

/** What every machine knows of the game: its players, whether play has begun, the server's time. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameStateBase : public AInfo
{
	GENERATED_BODY()

public:
	explicit AGameStateBase(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Null on clients; ask GetDefaultGameMode there. */
	UPROPERTY(Transient)
	TObjectPtr<AGameModeBase> AuthorityGameMode;
	UPROPERTY(ReplicatedUsing = OnRep_GameModeClass)
	TSubclassOf<AGameModeBase> GameModeClass;
	const AGameModeBase* GetDefaultGameMode() const;
	template <typename T>
	const T* GetDefaultGameMode() const
	{
		return Cast<T>(GetDefaultGameMode());
	}

	/** In order of arrival. Players who left are not in it. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<APlayerState>> PlayerArray;
	/** Each player state calls these when it comes and goes, on every machine. */
	virtual void AddPlayerState(APlayerState* playerState);
	virtual void RemovePlayerState(APlayerState* playerState);

	/** The server's world time, on every machine, without jumps. */
	virtual double GetServerWorldTimeSeconds() const;
	/** What is added to this machine's world time; empty until the server's first word. */
	TOptional<double> ServerWorldTimeSecondsDelta;
	virtual bool HasBegunPlay() const { return bReplicatedHasBegunPlay; }
	virtual bool HasMatchStarted() const;
	/** Begins play on this machine. */
	virtual void HandleBeginPlay();
	virtual void ReceivedGameModeClass() {}

	void PreInitializeComponents() override;
	void PostInitializeComponents() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	UPROPERTY(Transient)
	TSubclassOf<ASpectatorPawn> SpectatorClass;

protected:
	virtual void UpdateServerTimeSeconds();
	UFUNCTION()
	virtual void OnRep_GameModeClass();
	UFUNCTION()
	virtual void OnRep_ReplicatedHasBegunPlay();
	UFUNCTION()
	virtual void OnRep_ReplicatedWorldTimeSecondsDouble();

	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedHasBegunPlay)
	bool bReplicatedHasBegunPlay = false;
	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedWorldTimeSecondsDouble)
	double ReplicatedWorldTimeSecondsDouble = 0;
	/** Seconds between two words of the server. */
	UPROPERTY()
	float ServerWorldTimeSecondsUpdateFrequency = 0.1f;

private:
	FTimerHandle TimerHandle_UpdateServerTimeSeconds;
};
