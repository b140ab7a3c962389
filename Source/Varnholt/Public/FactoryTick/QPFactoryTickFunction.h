#pragma once

#include "Engine/EngineBaseTypes.h"
#include "QPFactoryTickFunction.generated.h"

class AQPBuildableSubsystem;

/**
 * Runs the factory of a world once per frame.
 *
 * Each building also has a member of this type, but it is never registered. Its `bCanEverTick` only determines whether the building takes
 * part in the factory tick.
 */
USTRUCT()
struct VARNHOLT_API FFactoryTickFunction : public FTickFunction
{
	GENERATED_BODY()

	void ExecuteTick(
		float deltaTime, ELevelTick tickType, ENamedThreads::Type currentThread, const FGraphEventRef& completionEvent) override;
	FString DiagnosticMessage() override;

	AQPBuildableSubsystem* Target = nullptr;
};
