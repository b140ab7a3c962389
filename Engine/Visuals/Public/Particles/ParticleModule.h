#pragma once

#include "UObject/Object.h"
#include "ParticleModule.generated.h"

/** Base class of modules. Each module controls one property of an emitter's particles, such as their color. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UParticleModule : public UObject
{
	GENERATED_BODY()
};
