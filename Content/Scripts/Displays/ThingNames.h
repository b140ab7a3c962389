#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class AActor;
class APawn;
class UActorComponent;
class UClass;
struct FHitResult;
struct FOverlapResult;

/** Returns the name that players use: "Iron Ore", "Small Container", "Ann". Empty for objects that have none. */
SAMPLESCRIPTS_API FString GetThingName(const AActor& thing);
/** Like GetThingName, and adds the ends of a wire: "Power Line from Wood Burner to Small Smelter" */
SAMPLESCRIPTS_API FString DescribeThing(const AActor& thing);
/** Returns the kind of connection, such as "inlet" or "outlet". Empty if all connections of its owner are alike. */
SAMPLESCRIPTS_API FString GetSideOfEnd(const UActorComponent& end);
/** Returns the connection with its owner, such as "the inlet of Mixing Plant". Leaves out the kind if all are alike. */
SAMPLESCRIPTS_API FString DescribeEnd(const UActorComponent& end);
/** Returns the connection and the full name of its owner. If there are several, also which one: "the left outlet of Splitter 2" */
FString DescribeEndAsSeen(const UActorComponent& end, const APawn* viewer);
/** Returns the individual name, such as "Copenhagen" for a station. Empty if there is none. */
SAMPLESCRIPTS_API FString GetOwnName(const AActor& thing);
/** Returns the name that only this object has: its individual name, or else "Iron Ore 2". All players read the same number. */
SAMPLESCRIPTS_API FString GetFullName(const AActor& thing);

/** Example: "Pole, Small Container, and more". Leaves out names beyond the maximum. */
FString JoinNames(TArray<FString> names, int32 most);

/** Returns the actor that was hit. For a building without an actor, returns the default object of its class. Null if nothing was hit. */
SAMPLESCRIPTS_API const AActor* FindThing(const FHitResult& hit);
SAMPLESCRIPTS_API const AActor* FindThing(const FOverlapResult& overlap);

/** Returns what hurt or killed the victim, such as "Truck" or "drowning". Empty if that is unknown. */
SAMPLESCRIPTS_API FString GetCauseOfWound(const AActor& victim, const UClass* damageType, const AActor* causer);

/** Returns the player's key for the action, such as "Mouse Wheel Up". Empty if no player controls the pawn. */
FString GetKeyName(const APawn* pawn, const TCHAR* action);
/** Returns the key for scrolling up, which also rotates the preview. */
FString GetTurningKey(const APawn* builder);

/** Tells players what to do with a tree, because the build gun cannot dismantle it. */
inline constexpr const TCHAR* HowToFell = TEXT("Cut it down with a chainsaw, which the milestone \"Forestry\" unlocks");

/** Check mark after the name of players who have bought the schematic "First Camper". */
inline constexpr const TCHAR* FirstCamperMark = TEXT(" \u2713");
