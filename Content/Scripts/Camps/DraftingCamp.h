#pragma once

#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "DraftingCamp.generated.h"

/** Two yards for people who draw blueprints and build them. Players know how from then on. It is there once, and gone then. */
UCLASS()
class SAMPLESCRIPTS_API ADraftingCamp : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	ADraftingCamp();
	void BeginPlay() override;
	/** So that the save knows when it has gone. */
	bool ShouldSave_Implementation() const override { return true; }
};
