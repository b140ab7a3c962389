#pragma once

#include "GameFramework/Actor.h"
#include "QPSplinePath.generated.h"

class USplineComponent;

/** Path on the map that creatures can follow */
UCLASS()
class VARNHOLT_API AQPSplinePath : public AActor
{
	GENERATED_BODY()
public:
	AQPSplinePath();

	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<USplineComponent> mSpline;
};
