#pragma once

#include "Particles/TypeData/ParticleModuleTypeDataBase.h"
#include "ParticleModuleTypeDataGpu.generated.h"

/** Module for particles that are simulated on the graphics device. */
UCLASS()
class ENGINE_API UParticleModuleTypeDataGpu : public UParticleModuleTypeDataBase
{
	GENERATED_BODY()
};
