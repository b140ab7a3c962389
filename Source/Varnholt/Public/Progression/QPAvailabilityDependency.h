#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPAvailabilityDependency.generated.h"

class AQPPlayerState;

/**
 * A condition that has to be met before a schematic, a research tree or a message becomes available.
 *
 * Each subclass (QPAvailabilityDependencies.h) overrides one of the three functions; the other two return true. Nothing is cached: every
 * call reads the current state of the world.
 */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPAvailabilityDependency : public UObject
{
	GENERATED_BODY()
public:
	/** Returns true if the condition is met for the whole world. */
	UFUNCTION(BlueprintPure)
	virtual bool AreDependenciesMet(UObject* worldContext) const { return true; }
	virtual bool ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const { return true; }
	/** Returns true if the condition is met for the local player. */
	virtual bool AreLocalDependenciesMet(UObject* worldContext) const { return true; }
};
