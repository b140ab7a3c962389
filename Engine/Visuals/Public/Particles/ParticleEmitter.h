#pragma once

#include "UObject/Object.h"
#include "ParticleEmitter.generated.h"

class UParticleLODLevel;

UCLASS(EditInlineNew)
class ENGINE_API UParticleEmitter : public UObject
{
	GENERATED_BODY()

public:
	/** Nearest level first. */
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleLODLevel>> LODLevels;
};
