#pragma once

#include "CollisionQueryParams.h"
#include "Containers/Array.h"
#include "Math/Box.h"
#include "Math/Transform.h"
#include "Misc/Optional.h"

class APhysicsVolume;
class AQPCharacterPlayer;
class UWorld;

/** Places that are free, but that a player should avoid: deep water, open portals, ladders, and the sides of doors that open by themselves. */
class FSamplePitfalls
{
public:
	explicit FSamplePitfalls(const AQPCharacterPlayer& body);

	/** Returns true in an open portal, at a ladder, and beside the middle of a closed door, where the door does not notice the player. */
	bool IsShut(const FVector& location) const;
	/**
	 * Returns the height of the water's surface if the water there is so deep that the player might be unable to step out of it.
	 *
	 * @param toFeet   distance from the location down to the player's feet, which have to be in the water
	 */
	TOptional<double> FindDeepWater(const FVector& location, double toFeet) const;

	/** For collision queries. Ignores the player, and closed doors that open by themselves. */
	FCollisionQueryParams Params;

private:
	struct FWater
	{
		const APhysicsVolume* Volume;
		FBox Box;
	};
	const UWorld& World;
	/** Location of the player. */
	const FVector Start;
	TArray<FWater> Waters;
	TArray<FBox> Portals;
	TArray<FBox> Ladders;
	TArray<FTransform> Doors;
};
