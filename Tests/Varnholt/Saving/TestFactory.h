#pragma once

#include "ContentBench.h"
#include "Conveyors/QPBuildableAttachmentMerger.h"
#include "Conveyors/QPBuildableAttachmentSplitter.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Power/QPBuildablePowerStorage.h"
#include "TestFactory.generated.h"

class FTestWorld;
class UQPFactoryConnectionComponent;
class UQPPowerConnectionComponent;

/** Speeds are crooked: where two things would happen at the same moment, rounding would decide which comes first. */
UCLASS()
class ASavedBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ASavedBelt() { mSpeed = 610; }
};

UCLASS()
class ASavedSlowBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ASavedSlowBelt() { mSpeed = 97; }
};

/** One in, three out. */
UCLASS()
class ASavedSplitter : public AQPBuildableAttachmentSplitter
{
	GENERATED_BODY()
public:
	ASavedSplitter();
};

/** Three in, one out. */
UCLASS()
class ASavedMerger : public AQPBuildableAttachmentMerger
{
	GENERATED_BODY()
public:
	ASavedMerger();
};

/** Smelts, or gives the power for it. */
UCLASS()
class ASavedSmelter : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	ASavedSmelter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

UCLASS()
class ASavedBattery : public AQPBuildablePowerStorage
{
	GENERATED_BODY()
public:
	ASavedBattery(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

UCLASS()
class ASavedPipe : public AQPBuildablePipeline
{
	GENERATED_BODY()
};

/** What the smelter makes. As long as there are worlds with one. */
struct FTestRecipes : FContentFolder
{
	FTestRecipes();
};

void AddBelt(
	FTestWorld& world, UClass* type, UQPFactoryConnectionComponent* from, UQPFactoryConnectionComponent* to, double length);

/**
 * Builds something of everything that holds or moves things: containers, belts, a splitter, a smelter at work, a battery that is being
 * charged, and pipes that are not level yet.
 */
void BuildTestFactory(FTestWorld& world);
