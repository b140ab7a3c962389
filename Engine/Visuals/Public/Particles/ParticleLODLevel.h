#pragma once

#include "UObject/Object.h"
#include "ParticleLODLevel.generated.h"

class UParticleModule;
class UParticleModuleTypeDataBase;

/** Version of a particle emitter that is used within a certain distance from the camera. */
UCLASS(EditInlineNew)
class ENGINE_API UParticleLODLevel : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleModule>> Modules;
	/** Determines the kind of particles, such as meshes or beams. Null means that the particles are simple sprites. */
	UPROPERTY(Instanced)
	TObjectPtr<UParticleModuleTypeDataBase> TypeDataModule;
};
