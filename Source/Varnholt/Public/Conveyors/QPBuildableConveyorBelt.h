#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "QPBuildableConveyorBelt.generated.h"

class USplineComponent;

/** A belt along a curve. It carries items, and whoever stands on it. */
UCLASS()
class VARNHOLT_API AQPBuildableConveyorBelt : public AQPBuildableConveyorBase
{
	GENERATED_BODY()
public:
	AQPBuildableConveyorBelt();

	USplineComponent* GetSplineComponent() const { return mSplineComponent; }
	/** What the belt does to somebody on that part of it. Nothing beside the belt. */
	FVector GetVelocityForBase(const AActor* basedActor, const UPrimitiveComponent* baseComponent) const;

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
};
