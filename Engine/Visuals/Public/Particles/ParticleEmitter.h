#pragma once

#include "UObject/Object.h"
#include "ParticleEmitter.generated.h"

class UParticleLODLevel;

UCLASS(EditInlineNew)
class ENGINE_API UParticleEmitter : public UObject
{
	GENERATED_BODY()

public:
	/** Versions of the emitter for different distances from the camera. The version for the shortest distance comes first. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleLODLevel>> LODLevels;
};
