#pragma once

#include "UObject/Object.h"
#include "ParticleSystem.generated.h"

class UParticleEmitter;

/** Base class of all effects. */
UCLASS(Abstract)
class ENGINE_API UFXSystemAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Seconds until an effect ends by itself. 0 means never. */
	UPROPERTY()
	float Duration = 0.f;
};

/** Importance of an effect. Emitters below the required level may be left out. */
UENUM()
enum class EParticleSignificanceLevel : uint8
{
	Low,
	Medium,
	High,
	Critical
};

/** An effect that consists of particle emitters. */
UCLASS()
class ENGINE_API UParticleSystem : public UFXSystemAsset
{
	GENERATED_BODY()

public:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleEmitter>> Emitters;
};
