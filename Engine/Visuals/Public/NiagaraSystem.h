#pragma once

#include "Particles/ParticleSystem.h"
#include "NiagaraSystem.generated.h"

/** Asset of a particle effect. This is the newer of two formats, the older one is UParticleSystem. */
UCLASS()
class ENGINE_API UNiagaraSystem : public UFXSystemAsset
{
	GENERATED_BODY()
};
