#pragma once

#include "Engine/EngineTypes.h"

class AActor;
class AQPBuildable;
class AQPBuildablePassthroughBase;
class UQPConnectionComponent;
class UWorld;
struct FHitResult;
struct FOverlapResult;

// How previews look for buildings around them. Any thread, while the game thread waits.

/** What was found; a building, where one of its instances was. */
AActor* FindActorOf(const FHitResult& hit);
AActor* FindActorOf(const FOverlapResult& overlap);

/** All that a box touches, each once, in the order in which the bodies were made. */
TArray<AActor*> FindActorsWithClearance(
	const UWorld* world, const FVector& center, const FQuat& rotation, const FVector& halfExtent);
/** All buildings that a sphere touches, each once. */
TArray<AQPBuildable*> FindBuildingsAround(const UWorld* world, const FVector& location, float radius);

/** Whether what ends at that place may be joined to it. Players' messages name any partner they like. */
bool IsPartnerAt(const UQPConnectionComponent* partner, const FVector& place, double reach = 100);

/** Whether a wall stands on the edge of such a floor, at any height. They share that: or no room with two walls could get a ceiling. */
bool IsWallOnEdge(const FTransform& wall, const FTransform& floor, double depth, double width);

/** Whether a pillar or corner piece ends level with the top of a floor and stands out below it. Floors have room for it, as for walls. */
bool DoesCarryFloor(const AActor* support, const FTransform& supportPlace, const AActor* floor, const FTransform& floorPlace);

/** Adds a hole, the floors around it and what is built into it: whatever goes through the hole shares their room. */
void AddSharersOfHole(const AQPBuildablePassthroughBase* hole, TArray<AActor*>& inout_actors);
