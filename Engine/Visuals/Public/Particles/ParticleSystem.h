#pragma once

#include "UObject/Object.h"
#include "ParticleSystem.generated.h"

class UParticleEmitter;

/** What all effects are. Their kind is told by their class. */
UCLASS(Abstract)
class ENGINE_API UFXSystemAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Seconds from its start until an effect ends by itself; 0 = never. */
	UPROPERTY()
	float Duration = 0.f;
};

/** How much an effect matters. Beneath what is required, emitters may stay out. */
UENUM()
enum class EParticleSignificanceLevel : uint8
{
	Low,
	Medium,
	High,
	Critical
};

/** An effect made of streams of particles. */
UCLASS()
class ENGINE_API UParticleSystem : public UFXSystemAsset
{
	GENERATED_BODY()

public:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleEmitter>> Emitters;
};
