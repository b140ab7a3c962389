#pragma once

#include "GameFramework/Info.h"
#include "WorldSettings.generated.h"

class AGameModeBase;

/**
 * What is true for a whole level: each has one, first in its list of actors; that of the persistent level speaks for the world.
 *
 * Its class comes from configuration. It initialises before any other actor, and begins play for all of them.
 */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AWorldSettings : public AInfo
{
	GENERATED_BODY()

public:
	explicit AWorldSettings(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Begins play for every actor the first time; harmless afterwards. */
	virtual void NotifyBeginPlay();
	virtual void NotifyMatchStarted();

	virtual float GetGravityZ() const;
	float GetEffectiveTimeDilation() const { return TimeDilation; }
	/** Game time in that much real time, never 0: balances and rates divide by it. */
	float FixupDeltaSeconds(float realDeltaSeconds) const;
	/** Kept within the limits below. Returns what holds now. */
	virtual float SetTimeDilation(float timeDilation);
	/** Who paused the game; null while it runs. */
	AActor* GetPauserPlayerState() const { return PauserPlayerState; }
	void SetPauserPlayerState(AActor* playerState) { PauserPlayerState = playerState; }

	UPROPERTY(Config)
	TSubclassOf<AGameModeBase> DefaultGameMode;
	UPROPERTY()
	uint8 bGlobalGravitySet : 1 = false;
	UPROPERTY()
	float GlobalGravityZ = 0.f;
	/** Whatever falls below this height has left the world. Maps say how deep theirs is. */
	UPROPERTY()
	float KillZ = -10000000.f;
	UPROPERTY(Replicated)
	float TimeDilation = 1.f;
	UPROPERTY(Config)
	float MinGlobalTimeDilation = 0.0001f;
	UPROPERTY(Config)
	float MaxGlobalTimeDilation = 20.f;
	UPROPERTY(Config)
	float MinUndilatedFrameTime = 0.0005f;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

private:
	UPROPERTY(Replicated)
	TObjectPtr<AActor> PauserPlayerState;
};
