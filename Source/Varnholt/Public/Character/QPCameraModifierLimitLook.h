#pragma once

#include "Camera/CameraModifier.h"
#include "QPCameraModifierLimitLook.generated.h"

/** Limits the view to a range around one direction, for players who sit. */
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
	/** Largest angles to each side of the default direction, in degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPitch = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxYaw = 0.f;

private:
	UPROPERTY()
	FRotator mDefaultLookRotator = FRotator::ZeroRotator;
};
