#pragma once

#include "SampleCamp.h"
#include "DraftingCamp.generated.h"

/** Two yards for people who draw blueprints and build them. Players know how from then on. It is there once, and gone then. */
UCLASS()
class SAMPLESCRIPTS_API ADraftingCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
