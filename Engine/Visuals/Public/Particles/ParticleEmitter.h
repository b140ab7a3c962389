#pragma once

#include "UObject/Object.h"
#include "ParticleEmitter.generated.h"

class UParticleLODLevel;

/** One stream of particles of an effect. */
UCLASS(EditInlineNew)
class ENGINE_API UParticleEmitter : public UObject
{
	GENERATED_BODY()

public:
	/** Nearest first. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleLODLevel>> LODLevels;
};
