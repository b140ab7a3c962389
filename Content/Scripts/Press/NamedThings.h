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

/** What is around a player who has a body, by the names that players read. Nothing is remembered: the nearest one may be another soon. */
class SAMPLESCRIPTS_API FNamedThings
{
public:
	/** One of those that players have read of. */
	struct FListed
	{
		FString Kind;
		/** Null for what has no actor. */
		TWeakObjectPtr<AActor> Actor;
		FVector Place = FVector::ZeroVector;
	};

	explicit FNamedThings(const AQPPlayerController& player);
	/**
	 * @param countedFrom   the second nearest of a kind is the second from there, not from where the player is by now
	 * @param listed        these keep their numbers, also when some are gone or others are nearer; those of all others come behind
	 */
	FNamedThings(const AQPPlayerController& player, const FVector& countedFrom, const TArray<FListed>& listed);

	/** "Iron Ore" for "Iron Ore 2". */
	static FString GetKind(const FString& name);

	struct FThing
	{
		/** Null for what has no actor: a floor or a wall, a plant. */
		AActor* Actor = nullptr;
		FVector Place = FVector::ZeroVector;
		/** Of what has no actor: all of it. */
		FBox Box = FBox(ForceInit);
	};
	/**
	 * The nearest one of that name, or with that in its name: what players read when they look at it, "Iron Ore", and "Tree" for those.
	 * "Iron Ore 2" is the second nearest. The one that players have called so comes before all others, and what the compass calls so
	 * before what only has that in its name. False for none.
	 */
	bool Find(const FString& name, FThing& outThing) const;
	/** "Trunk of Truck": the vehicle, where one can open it. Null for none. */
	AActor* FindWithTrunk(const FString& name) const;
	/**
	 * "End of Track", or of a pipe, belt, machine or train car of that name: where something can be joined, or a signal can stand if that is
	 * what the preview is of. The nearest one, or the second for "End of Track 2".
	 */
	bool FindEnd(const FString& name, const AQPHologram* preview, FVector& outPlace) const;
	/** "End of Iron Ore": it is there, and nothing can be joined to it. */
	bool IsWithoutEnd(const FString& name) const;
	/** What the player looks at and could use from nearer by. Empty for nothing. */
	FString FindUseAhead() const;

	/** What is near, by name, the nearest first: "Iron Ore 5 m ahead, 20 m behind; Small Container 12 m to the left". */
	FString Tell(TArray<FListed>& outListed) const;
	/** The same for the places of the map that have names, however far away, and for the marks of the compass. */
	FString TellOfPlaces() const;
	FString TellOfMarks() const;

private:
	/** All that has a name, by that. Of plants, the nearest of each kind. */
	TMap<FString, TArray<FThing>> FindKinds() const;
	void AddPlants(TMap<FString, TArray<FThing>>& kinds) const;
	/** Floors, walls and all other buildings that are but records. */
	void AddRecords(TMap<FString, TArray<FThing>>& kinds) const;
	/** Puts them in the order of their numbers. Empty ones stand for what is gone. */
	void PutListedFirst(TArray<FThing>& things, TFunctionRef<bool(const FString& kind)> isMeant) const;

	const AQPPlayerController& Player;
	const AQPCharacterPlayer& Body;
	const FVector Here;
	const FVector CountedFrom;
	const TArray<FListed> Listed;
};
