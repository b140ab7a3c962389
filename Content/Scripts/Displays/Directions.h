#pragma once

#include "Containers/String.h"
#include "Math/Vector.h"

class AActor;
class APawn;

/** "23 m ahead to the left", as somebody on foot looks, and as a vehicle drives. */
SAMPLESCRIPTS_API FString TellWay(const APawn& pawn, const FVector& place);
/** "ahead to the left" */
SAMPLESCRIPTS_API FString TellDirection(const APawn& pawn, const FVector& place);
/** The side from which trains come into a station, where the platforms for their cars belong: "to the left". Also for its preview. */
SAMPLESCRIPTS_API FString TellArrivals(const APawn& pawn, const AActor& station);
/** Where the trains go that heed a signal: "to the left". Also for its preview. */
SAMPLESCRIPTS_API FString TellGuardedWay(const APawn& pawn, const AActor& signal);
