#pragma once

#include "UObject/Object.h"
#include "ParticleSystem.generated.h"

class UParticleEmitter;

/** Base class of all assets for particle effects. */
UCLASS(Abstract)
class ENGINE_API UFXSystemAsset : public UObject
{
	GENERATED_BODY()

public:
	/** Duration of the effect, in seconds. 0 means that it continues until code stops it. */
	UPROPERTY()
	float Duration = 0.f;
};

/** Importance of an emitter. An effect can leave out all emitters that are less important than a chosen level. */
UENUM()
enum class EParticleSignificanceLevel : uint8
{
	Low,
	Medium,
	High,
	Critical
};

/** Asset of a particle effect that consists of several emitters. */
UCLASS()
class ENGINE_API UParticleSystem : public UFXSystemAsset
{
	GENERATED_BODY()

public:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleEmitter>> Emitters;
};
