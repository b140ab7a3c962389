#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "SampleCamp.generated.h"

/** Builds something in a new game as players would, then destroys itself. The buildings are saved like those of players. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API ASampleCamp : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	ASampleCamp();
	/** Needed so that a save records that the actor was destroyed. Otherwise loading would build everything again. */
	bool ShouldSave_Implementation() const override { return true; }
	/** Destroys the actor, because only a damaged save contains one. */
	void PreLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override { Destroy(); }
};
