#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"
#include "Math/Box.h"
#include "Math/Vector.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class AQPCharacterPlayer;
class AQPHologram;
class AQPPlayerController;

/** Finds objects around the player's character by their displayed names. Create a new instance for each search, because objects move. */
class SAMPLESCRIPTS_API FNamedThings
{
public:
	/** An object that FindNear has found. */
	struct FListed
	{
		FString Kind;
		/** Null for objects without an actor: floors and walls. */
		TWeakObjectPtr<AActor> Actor;
		FVector Place = FVector::ZeroVector;
	};

	explicit FNamedThings(const AQPPlayerController& player);
	/**
	 * @param countedFrom   location from which objects are numbered by distance: "Iron Ore 2" is the second nearest
	 * @param listed   objects from an earlier call of FindNear, which keep their numbers
	 */
	FNamedThings(const AQPPlayerController& player, const FVector& countedFrom, const TArray<FListed>& listed);

	/** Removes the number: "Iron Ore" for "Iron Ore 2". */
	static FString GetKind(const FString& name);

	struct FThing
	{
		/** Null for objects without an actor: floors, walls and plants. */
		AActor* Actor = nullptr;
		FVector Place = FVector::ZeroVector;
		/** Bounds of an object without an actor. */
		FBox Box = FBox(ForceInit);
	};
	/**
	 * Finds the nearest object with this name, or the second nearest for "Iron Ore 2". Returns false if there is none.
	 *
	 * Prefers names that players gave. If no full name matches, "Ore" also finds "Iron Ore".
	 * While the player does not hold the build gun, prefers generators with a power line, because only these are worth refueling, and
	 * workbenches that nobody else uses.
	 */
	bool Find(const FString& name, FThing& outThing) const;
	/** Returns the vehicle for a trunk name such as "Trunk of Truck". Null if there is none. */
	AActor* FindWithTrunk(const FString& name) const;
	/**
	 * Finds an end of a track, pipe, belt, machine or railway car, as in "End of Track 2". Prefers ends where players can place the
	 * preview.
	 */
	bool FindEnd(const FString& name, const AQPHologram* preview, FVector& outPlace) const;
	/** Returns true for names such as "End of Iron Ore": the object exists, but has no connections. */
	bool IsWithoutEnd(const FString& name) const;
	/** Returns the name of the usable object that the player looks at, even out of reach. Empty if there is none. */
	FString FindUseAhead() const;

	/** An entry in the list of nearby objects. */
	struct FNear
	{
		/** Example: "Iron Ore 2 (20 m behind)" */
		FString Text;
		/** True if only its number and distance distinguish this entry from a nearer object. */
		bool IsRepeated = false;
	};
	/** Lists nearby objects, grouped by kind. Begins with the nearest kind, and lists only the nearest objects of each kind. */
	TArray<FNear> FindNear(TArray<FListed>& outListed) const;
	/** TellOfPlaces lists the named places of the map, and TellOfMarks the names on the compass. Both include distant ones. */
	FString TellOfPlaces() const;
	FString TellOfMarks() const;

private:
	/**
	 * Returns all objects that have a name, grouped by name. Of each kind of plant, contains only the nearest one. The places of belts and
	 * other lines are their points nearest to `from`.
	 */
	TMap<FString, TArray<FThing>> FindKinds(const FVector& from) const;
	void AddPlants(TMap<FString, TArray<FThing>>& kinds) const;
	/** Adds buildings without actors, such as floors and walls. */
	void AddRecords(TMap<FString, TArray<FThing>>& kinds) const;
	/** Moves the objects in Listed to the front, in the same order. A name such as "Ore 2" then still means the same object. */
	void PutListedFirst(TArray<FThing>& things, TFunctionRef<bool(const FString& kind)> isMeant) const;

	const AQPPlayerController& Player;
	const AQPCharacterPlayer& Body;
	const FVector Here;
	const FVector CountedFrom;
	const TArray<FListed> Listed;
};
