#pragma once

#include "Particles/ParticleSystem.h"
#include "NiagaraSystem.generated.h"

/** The newer type of effect. UParticleSystem is the older one. */
UCLASS()
class ENGINE_API UNiagaraSystem : public UFXSystemAsset
{
	GENERATED_BODY()
};
