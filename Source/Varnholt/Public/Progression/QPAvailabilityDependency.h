#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPAvailabilityDependency.generated.h"

class AQPPlayerState;

/**
 * A condition that content attaches to what becomes available by it: schematics, research trees, messages.
 *
 * Each kind (QPAvailabilityDependencies.h) answers one of the three questions, and yes to the others. Nothing is kept: the answer
 * is read from the world at each call.
 */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPAvailabilityDependency : public UObject
{
	GENERATED_BODY()
public:
	/** For the world. */
	UFUNCTION(BlueprintPure)
	virtual bool AreDependenciesMet(UObject* worldContext) const { return true; }
	/** For one player. */
	virtual bool ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const { return true; }
	/** On this machine only. */
	virtual bool AreLocalDependenciesMet(UObject* worldContext) const { return true; }
};
