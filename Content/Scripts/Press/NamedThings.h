#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"
#include "Math/Box.h"
#include "Math/Quat.h"
#include "Math/Vector.h"

class AActor;
class AQPBuildable;
class AQPCharacterPlayer;
class AQPHologram;
class AQPPlayerController;
class AQPResourceNodeBase;

/** Finds objects around the player's character by their displayed names. Create a new instance for each search, because objects move. */
class SAMPLESCRIPTS_API FNamedThings
{
public:
	explicit FNamedThings(const AQPPlayerController& player);

	struct FThing
	{
		/** Null for objects without an actor: floors, walls and plants. */
		AActor* Actor = nullptr;
		FVector Place = FVector::ZeroVector;
		/** Bounds of an object without an actor. Only Find() sets the bounds of floors and walls. */
		FBox Box = FBox(ForceInit);
		/** Number of a floor or wall among those of its kind. 0 for actors and plants. */
		int32 Number = 0;
		/** Actor or class defaults of a floor, wall or similar piece, and its rotation. Null for other objects. */
		const AQPBuildable* Piece = nullptr;
		FQuat Rotation = FQuat::Identity;
	};
	/**
	 * Finds the object with this full name (see GetFullName), or else the nearest of this kind. Returns false if there is none.
	 *
	 * If neither exists, "Ore" also finds "Iron Ore", and "Ore 2" finds "Iron Ore 2".
	 * While the player does not hold the build gun, prefers generators with a power line, because only these are worth refueling, and
	 * workbenches that nobody else uses.
	 */
	bool Find(const FString& name, FThing& outThing) const;
	/** Returns the full name of the node of the same resource that has the next higher number. Empty if there is none. */
	FString FindNextNode(const AQPResourceNodeBase& node) const;
	/** Returns the vehicle for a trunk name such as "Trunk of Truck". Null if there is none. */
	AActor* FindWithTrunk(const FString& name) const;
	/**
	 * Finds an end of a track, pipe, belt, machine or railway car, as in "End of Track 2", "Fuel Inlet of Truck Station 2" or "Left Inlet of
	 * Two-Belt Press". Of several ends, prefers those where players can place the preview, and then the nearest.
	 */
	bool FindEnd(const FString& name, const AQPHologram* preview, FVector& outPlace) const;
	/** Finds the end of a machine where the belt in the player's hands fits. Returns false if there is none. */
	bool FindFittingEnd(const AActor& thing, const AQPHologram& preview, FVector& outPlace) const;
	/** Returns true for names such as "End of Iron Ore": the object exists, but has no connections. */
	bool IsWithoutEnd(const FString& name) const;
	/** Returns the name of the usable object that the player looks at, even out of reach. Empty if there is none. */
	FString FindUseAhead() const;

	/**
	 * Lists nearby objects, grouped by kind, with their full names. Begins with the nearest kind. Of a kind with many equal objects, describes
	 * only the nearest, and adds the numbers of the others.
	 */
	FString TellOfNear() const;
	/** TellOfPlaces lists the named places of the map, and TellOfMarks the names on the compass. Both include distant ones. */
	FString TellOfPlaces() const;
	FString TellOfMarks() const;

private:
	/**
	 * Returns all objects that have a name, grouped by kind. Of each kind of plant, contains only the nearest one. The places of belts and
	 * other lines are their points nearest to the player.
	 */
	TMap<FString, TArray<FThing>> FindKinds() const;
	/** Like FindKinds, but begins with the nearest kind, and each kind with the nearest object. Adds trunks and leaves out signposts. */
	TMap<FString, TArray<FThing>> FindNearestKinds() const;
	void AddPlants(TMap<FString, TArray<FThing>>& kinds) const;
	/** Adds buildings without actors, such as floors and walls. */
	void AddRecords(TMap<FString, TArray<FThing>>& kinds) const;
	/** Returns "you stand on it", "4 m above" or "1 m below" for a floor or similar piece. Empty if the player is beside it. */
	FString TellLevel(const FThing& thing) const;

	const AQPPlayerController& Player;
	const AQPCharacterPlayer& Body;
	const FVector Here;
};
