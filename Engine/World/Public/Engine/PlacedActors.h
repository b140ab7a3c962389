#pragma once

#include "Math/Vector.h"
#include "Templates/Function.h"
#include "UObject/SoftObjectPath.h"

class FContentValue;
class UWorld;

/** An actor that a map places, as the map tells of it: neither the actor nor its level has to be loaded. */
struct ENGINE_API FPlacedActor
{
	/** By which it is found while its level is there. */
	FSoftObjectPath Path;
	UClass* Class;
	/** In the world. */
	FVector Location;
	/** What the map says of the actor. */
	const FContentValue& Values;

	/** The text of a member that the map sets, or nothing. */
	FString GetMemberText(const TCHAR* member) const;
};

/** Those of that class or below it, in the world's own map and in its levels and cells, loaded or not. Game thread. */
ENGINE_API void ForEachPlacedActor(
	const UWorld& world, const UClass& actorClass, TFunctionRef<void(const FPlacedActor& actor)> visit);
