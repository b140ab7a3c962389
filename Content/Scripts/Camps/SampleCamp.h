#pragma once

#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "SampleCamp.generated.h"

/** Builds something when a new game begins, as players would, and is gone then: what it has built is saved like theirs. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API ASampleCamp : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	ASampleCamp();
	/** So that the save knows when it has gone. */
	bool ShouldSave_Implementation() const override { return true; }
};
