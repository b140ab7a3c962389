#pragma once

#include "UObject/Object.h"
#include "ParticleModule.generated.h"

/** A property of an emitter's particles. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UParticleModule : public UObject
{
	GENERATED_BODY()
};
