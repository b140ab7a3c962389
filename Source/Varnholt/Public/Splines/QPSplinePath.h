#pragma once

#include "GameFramework/Actor.h"
#include "QPSplinePath.generated.h"

class USplineComponent;

/** A way through the map for creatures to follow. */
UCLASS()
class VARNHOLT_API AQPSplinePath : public AActor
{
	GENERATED_BODY()
public:
	AQPSplinePath();

	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<USplineComponent> mSpline;
};
