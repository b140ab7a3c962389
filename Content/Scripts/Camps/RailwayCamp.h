#pragma once

#include "SampleCamp.h"
#include "RailwayCamp.generated.h"

/**
 * Prepares a place for building a railway in a new game, unlocks railways, then destroys itself.
 *
 * Builds a drill on iron and a pump in a pond, both with power. Leaves materials for a railway from these two buildings to free ground.
 */
UCLASS()
class SAMPLESCRIPTS_API ARailwayCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
