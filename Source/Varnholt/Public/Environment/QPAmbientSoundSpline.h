#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPAmbientSoundSpline.generated.h"

class USplineComponent;

/** A line in the level along which something is heard, such as a shore. */
UCLASS()
class VARNHOLT_API AQPAmbientSoundSpline : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPAmbientSoundSpline();

	USplineComponent* GetSplineComponent() const { return mSpline; }
	float GetSignificanceRange() override { return mSignificanceRange; }

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSpline;
	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 2000.f;
};
