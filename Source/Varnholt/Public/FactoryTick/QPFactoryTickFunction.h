#pragma once

#include "Engine/EngineBaseTypes.h"
#include "QPFactoryTickFunction.generated.h"

class AQPBuildableSubsystem;

/**
 * Runs the factory of a world, once a frame.
 *
 * Each building carries one too, which is never registered: its `bCanEverTick` says that the building takes part in the factory tick.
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
