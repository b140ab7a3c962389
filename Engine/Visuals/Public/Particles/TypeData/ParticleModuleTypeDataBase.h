#pragma once

#include "Particles/ParticleModule.h"
#include "ParticleModuleTypeDataBase.generated.h"

/** Base class of modules that determine the kind of particles, such as meshes or beams. */
UCLASS(Abstract)
class ENGINE_API UParticleModuleTypeDataBase : public UParticleModule
{
	GENERATED_BODY()
};
