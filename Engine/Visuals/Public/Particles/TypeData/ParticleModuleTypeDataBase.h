#pragma once

#include "Particles/ParticleModule.h"
#include "ParticleModuleTypeDataBase.generated.h"

/** Kind of particles, such as meshes, beams or GPU particles. */
UCLASS(Abstract)
class ENGINE_API UParticleModuleTypeDataBase : public UParticleModule
{
	GENERATED_BODY()
};
