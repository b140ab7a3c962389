#pragma once

#include "SampleCamp.h"
#include "DraftingCamp.generated.h"

/** Prepares two areas for designing and building blueprints, and unlocks them. Does so once in a new game, then destroys itself. */
UCLASS()
class SAMPLESCRIPTS_API ADraftingCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
