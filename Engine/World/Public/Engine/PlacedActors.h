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

	/** Returns the text that the map sets for a member of the actor. Empty if the map does not set the member. */
	FString GetMemberText(const TCHAR* member) const;
};

/**
 * Visits all actors of a class and its subclasses that are placed in the world's maps. Includes actors in streamed parts of the world that
 * are not loaded. Must be called on the game thread.
 */
ENGINE_API void ForEachPlacedActor(
	const UWorld& world, const UClass& actorClass, TFunctionRef<void(const FPlacedActor& actor)> visit);
