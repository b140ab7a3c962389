#pragma once

#include "Engine/HitResult.h"
#include "Engine/NetSerialization.h"
#include "UObject/Object.h"
#include "QPHitResultWrapper.generated.h"

/**
 * Passes the location that a player has aimed at to the map marker window. A wrapper is needed because each window is opened for an object.
 */
UCLASS(BlueprintType)
class VARNHOLT_API UQPHitResultWrapper : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	FVector_NetQuantize GetMapMarkerLocation() const { return mHitResult.Location; }

	UPROPERTY(BlueprintReadWrite)
	FHitResult mHitResult;
};
