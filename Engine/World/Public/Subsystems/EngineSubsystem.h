#pragma once

#include "Subsystems/Subsystem.h"
#include "EngineSubsystem.generated.h"

/** One for the process, there before any world. */
UCLASS(Abstract)
class ENGINE_API UEngineSubsystem : public USubsystem
{
	GENERATED_BODY()
};
