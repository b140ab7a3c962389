#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "QPPlayerZiplineData.generated.h"

class AQPBuildableWire;

/** State of a player who hangs on a wire (zipline). */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPlayerZiplineData
{
	GENERATED_BODY()

	/** Factor for the speed. Depends on the slope of the wire. */
	UPROPERTY(BlueprintReadOnly)
	float SpeedMultiplier = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector Direction = FVector::ZeroVector;
	/** Ends of the wire. Their order does not depend on the direction of travel. */
	UPROPERTY()
	FVector PointA = FVector::ZeroVector;
	UPROPERTY()
	FVector PointB = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FVector GrabPoint = FVector::ZeroVector;
	UPROPERTY()
	TWeakObjectPtr<AQPBuildableWire> AttachActor;
};
