#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPAmbientSoundSpline.generated.h"

class UQPSoundSplineComponent;
class USplineComponent;

/** A spline in the level along which a sound is heard, such as a shore. Silent while no player is near. */
UCLASS()
class VARNHOLT_API AQPAmbientSoundSpline : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPAmbientSoundSpline();

	USplineComponent* GetSplineComponent() const { return mSpline; }

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	float GetSignificanceRange() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSpline;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPSoundSplineComponent> mSoundSpline;
	/** Distance from the spline at which the sound starts, in cm. Replaced by the sound event's range, if any. */
	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 2000.f;
};
