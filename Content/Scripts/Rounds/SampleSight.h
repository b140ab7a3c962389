#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "Math/Vector.h"

class AActor;
class AQPBuildable;
class AQPCharacterPlayer;
class UPrimitiveComponent;
struct FHitResult;

/** Returns the bounds of a building, including its mesh instances. A point for buildings without a size. */
FBox GetBuildingBox(const AQPBuildable& building, const FTransform& place);
/** Returns the bounds of any object. Some are only a point. */
SAMPLESCRIPTS_API FBox GetThingBox(const AActor& thing);
/** Returns the point of a belt, lift, pipe, track or wire that is nearest to this location. For other objects, returns their location. */
SAMPLESCRIPTS_API FVector GetNearestPoint(const AActor& thing, const FVector& from);
/** Returns the part of a vehicle that opens its trunk. Null if it has none. */
const UPrimitiveComponent* FindTrunk(const AActor& thing);

/**
 * Finds out what a player could use, build on or dismantle from a given location, and where to look for that.
 *
 * Uses the game's own traces and stores nothing.
 */
class SAMPLESCRIPTS_API FSampleSight
{
public:
	FSampleSight(const AQPCharacterPlayer& body, const FVector& eyes) : Body(body), Eyes(eyes) {}

	/** Finds a point to look at for using the object. Returns false if it cannot be used from there. */
	bool FindUse(const AActor& thing, bool isForTrunk, FVector& outAim) const;
	/**
	 * Finds a visible point on the object: its middle if possible, or else a part that is not covered.
	 *
	 * Returns false, and the middle, if the whole object is covered.
	 */
	bool FindAim(const AActor& thing, FVector& outPlace) const;
	/** Like the function above, but for a part of an object or an object without an actor. `isBuilding` is true for floors and walls. */
	bool FindAim(const FBox& thing, bool isBuilding, FVector& outPlace) const;
	/** Returns true if the build gun would hit the end of a track, belt or pipe, and nothing in front of it. */
	bool SeesEnd(const FVector& end) const;
	/** Returns false if the build gun would miss the end, because the player looks along the side of the machine. */
	bool HitsEnd(const FVector& end) const;

private:
	/** Traces as the build gun does, to `beyond` cm behind the location. */
	FHitResult TraceWithGun(const FVector& place, double beyond, bool isForWire) const;
	/**
	 * Finds the first of the locations that the player can see. `thing` is null for objects without an actor, which only have `parts`.
	 * `isBuilding` is true if such an object is a floor or wall.
	 */
	bool FindAim(
		const AActor* thing, bool isBuilding, const TArray<FBox>& parts, const TArray<FVector>& places, FVector& outPlace) const;

	const AQPCharacterPlayer& Body;
	const FVector Eyes;
};
