#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierLimitLook.generated.h"

/** For somebody who sits still: the view stays near one direction. */
UCLASS()
class VARNHOLT_API UQPCameraModifierLimitLook : public UCameraModifier
{
	GENERATED_BODY()
public:
	bool ProcessViewRotation(AActor* viewTarget, float deltaTime, FRotator& viewRotation, FRotator& deltaRotation) override;

	UFUNCTION(BlueprintPure)
	FRotator GetDefaultLookRotator() const { return mDefaultLookRotator; }
	UFUNCTION(BlueprintCallable)
	void SetDefaultLookRotator(FRotator inRotator) { mDefaultLookRotator = inRotator; }

protected:
	/** Degrees to each side, as the one below. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPitch = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxYaw = 0.f;

private:
	UPROPERTY()
	FRotator mDefaultLookRotator = FRotator::ZeroRotator;
};
