#pragma once

#include "Engine/EngineTypes.h"

class AActor;
class AQPBuildable;
class AQPBuildablePassthroughBase;
class UQPConnectionComponent;
class UWorld;
struct FCollisionResponseParams;
struct FHitResult;
struct FOverlapResult;

// World queries that previews use to find the buildings around them. Callable from any thread while the game thread waits.

/** Returns the responses for traces on BuildGunChannel that pass through the invisible boxes around placed blueprints. */
FCollisionResponseParams IgnoreBlueprintBoxes();

/** Returns the actor that was hit. For an instanced mesh, returns the building that owns the instance. */
AActor* FindActorOf(const FHitResult& hit);
AActor* FindActorOf(const FOverlapResult& overlap);

/**
 * Returns the actors whose clearance (the space that they need free) touches the box. Ordered by creation of their physics bodies, without
 * duplicates.
 */
TArray<AActor*> FindActorsWithClearance(
	const UWorld* world, const FVector& center, const FQuat& rotation, const FVector& halfExtent);
/** Returns the buildings that the sphere touches, without duplicates. */
TArray<AQPBuildable*> FindBuildingsAround(const UWorld* world, const FVector& location, float radius);

/**
 * Returns true if the partner (the connection snapped to) belongs to a building near the location. Needed because clients can send any
 * connection.
 */
bool IsPartnerAt(const UQPConnectionComponent* partner, const FVector& place, double reach = 100);

/** Returns true if the wall is along an edge of the floor, at any height. Such overlaps are allowed. */
bool IsWallOnEdge(const FTransform& wall, const FTransform& floor, double depth, double width);

/** Returns true if the pillar or corner wall carries the floor: it ends at the floor's top and begins below the floor. */
bool DoesCarryFloor(const AActor* support, const FTransform& supportPlace, const AActor* floor, const FTransform& floorPlace);

/** Adds what a pipe or lift in the hole may overlap: the hole, its floors, and the pipe or lift on the other side. */
void AddSharersOfHole(const AQPBuildablePassthroughBase* hole, TArray<AActor*>& inout_actors);
