#pragma once

#include "Particles/TypeData/ParticleModuleTypeDataBase.h"
#include "ParticleModuleTypeDataGpu.generated.h"

/** Particles that the graphics device moves by itself. */
UCLASS()
class ENGINE_API UParticleModuleTypeDataGpu : public UParticleModuleTypeDataBase
{
	GENERATED_BODY()
};
