#pragma once

#include "Containers/String.h"

class AActor;
class UActorComponent;
class UClass;
struct FHitResult;
struct FOverlapResult;

/** What players call it: "Iron Ore", "Small Container", "Ann". Empty for what none would speak of. */
SAMPLESCRIPTS_API FString GetThingName(const AActor& thing);
/** The same, and what tells it from others: "Power Line from Wood Burner to Small Smelter". */
SAMPLESCRIPTS_API FString DescribeThing(const AActor& thing);
/** What goes through there: "inlet", "outlet", "lamp side". Empty where all ends are alike. */
SAMPLESCRIPTS_API FString GetSideOfEnd(const UActorComponent& end);
/**
 * Where something is joined to it, and what for: "the inlet of Mixing Plant", "the lamp side of Light Panel". Only the name of the thing
 * where all its ends are alike.
 */
SAMPLESCRIPTS_API FString DescribeEnd(const UActorComponent& end);
/** What players have called this one, or the game for them: "Copenhagen" for a station. Empty for what has no name of its own. */
SAMPLESCRIPTS_API FString GetOwnName(const AActor& thing);

/** What a trace or box has met; null for nothing. Buildings are met as instances that others keep. One that is but a record has its class to say. */
SAMPLESCRIPTS_API const AActor* FindThing(const FHitResult& hit);
SAMPLESCRIPTS_API const AActor* FindThing(const FOverlapResult& overlap);

/** What hurt or killed somebody, by the damage and by what dealt it: "Truck", "drowning". Empty where nobody can tell. */
SAMPLESCRIPTS_API FString GetCauseOfWound(const AActor& victim, const UClass* damageType, const AActor* causer);

/** Behind the names of those who have bought it, wherever they are only read. */
inline constexpr const TCHAR* FirstCamperMark = TEXT(" \u2713");
