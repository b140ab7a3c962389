#pragma once

#include "UObject/Object.h"
#include "ParticleLODLevel.generated.h"

class UParticleModule;
class UParticleModuleTypeDataBase;

/** Version of an emitter that is used at a certain distance. */
UCLASS(EditInlineNew)
class ENGINE_API UParticleLODLevel : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY(Instanced)
	TArray<TObjectPtr<UParticleModule>> Modules;
	/** Null for plain sprites. */
	UPROPERTY(Instanced)
	TObjectPtr<UParticleModuleTypeDataBase> TypeDataModule;
};
