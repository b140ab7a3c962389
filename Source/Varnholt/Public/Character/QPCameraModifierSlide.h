#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierSlide.generated.h"

/** For somebody who slides: keeps the view from going too far down along the slope, or too far up where it is seen from behind. */
UCLASS()
class VARNHOLT_API UQPCameraModifierSlide : public UCameraModifier
{
	GENERATED_BODY()
public:
	bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation) override;

	/** Along the slope, where the body looks. */
	UFUNCTION(BlueprintPure)
	FRotator GetDefaultLookRotator() const { return mDefaultLookRotator; }
	UFUNCTION(BlueprintCallable)
	void SetDefaultLookRotator(FRotator inRotator) { mDefaultLookRotator = inRotator; }

protected:
	/** Degrees against the slope. */
	UPROPERTY(EditDefaultsOnly)
	float mMinPitch = 0.f;

private:
	UPROPERTY()
	FRotator mDefaultLookRotator = FRotator::ZeroRotator;
};
