#pragma once

#include "Subsystems/Subsystem.h"
#include "EngineSubsystem.generated.h"

/** A subsystem of the engine. Created once per process, before any world. */
UCLASS(Abstract)
class ENGINE_API UEngineSubsystem : public USubsystem
{
	GENERATED_BODY()
};
