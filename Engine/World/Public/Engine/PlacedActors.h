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

	/** Returns the text that the map sets for a member. Empty if there is none. */
	FString GetMemberText(const TCHAR* member) const;
};

/** Visits all placed actors of a class and its subclasses, even in parts of the world that are not loaded. Game thread only. */
ENGINE_API void ForEachPlacedActor(
	const UWorld& world, const UClass& actorClass, TFunctionRef<void(const FPlacedActor& actor)> visit);
