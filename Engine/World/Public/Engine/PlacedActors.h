#pragma once

#include "Math/Vector.h"
#include "Templates/Function.h"
#include "UObject/SoftObjectPath.h"

class FContentValue;
class UWorld;

/** An actor that a map places, as described in the map's file. Neither the actor nor its level has to be loaded. */
struct ENGINE_API FPlacedActor
{
	/** Path by which the actor is found while its level is loaded. */
	FSoftObjectPath Path;
	UClass* Class;
	/** World location. */
	FVector Location;
	/** All values that the map sets for the actor. */
	const FContentValue& Values;

	/**
	 * Sets `out_value`, which has the type of the member, to what the map sets for a member. Returns false if the map sets none, or an
	 * invalid value.
	 */
	bool ReadMember(const TCHAR* member, void* out_value) const;
};

/** Visits all placed actors of a class and its subclasses, even in parts of the world that are not loaded. Game thread only. */
ENGINE_API void ForEachPlacedActor(
	const UWorld& world, const UClass& actorClass, TFunctionRef<void(const FPlacedActor& actor)> visit);
