#pragma once

#include "SampleCamp.h"
#include "DraftingCamp.generated.h"

/**
 * Leaves materials in two areas for designing and building blueprints, and unlocks the milestones for blueprints and signs. Does so once in
 * a new game, then destroys itself.
 */
UCLASS()
class SAMPLESCRIPTS_API ADraftingCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
