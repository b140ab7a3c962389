#pragma once

#include "Buildables/QPBuildableSpawnStrategy_Spline.h"
#include "SampleCamp.h"
#include "FactoryCamp.generated.h"

/** Calls a function for the building before it begins play. */
UCLASS()
class SAMPLESCRIPTS_API USampleSpawnStrategy : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	void PreSpawnBuildable(AQPBuildable* buildable) override;

	TFunction<void(AQPBuildable*)> Prepare;
};

/** Builds the belts and pipes of AFactoryCamp in a straight line, because its buildings are too close together for bends. */
UCLASS()
class SAMPLESCRIPTS_API USampleStraightLine : public UQPBuildableSpawnStrategy_Spline
{
	GENERATED_BODY()
public:
	void PreSpawnBuildable(AQPBuildable* buildable) override;
};

/** Builds the camp's factory in a new game, then destroys itself. */
UCLASS()
class SAMPLESCRIPTS_API AFactoryCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
