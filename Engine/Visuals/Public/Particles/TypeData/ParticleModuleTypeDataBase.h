#pragma once

#include "Particles/ParticleModule.h"
#include "ParticleModuleTypeDataBase.generated.h"

/** What an emitter's particles are: meshes, beams, or drawn by the graphics device. */
UCLASS(Abstract)
class ENGINE_API UParticleModuleTypeDataBase : public UParticleModule
{
	GENERATED_BODY()
};
