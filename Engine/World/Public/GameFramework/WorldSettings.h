#pragma once

#include "GameFramework/Info.h"
#include "WorldSettings.generated.h"

class AGameModeBase;

/**
 * Settings of a level, and the first actor in the level's list. The settings of the persistent level apply to the whole world.
 *
 * The class is set in the configuration. World settings are initialized before all other actors. Their NotifyBeginPlay begins play for all
 * actors.
 */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AWorldSettings : public AInfo
{
	GENERATED_BODY()

public:
	explicit AWorldSettings(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Begins play for all actors on the first call. Does nothing afterwards. */
	virtual void NotifyBeginPlay();
	virtual void NotifyMatchStarted();

	virtual float GetGravityZ() const;
	float GetEffectiveTimeDilation() const { return TimeDilation; }
	/** Converts a real frame time to game time. Never returns 0, because other code divides by the result. */
	float FixupDeltaSeconds(float realDeltaSeconds) const;
	/** Clamps the time dilation to the limits below, sets it and returns the new value. */
	virtual float SetTimeDilation(float timeDilation);
	/** Returns the player state of the player who paused the game. Null while the game runs. */
	AActor* GetPauserPlayerState() const { return PauserPlayerState; }
	void SetPauserPlayerState(AActor* playerState) { PauserPlayerState = playerState; }

	UPROPERTY(Config)
	TSubclassOf<AGameModeBase> DefaultGameMode;
	UPROPERTY()
	uint8 bGlobalGravitySet : 1 = false;
	UPROPERTY()
	float GlobalGravityZ = 0.f;
	/** Height in cm. An actor that falls below it is destroyed (see AActor::FellOutOfWorld). Set by each map. */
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
