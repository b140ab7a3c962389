#pragma once

#include "GameFramework/Info.h"
#include "GameStateBase.generated.h"

class AController;
class AGameModeBase;
class APlayerState;

/** State of the game that server and clients share: players, whether play has begun, and the server's time. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameStateBase : public AInfo
{
	GENERATED_BODY()

public:
	explicit AGameStateBase(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Null on clients, which have to use GetDefaultGameMode instead. */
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

	/** Players in order of arrival, without those who left. */
	UPROPERTY(Transient)
	TArray<TObjectPtr<APlayerState>> PlayerArray;
	/** Called by each player state when it is created and when it is destroyed, on server and clients. */
	virtual void AddPlayerState(APlayerState* playerState);
	virtual void RemovePlayerState(APlayerState* playerState);

	/** Returns the server's world time in seconds. On clients, the time is estimated, and small errors are corrected gradually. */
	virtual double GetServerWorldTimeSeconds() const;
	/** Server time minus the time of this client's world. Empty until the server has sent its time. */
	TOptional<double> ServerWorldTimeSecondsDelta;
	virtual bool HasBegunPlay() const { return bReplicatedHasBegunPlay; }
	virtual bool HasMatchStarted() const;
	/** Begins play in the world of this server or client. */
	virtual void HandleBeginPlay();
	virtual void ReceivedGameModeClass() {}

	void PreInitializeComponents() override;
	void PostInitializeComponents() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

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
	/** Seconds between two updates of the server time. */
	UPROPERTY()
	float ServerWorldTimeSecondsUpdateFrequency = 0.1f;

private:
	FTimerHandle TimerHandle_UpdateServerTimeSeconds;
};
