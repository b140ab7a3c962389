#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtr.h"
#include "QPPlayerZiplineData.generated.h"

class AQPBuildableWire;

/** Where somebody hangs on a wire, and which way they go. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPlayerZiplineData
{
	GENERATED_BODY()

	/** By the slope. */
	UPROPERTY(BlueprintReadOnly)
	float SpeedMultiplier = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector Direction = FVector::ZeroVector;
	/** The strand, in its own order. */
	UPROPERTY()
	FVector PointA = FVector::ZeroVector;
	UPROPERTY()
	FVector PointB = FVector::ZeroVector;
	/** Where the hands hold it. */
	UPROPERTY(BlueprintReadOnly)
	FVector GrabPoint = FVector::ZeroVector;
	UPROPERTY()
	TWeakObjectPtr<AQPBuildableWire> AttachActor;
};
