#pragma once

#include "CoreMinimal.h"

class UWorld;
enum ECollisionChannel : int;
struct FCollisionQueryParams;
struct FHitResult;

/** Finds the first surface along the line on which something can be put down. Ignores characters, because they can walk away. */
VARNHOLT_API bool TraceForPutDown(const UWorld& world, FHitResult& out_hit, const FVector& start, const FVector& end,
	ECollisionChannel channel, FCollisionQueryParams params);
