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

/** All of a building whose meshes are instances that others keep. A point for one without size. */
FBox GetBuildingBox(const AQPBuildable& building, const FTransform& place);
/** Of other things, too. Some are but a place. */
SAMPLESCRIPTS_API FBox GetThingBox(const AActor& thing);
/** Where one opens a vehicle instead of taking its seat. Null for what has none. */
const UPrimitiveComponent* FindTrunk(const AActor& thing);

/**
 * What a player could use, build on or take down if their eyes were there, and where to look for that. The game itself answers, and
 * nothing is remembered.
 */
class SAMPLESCRIPTS_API FSampleSight
{
public:
	FSampleSight(const AQPCharacterPlayer& body, const FVector& eyes) : Body(body), Eyes(eyes) {}

	/** Where to look to use it. False when nobody can from there. */
	bool FindUse(const AActor& thing, bool isForTrunk, FVector& outAim) const;
	/**
	 * A place on it that can be seen: the middle, or what is left free by whatever stands before it. False, and the middle, when something
	 * hides all of it.
	 */
	bool FindAim(const AActor& thing, FVector& outPlace) const;
	/** The same for what has no actor. */
	bool FindAim(const FBox& thing, FVector& outPlace) const;
	/** Whether the build gun would meet the end of a track or the like, and nothing before it. */
	bool SeesEnd(const FVector& end) const;

private:
	/** What the build gun would meet on the way to that place, and so far beyond it. */
	FHitResult TraceWithGun(const FVector& place, double beyond, bool isForWire) const;
	/** The first of the places that is seen. `thing` may be null for what only has those parts. */
	bool FindAim(const AActor* thing, const TArray<FBox>& parts, const TArray<FVector>& places, FVector& outPlace) const;

	const AQPCharacterPlayer& Body;
	const FVector Eyes;
};
