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

/** A belt with an unusual speed, so that no two events happen at the same moment. Otherwise rounding would decide about their order. */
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

/** Has one input and three outputs. */
UCLASS()
class ASavedSplitter : public AQPBuildableAttachmentSplitter
{
	GENERATED_BODY()
public:
	ASavedSplitter();
};

/** Has three inputs and one output. */
UCLASS()
class ASavedMerger : public AQPBuildableAttachmentMerger
{
	GENERATED_BODY()
public:
	ASavedMerger();
};

/** Smelts ore, or provides the power for another smelter. */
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

/** Recipes of the smelter. Has to exist as long as any world with a smelter. */
struct FTestRecipes : FContentFolder
{
	FTestRecipes();
};

void AddBelt(
	FTestWorld& world, UClass* type, UQPFactoryConnectionComponent* from, UQPFactoryConnectionComponent* to, double length);

/**
 * Builds a factory with everything that stores or moves things: containers, belts, a splitter, a running smelter, a battery that is being
 * charged, and pipes whose levels still change.
 */
void BuildTestFactory(FTestWorld& world);
