#pragma once

#include "Particles/ParticleSystem.h"
#include "NiagaraSystem.generated.h"

/** An effect of the newer kind. */
UCLASS()
class ENGINE_API UNiagaraSystem : public UFXSystemAsset
{
	GENERATED_BODY()
};
