#pragma once

#include "CoreMinimal.h"

class UWorld;
enum ECollisionChannel : int;
struct FCollisionQueryParams;
struct FHitResult;

/**
 * The first thing on that line on which something can be put down. People and creatures are none: they walk on, and would leave it in
 * the air.
 */
VARNHOLT_API bool TraceForPutDown(const UWorld& world, FHitResult& out_hit, const FVector& start, const FVector& end,
	ECollisionChannel channel, FCollisionQueryParams params);
