#pragma once

#include "Buildables/QPBuildableSpawnStrategy_Spline.h"
#include "SampleCamp.h"
#include "FactoryCamp.generated.h"

/** Lets a function set a building up before it begins to play. */
UCLASS()
class SAMPLESCRIPTS_API USampleSpawnStrategy : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	void PreSpawnBuildable(AQPBuildable* buildable) override
	{
		Super::PreSpawnBuildable(buildable);
		Prepare(buildable);
	}

	TFunction<void(AQPBuildable*)> Prepare;
};

/** Lays belts and pipes the shortest way, since the camp has no room for bends. */
UCLASS()
class SAMPLESCRIPTS_API USampleStraightLine : public UQPBuildableSpawnStrategy_Spline
{
	GENERATED_BODY()
public:
	void PreSpawnBuildable(AQPBuildable* buildable) override;
};

/**
 * Builds the camp's factory when a new game begins, as players would, and is gone then: what it has built is saved like theirs.
 *
 * Nearest to the players' start, and on a grid of its own: a drill, a smelter and a press, with a burner that somebody has to feed. Behind
 * it lives whatever else makes or wants power. A switch joins the two grids.
 *
 * The resources below are placed on the map, as seen from this actor (see FactoryCamp.cpp).
 */
UCLASS()
class SAMPLESCRIPTS_API AFactoryCamp : public ASampleCamp
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
};
